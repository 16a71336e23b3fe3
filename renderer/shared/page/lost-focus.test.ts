import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { catchLostFocus } from './lost-focus';

beforeEach(() => void vi.useFakeTimers());
afterEach(() => void vi.useRealTimers());

it.each([
  ['where it was before a dialog', false, 'Used before'],
  ['nowhere once somebody has pressed beside everything', true, undefined],
])('goes on %s', (_case, isLeft, expected) => {
  document.body.innerHTML = '<div id="app"><button>Used before</button></div><input>';
  catchLostFocus();
  const [button, field] = document.querySelectorAll<HTMLElement>('button, input');
  button?.focus();
  if (isLeft) {
    button?.blur();
    document.body.dispatchEvent(new Event('pointerup', { bubbles: true }));
  }
  field?.focus();
  field?.dispatchEvent(new KeyboardEvent('keydown', { key: 'Escape', bubbles: true }));
  field?.remove();
  vi.runAllTimers();
  const { activeElement } = document;
  expect(activeElement === document.body ? undefined : activeElement?.textContent).toBe(expected);
});
