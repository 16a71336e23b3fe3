import { contentOf, say } from './testing';
import { TOAST_OVERLAY } from '@common/tabs/overlay-limits';
import type { OverlayToast, ToastRow } from '@common/tabs/records';
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { createTestParts } from '../testing';
import { normalizeToast } from './toast-request';

beforeEach(() => void vi.useFakeTimers());
afterEach(() => void vi.useRealTimers());

const run = () => {};

it.each<[OverlayToast, object | null]>([
  [{ message: '  ' }, null],
  [{ message: ' Saved ' }, { message: 'Saved', variant: 'info', duration: 5000, key: null }],
  [
    { message: 'a', variant: 'loud' as never, duration: NaN },
    { variant: 'info', duration: 5000 },
  ],
  [{ message: 'a', duration: 120_000 }, { duration: 60_000 }],
  [{ message: 'a', duration: 0 }, { duration: 0 }],
  [{ message: 'a', action: { label: '  ', run } }, { action: null }],
  [{ message: 'a', action: { label: ' Undo ', run } }, { action: { label: 'Undo', run } }],
])('reads %o as %o', (request, expected) => {
  const toast = normalizeToast(request);
  if (expected) expect(toast).toMatchObject(expected);
  else expect(toast).toBeNull();
});

function openStack() {
  const focusActiveTab = vi.fn();
  const parts = createTestParts({ fakes: { focus: { focusActiveTab } } });
  const { toasts } = parts;
  const rows = () => {
    const update = contentOf(toasts.overlay, 'toast-overlay') as { toasts: ToastRow[] };
    return update.toasts.map(({ id, message }) => `${id} ${message}`);
  };
  const press = (what: string, id: number) => say(toasts.overlay, `toast-overlay-${what}`, { id });
  return { parts, toasts, rows, press, focusActiveTab };
}

it('keeps the newest, each for its time, and replaces by key in place', () => {
  const { toasts, rows } = openStack();
  for (const message of ['a', 'b', 'c', 'd']) toasts.show({ message, key: message });
  expect(rows()).toEqual(['2 b', '3 c', '4 d']);
  vi.advanceTimersByTime(4000);
  expect(toasts.show({ message: 'c2', key: 'c' })).toBe(3);
  expect(rows()).toEqual(['2 b', '3 c2', '4 d']);
  vi.advanceTimersByTime(4000);
  expect(rows()).toEqual(['3 c2']);
  toasts.hide('c');
  expect(toasts.overlay.isOpen).toBe(false);
});

it('runs the action of a toast that is still there, once it has gone', async () => {
  const { parts, toasts, press, focusActiveTab } = openStack();
  const log = vi.spyOn(parts.context.logger, 'log');
  const states: boolean[] = [];
  const act = async () => {
    states.push(toasts.overlay.isOpen);
    throw new Error('No link');
  };
  const id = toasts.show({ message: 'a', action: { label: 'Open', run: act } }) ?? 0;
  press('action', id);
  press('action', id);
  await vi.waitFor(() =>
    expect(log).toHaveBeenCalledWith('ERROR', 'TabWindow', 'toast-overlay: action failed', {
      error: 'No link',
    }),
  );
  expect(states).toEqual([false]);
  expect(focusActiveTab).toHaveBeenCalledOnce();
});

it('gives a long toast its room again the next time', () => {
  const { toasts } = openStack();
  const size = { width: 504, height: 104 };
  toasts.show({ message: 'long' });
  say(toasts.overlay, 'toast-overlay-size', size);
  toasts.clear();
  // Its page draws the same size, and so doesn't report it.
  toasts.show({ message: 'long' });
  expect(toasts.overlay.view?.getBounds()).toMatchObject(size);
  vi.advanceTimersByTime(TOAST_OVERLAY.IDLE_DESTROY_MS);
});
