import type { AppPromptContent } from '@common/prompt/records';
import { flushPromises, mount } from '@vue/test-utils';
import { afterEach, expect, it, vi } from 'vitest';
import AppPromptWindow from './AppPromptWindow.vue';

const content: AppPromptContent = {
  icon: 'browser',
  title: 'Continue in your browser',
  body: 'Sign in there.',
  detail: '',
  items: [{ title: 'Plan.xlsx', subtitle: 'Still open' }],
  buttons: [
    { label: 'Open again', kind: 'primary' },
    { label: 'Copy the link', kind: 'link' },
    { label: 'Cancel', kind: 'secondary' },
  ],
  defaultId: 2,
  cancelId: 2,
};

async function openPrompt(getOptions: () => Promise<AppPromptContent | null>) {
  const appPrompt = { getOptions, reportHeight: vi.fn(), answer: vi.fn() };
  vi.stubGlobal('desktop', { appPrompt });
  // The test's document has no fonts to wait for.
  Object.assign(document, { fonts: { load: () => Promise.resolve([]) } });
  vi.spyOn(Element.prototype, 'getBoundingClientRect').mockReturnValue(
    new DOMRect(0, 0, 440, 181.4),
  );
  const page = mount(AppPromptWindow, { attachTo: document.body });
  await flushPromises();
  const press = (label: string) =>
    page
      .findAll('button')
      .find((button) => button.text() === label)
      ?.trigger('click');
  return { page, press, ...appPrompt };
}

afterEach(() => {
  vi.unstubAllGlobals();
  vi.restoreAllMocks();
  document.body.replaceChildren();
});

it('asks with the default button focused, and tells its height', async () => {
  const { page, press, reportHeight, answer } = await openPrompt(() => Promise.resolve(content));
  const dialog = page.get('[role="alertdialog"]');
  const describe = (name: string) => page.get(`#${dialog.attributes(name)}`).text();
  expect(describe('aria-labelledby')).toBe('Continue in your browser');
  expect(describe('aria-describedby')).toContain('Sign in there.');
  expect(document.activeElement?.textContent).toBe('Cancel');
  expect(reportHeight.mock.calls).toEqual([[182]]);

  await press('Copy the link');
  await press('Open again');
  expect(answer.mock.calls).toEqual([[1], [0]]);
  page.unmount();
});

it('takes Escape as cancelling, wherever the focus is', async () => {
  const { page, answer } = await openPrompt(() => Promise.resolve(content));
  (document.activeElement as HTMLElement).blur();
  document.body.dispatchEvent(new KeyboardEvent('keydown', { key: 'Escape', bubbles: true }));
  expect(answer.mock.calls).toEqual([[2]]);
  page.unmount();
});

it('shows nothing without a prompt to show', async () => {
  const { page, reportHeight } = await openPrompt(() => Promise.reject(new Error('gone')));
  expect(page.text()).toBe('');
  expect(reportHeight).not.toHaveBeenCalled();
  page.unmount();
});
