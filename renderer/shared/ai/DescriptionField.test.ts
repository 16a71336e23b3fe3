import type { AIState } from '@common/ai/records';
import type { ApiReply } from '@common/requests/records';
import { useAccountStore } from '@shared/accounts/account-store';
import { createTestBridge } from '@shared/testing/bridge';
import { accountRecord } from '@shared/testing/records';
import { flushPromises, mount } from '@vue/test-utils';
import { createPinia, setActivePinia } from 'pinia';
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import DescriptionField from './DescriptionField.vue';

const state: AIState = { policy: 'on', enabled: true, accounts: {} };

const answering = (text: string): ApiReply => ({
  status: 200,
  statusText: 'OK',
  headers: {},
  body: `data: ${JSON.stringify({ type: 'text-delta', delta: text })}\n`,
});

/** The field in a form that keeps what it says, and a site whose answer can be held back. */
async function openField(text: string, given: Partial<AIState> = {}) {
  setActivePinia(createPinia());
  let answer = (_reply: ApiReply): void => {};
  const { desktop } = createTestBridge({
    aiGetState: async () => ({ ...state, ...given }),
    aiCheckSite: async () => false,
    aiClaimLimitCheck: async () => false,
    aiReport: async () => true,
    apiRequest: () => new Promise<ApiReply>((resolve) => (answer = resolve)),
  });
  useAccountStore().currentAccount = accountRecord('a');
  const field = mount(DescriptionField, {
    props: {
      modelValue: text,
      'onUpdate:modelValue': (next: string) => field.setProps({ modelValue: next }),
    },
    attachTo: document.body,
  });
  await flushPromises();
  const press = async (name: string) => {
    const buttons = [...document.querySelectorAll<HTMLButtonElement>('button')];
    buttons.find((button) => button.textContent?.trim() === name)?.click();
    await flushPromises();
  };
  return {
    desktop,
    field,
    press,
    value: () => field.get('textarea').element.value,
    async rewrite(reply: ApiReply, meanwhile = (): unknown => null) {
      await field.get('[aria-haspopup="menu"]').trigger('click');
      await press('Make it clearer');
      await meanwhile();
      answer(reply);
      await flushPromises();
    },
  };
}

beforeEach(() => vi.spyOn(console, 'error').mockImplementation(() => {}));
afterEach(() => {
  document.body.replaceChildren();
  vi.restoreAllMocks();
});

it.each<[string, Partial<AIState>]>([
  ['the build has none', { policy: 'off' }],
  ['the user turned it off', { enabled: false }],
])('shows no trace of AI when %s', async (_when, given) => {
  const { field } = await openField('Text', given);
  expect(field.findAll('button')).toEqual([]);
});

it('asks the site of every account that the page goes to, whatever became of the field', async () => {
  const { desktop, field } = await openField('Text');
  field.unmount();
  useAccountStore().currentAccount = accountRecord('b');
  await flushPromises();
  expect(desktop.aiCheckSite.mock.calls).toEqual([['a'], ['b']]);
});

it('rewrites the description, and takes that back until the next key press', async () => {
  const { rewrite, press, value, field } = await openField('fixd it');
  await rewrite(answering(' Fixed it. '));
  expect(value()).toBe('Fixed it.');
  await press('Undo');
  expect(value()).toBe('fixd it');

  await rewrite(answering('Fixed it.'));
  await field.get('textarea').setValue('Fixed it. Twice');
  expect(field.text()).not.toContain('Undo');
});

it('leaves what was typed meanwhile, and asks', async () => {
  const { rewrite, press, value, field } = await openField('fixd it');
  const isWriting = () => document.activeElement === field.get('textarea').element;
  await rewrite(answering('Fixed it.'), () => {
    expect(isWriting()).toBe(true);
    return field.get('textarea').setValue('fixd it all  ');
  });
  expect(value()).toBe('fixd it all  ');
  await press('Add beneath');
  expect(value()).toBe('fixd it all\nFixed it.');
  expect(isWriting()).toBe(true);
  expect(field.find('section').exists()).toBe(false);
});

it('leaves what was typed while the activity was described', async () => {
  let answer = (_text: string): void => {};
  const { field, press, value } = await openField('Call');
  const describe = () => new Promise<string>((resolve) => (answer = resolve));
  await field.setProps({ activity: { label: '9:00 AM', title: '', describe } });
  await field.get('[aria-haspopup="menu"]').trigger('click');
  document.querySelector<HTMLElement>('[role="menuitem"]')?.click();
  await flushPromises();
  await field.get('textarea').setValue('Called Ann');
  answer('Wrote the plan.');
  await flushPromises();
  expect(value()).toBe('Called Ann');
  await press('Replace');
  expect(value()).toBe('Wrote the plan.');
  await press('Undo');
  expect(value()).toBe('Called Ann');
});

it('has the text before the AI in the order of Tab', async () => {
  const { field } = await openField('Text');
  const stops = field.findAll('textarea, button').map(({ element }) => element.tagName);
  expect(stops).toEqual(['TEXTAREA', 'BUTTON']);
});

it('says when nothing changes or something fails', async () => {
  const { rewrite, value, field } = await openField('Fine.');
  await rewrite(answering('Fine.\n'));
  expect(field.get('[role="status"]').text()).toBe('No changes suggested.');
  await rewrite({ status: 429, statusText: '', headers: {}, body: '' });
  expect(field.get('[role="alert"]').text()).toBe(
    'Reached the AI request limit. Try again in a few minutes.',
  );
  expect(value()).toBe('Fine.');
});

it('opens its menu at the button', async () => {
  const box = new DOMRect(360, 200, 28, 28);
  vi.spyOn(HTMLSpanElement.prototype, 'getBoundingClientRect').mockReturnValue(box);
  const { field } = await openField('Text');
  await field.get('[aria-haspopup="menu"]').trigger('click');
  await flushPromises();
  const layer = document.querySelector<HTMLElement>('[data-picker-layer]');
  expect(layer?.style).toMatchObject({ left: '388px', top: '232px' });
});
