import { mount } from '@vue/test-utils';
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import ToastContainer from './ToastContainer.vue';
import { useToasts } from './useToasts';

const { toasts, showToast, hideToast, error } = useToasts();
const messages = () => toasts.value.map(({ message }) => message);

beforeEach(() => void vi.useFakeTimers());

afterEach(() => {
  toasts.value = [];
  vi.useRealTimers();
});

it('removes each toast after its own time, and keeps those without one', () => {
  showToast({ message: 'first' });
  const stays = error('stays', { duration: 0 });
  vi.advanceTimersByTime(3000);
  const dismissed = showToast({ message: 'dismissed' });
  showToast({ message: 'second' });
  hideToast(dismissed);
  expect([dismissed - stays, toasts.value.at(-1)?.variant]).toEqual([1, 'info']);

  vi.advanceTimersByTime(2000);
  expect(messages()).toEqual(['stays', 'second']);
  vi.advanceTimersByTime(3000);
  expect(messages()).toEqual(['stays']);
});

it('runs a toast’s action and removes it, with or without something to run', async () => {
  const undo = vi.fn();
  error('Deleted', { action: { label: 'Undo', onClick: undo } });
  error('Seen', { action: { label: 'OK' } });
  const container = mount(ToastContainer);
  const press = (text: string) =>
    container
      .findAll('button')
      .find((button) => button.text() === text)
      ?.trigger('click');
  await press('Undo');
  expect(undo).toHaveBeenCalledOnce();
  expect(messages()).toEqual(['Seen']);
  await press('OK');
  expect(messages()).toEqual([]);
});

it('runs an action once, however often its button is pressed while it leaves', () => {
  const undo = vi.fn();
  error('Moved', { action: { label: 'Undo', onClick: undo } });
  const button = mount(ToastContainer).get('button').element;
  button.click();
  button.click();
  expect(undo).toHaveBeenCalledOnce();
});
