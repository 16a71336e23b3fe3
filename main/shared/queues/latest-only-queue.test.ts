import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { createLatestOnlyQueue, type IsStale } from './latest-only-queue';

beforeEach(() => vi.useFakeTimers());
afterEach(() => vi.useRealTimers());

it('runs the first and the newest of three jobs', async () => {
  const queue = createLatestOnlyQueue();
  const ran: string[] = [];
  const job = (name: string) => async (isStale: IsStale) => {
    await Promise.resolve();
    ran.push(`${name}${isStale() ? ' (stale)' : ''}`);
  };
  const first = queue.run(job('first'));
  // It has begun when the others come.
  await Promise.resolve();
  void queue.run(job('second'));
  await queue.run(job('third'));
  await first;
  expect(ran).toEqual(['first (stale)', 'third']);
});

it('goes on after a job that fails, and beside one that hangs', async () => {
  const errors: unknown[] = [];
  const queue = createLatestOnlyQueue({ stallMs: 60_000, onError: (error) => errors.push(error) });
  await queue.run(() => Promise.reject(new Error('no session')));
  expect(errors).toHaveLength(1);

  const hanging = queue.run(() => new Promise(() => undefined));
  await vi.advanceTimersByTimeAsync(59_999);
  const next = vi.fn();
  void queue.run(next);
  await vi.advanceTimersByTimeAsync(0);
  expect(next).not.toHaveBeenCalled();
  await vi.advanceTimersByTimeAsync(1);
  await hanging;
  expect(next).toHaveBeenCalledOnce();
});
