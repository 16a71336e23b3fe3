import { EventEmitter } from 'node:events';
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { recordEvents } from '../browser-fixture';
import { Responsiveness } from './responsiveness';

beforeEach(() => void vi.useFakeTimers());
afterEach(() => void vi.useRealTimers());

it('tells once that a page hangs, and once that it answers again', async () => {
  const events = new EventEmitter();
  const seen = recordEvents(events, ['unresponsive', 'responsive']);
  const responsiveness = new Responsiveness(events);
  await responsiveness.watch(Promise.resolve());
  expect(seen).toEqual([]);

  let answer = (): void => undefined;
  const watched = [1, 2].map(() =>
    responsiveness.watch(new Promise<void>((resolve) => (answer = resolve))),
  );
  await vi.advanceTimersByTimeAsync(20_000);
  expect(seen).toEqual(['unresponsive']);
  answer();
  await watched[1];
  expect(seen).toEqual(['unresponsive', 'responsive']);
});
