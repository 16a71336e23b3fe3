import { mount } from '@vue/test-utils';
import { afterEach, expect, it, vi } from 'vitest';
import TimerAppModal from './TimerAppModal.vue';

const onMousedown = vi.fn();
const frame = mount(TimerAppModal, {
  props: { title: 'Log time' },
  attrs: { onMousedown },
  attachTo: document.body,
});

afterEach(() => frame.setProps({ hideClose: false, blockEscape: false }));

function pressEscape(isHandled = false) {
  const event = new KeyboardEvent('keydown', { key: 'Escape', bubbles: true, cancelable: true });
  if (isHandled) event.preventDefault();
  document.body.dispatchEvent(event);
  return frame.emitted('close')?.length ?? 0;
}

it('closes on Escape unless a control took it or the page forbids it', async () => {
  expect(pressEscape()).toBe(1);
  expect(pressEscape(true)).toBe(1);
  await frame.setProps({ blockEscape: true });
  expect(pressEscape()).toBe(1);
  await frame.get('[aria-label="Close"]').trigger('click');
  expect(frame.emitted('close')).toHaveLength(2);
  await frame.setProps({ blockEscape: false, hideClose: true });
  expect(pressEscape()).toBe(2);
  expect(frame.find('[aria-label="Close"]').exists()).toBe(false);
});

it('tells pop-ups of a press on the header, which moves the window', async () => {
  const onClick = vi.fn();
  document.addEventListener('click', onClick);
  await frame.get('[aria-label="Close"]').trigger('mousedown');
  expect(onClick).not.toHaveBeenCalled();
  await frame.get('.modal-title').trigger('mousedown');
  expect(onClick).toHaveBeenCalledOnce();
  document.removeEventListener('click', onClick);
});

it('leaves the press to listeners around it, also after the clock was set back', () => {
  vi.useFakeTimers({ now: Date.now() - 3_600_000, toFake: ['Date'] });
  onMousedown.mockClear();
  frame.get('.modal-title').element.dispatchEvent(new MouseEvent('mousedown', { bubbles: true }));
  vi.useRealTimers();
  expect(onMousedown).toHaveBeenCalledOnce();
});
