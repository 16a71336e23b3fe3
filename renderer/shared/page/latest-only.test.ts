import { expect, it } from 'vitest';
import { createLatestOnly } from './latest-only';

it('knows the newest run until it is overtaken or cancelled', () => {
  const runs = createLatestOnly();
  const isFirstLatest = runs.start();
  expect(isFirstLatest()).toBe(true);
  const isSecondLatest = runs.start();
  expect([isFirstLatest(), isSecondLatest()]).toEqual([false, true]);
  runs.cancel();
  expect(isSecondLatest()).toBe(false);
});
