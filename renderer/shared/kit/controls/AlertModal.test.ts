import { flushPromises, mount, type VueWrapper } from '@vue/test-utils';
import { afterEach, expect, it, vi } from 'vitest';
import AlertModal from './AlertModal.vue';

let modal: VueWrapper;

async function open(props: Partial<InstanceType<typeof AlertModal>['$props']>) {
  modal = mount(AlertModal, { props: { message: 'Gone?', ...props }, attachTo: document.body });
  await modal.setProps({ isVisible: true });
  await flushPromises();
}

afterEach(() => {
  modal.unmount();
  vi.useRealTimers();
  vi.restoreAllMocks();
});

const confirmButton = () => [...document.querySelectorAll('[data-alert-modal] button')].at(-1);
const mouse = (type: string, element: Element | null | undefined) =>
  element?.dispatchEvent(new MouseEvent(type, { detail: 1, bubbles: true, cancelable: true }));
const click = (element: Element | null | undefined) => {
  mouse('mousedown', element);
  mouse('click', element);
};
const press = (key: string, options: KeyboardEventInit = {}) =>
  document.body.dispatchEvent(
    new KeyboardEvent('keydown', { key, bubbles: true, cancelable: true, ...options }),
  );

it.each([
  [{ type: 'alert' }, 'info', 'primary'],
  [{ type: 'error' }, 'danger', 'critical'],
  [{ type: 'confirm' }, 'warning', 'primary'],
  [{ type: 'confirm', isDanger: true }, 'danger', 'critical'],
  [{ type: 'alert', tone: 'success' }, 'success', 'primary'],
  [{ type: 'confirm', isDanger: true, tone: 'warning' }, 'warning', 'critical'],
] as const)('shows %o with the badge "%s" and a %s button', async (props, tone, variant) => {
  await open(props);
  expect(document.querySelector('[data-tone]')?.getAttribute('data-tone')).toBe(tone);
  expect(confirmButton()?.classList).toContain(`button-${variant}`);
});

it('answers each key once, and no press that was meant for the page behind', async () => {
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout', 'requestAnimationFrame'] });
  await open({ type: 'error' });
  press('Enter');
  click(document.querySelector('[data-alert-modal]'));
  vi.advanceTimersByTime(1000);
  press('Enter', { repeat: true });
  press('Enter', { ctrlKey: true });
  press('a');
  expect(press(' '), 'a space in a text that is typed on').toBe(false);
  vi.advanceTimersByTime(1000);
  expect(modal.emitted()).toEqual({});
  press('Enter');
  expect(Object.keys(modal.emitted())).toEqual(['confirm', 'close']);
});

it('hears a space that somebody presses again because the first came too early', async () => {
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout', 'requestAnimationFrame'] });
  await open({ type: 'confirm' });
  vi.advanceTimersByTime(400);
  expect(press(' ')).toBe(false);
  vi.advanceTimersByTime(400);
  expect(press(' ')).toBe(true);
});

it('takes no click for an answer that began before anybody could read it', async () => {
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout', 'requestAnimationFrame'] });
  await open({ type: 'confirm', isDanger: true });
  const card = document.querySelector('[data-alert-modal]');
  click(confirmButton());
  mouse('mousedown', confirmButton());
  expect(card?.hasAttribute('data-takes-answers')).toBe(false);
  vi.advanceTimersByTime(1000);
  expect(card?.hasAttribute('data-takes-answers')).toBe(true);
  mouse('click', confirmButton());
  expect(modal.emitted()).toEqual({});
  click(confirmButton());
  expect(Object.keys(modal.emitted())).toEqual(['confirm', 'close']);
});

it('takes no answer before it is drawn, however long that takes', async () => {
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] });
  const frames = vi.spyOn(window, 'requestAnimationFrame').mockReturnValue(0);
  await open({ type: 'confirm' });
  const card = document.querySelector('[data-alert-modal]');
  vi.advanceTimersByTime(1000);
  expect(card?.hasAttribute('data-takes-answers')).toBe(false);
  for (const [draw] of frames.mock.calls) draw(0);
  vi.advanceTimersByTime(1000);
  expect(card?.hasAttribute('data-takes-answers')).toBe(true);
});

it('leaves Enter to the focused button of a question, and every key to the page when hidden', async () => {
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout', 'requestAnimationFrame'] });
  await open({ type: 'confirm' });
  expect(document.activeElement?.textContent?.trim()).toBe('Cancel');
  vi.advanceTimersByTime(1000);
  expect(press('Enter')).toBe(true);
  expect(press('Escape')).toBe(false);
  expect(Object.keys(modal.emitted())).toEqual(['cancel', 'close']);
  await modal.setProps({ isVisible: false });
  expect(press('Escape')).toBe(true);
});

it('takes the focus off the confirm button when a question replaces a message', async () => {
  await open({ type: 'alert' });
  expect(document.activeElement?.textContent?.trim()).toBe('OK');
  await modal.setProps({ type: 'confirm', message: 'Delete everything?' });
  await flushPromises();
  expect(document.activeElement?.textContent?.trim()).toBe('Cancel');
});

it('keeps the order of its words around names that are written from the right', async () => {
  await open({ message: 'Delete "שלום" 3 times,\nand “Ann”?' });
  const message = document.querySelector('[data-alert-modal] p');
  expect(message?.textContent).toBe('Delete "שלום" 3 times,\nand “Ann”?');
  const names = [...(message?.querySelectorAll('bdi') ?? [])].map(({ textContent }) => textContent);
  expect(names).toEqual(['"שלום"', '“Ann”']);
});
