import { useToasts } from '@shared/kit/dialogs/useToasts';
import { createPinia, setActivePinia } from 'pinia';
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { useActionItems } from './useActionItems';

const { toasts } = useToasts();
beforeEach(() => {
  setActivePinia(createPinia());
  vi.useFakeTimers();
});
afterEach(() => {
  vi.useRealTimers();
  toasts.value = [];
});

it.each([
  ['a capital at once', ['Shift', 'T'], 0, true],
  ['a letter after a look at it', ['t'], 500, false],
  ['a key that writes nothing', ['Tab'], 0, false],
])('lets the note go on when the list appears: %s', (_, keys, after, goesOn) => {
  const focusNote = vi.fn();
  const { showItems, isListOpen } = useActionItems(() => ({ selection: '', note: '' }), focusNote);
  showItems(['Call Ann']);
  vi.advanceTimersByTime(after);
  for (const key of keys) window.dispatchEvent(new KeyboardEvent('keydown', { key }));
  expect(isListOpen.value).toBe(!goesOn);
  expect(focusNote).toHaveBeenCalledTimes(goesOn ? 1 : 0);
  expect(toasts.value.map(({ action }) => action?.label)).toEqual(goesOn ? ['Show'] : []);
});
