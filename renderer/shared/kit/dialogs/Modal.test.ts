import { mount } from '@vue/test-utils';
import { afterEach, expect, it, vi } from 'vitest';
import { nextTick } from 'vue';
import Modal from './Modal.vue';

afterEach(() => vi.useRealTimers());

it('submits nothing with the second click of the double one that opened it', async () => {
  vi.useFakeTimers({ toFake: ['performance'] });
  const modal = mount(Modal, { props: { modelValue: true, title: 'Log time' } });
  await nextTick();
  const submit = document.querySelector('[type="submit"]');
  const click = () =>
    submit?.dispatchEvent(new MouseEvent('click', { detail: 2, bubbles: true, cancelable: true }));
  click();
  expect(modal.emitted('submit')).toBeUndefined();
  vi.advanceTimersByTime(1000);
  click();
  expect(modal.emitted('submit')).toHaveLength(1);
  modal.unmount();
});

it.each([
  { closedBy: 'Enter', isMeant: false },
  { closedBy: 'Escape', isMeant: true },
  { closedBy: 'a click', isMeant: true },
])('knows whether an Enter is meant for the button behind it after $closedBy', async (row) => {
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] });
  const button = document.body.appendChild(document.createElement('button'));
  button.focus();
  const modal = mount(Modal, { props: { modelValue: true, title: 'Add timer' } });
  await nextTick();
  const press = (key: string) =>
    document.activeElement?.dispatchEvent(
      new KeyboardEvent('keydown', { key, bubbles: true, cancelable: true }),
    );
  press('Enter');
  if (row.closedBy === 'a click')
    document.body.dispatchEvent(new MouseEvent('mousedown', { bubbles: true }));
  else press(row.closedBy);
  await modal.setProps({ modelValue: false });
  await nextTick();
  expect(document.activeElement).toBe(button);
  for (let presses = 0; presses < 3; presses++) {
    expect(press('Enter')).toBe(row.isMeant);
    vi.advanceTimersByTime(300);
  }
  vi.advanceTimersByTime(300);
  expect(press('Enter')).toBe(true);
  button.remove();
});
