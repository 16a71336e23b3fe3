import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { FinishedRows } from './finished-rows';
import type { ToastRow } from './toast-rows';

beforeEach(() => vi.useFakeTimers());
afterEach(() => vi.useRealTimers());

it('keeps a finished row for four seconds in which somebody could see it', () => {
  const row = { id: 'a' } as ToastRow;
  const screen = { isLocked: true };
  const onSeen = vi.fn();
  const rows = new FinishedRows({ isScreenLocked: () => screen.isLocked, onSeen });
  rows.follow([row]);
  vi.advanceTimersByTime(60_000);
  screen.isLocked = false;
  rows.screenUnlocked();
  vi.advanceTimersByTime(3999);
  expect(onSeen).not.toHaveBeenCalled();
  vi.advanceTimersByTime(1);
  expect(onSeen).toHaveBeenCalledExactlyOnceWith(row);

  // Closed by hand.
  rows.follow([row]);
  rows.follow([]);
  vi.advanceTimersByTime(4000);
  expect(onSeen).toHaveBeenCalledOnce();
});
