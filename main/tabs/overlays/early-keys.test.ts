import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { EarlyKeys } from './early-keys';

beforeEach(() => void vi.useFakeTimers());
afterEach(() => void vi.useRealTimers());

const press = (key: string, more: object = {}) => ({
  type: 'keyDown' as const,
  key,
  control: false,
  alt: false,
  meta: false,
  ...more,
});

it('keeps what is typed for an overlay, and leaves the window its commands', () => {
  const keys = new EarlyKeys();
  expect(keys.keep(press('a'))).toBe(false);
  keys.expect();
  const kept = [press('a'), press('€', { control: true, alt: true }), press('Enter')];
  const left = [press('Shift'), press('w', { control: true }), press('a', { type: 'keyUp' })];
  expect([...kept, ...left].map((one) => keys.keep(one))).toEqual([
    ...[true, true, true],
    ...[false, false, false],
  ]);
  expect(keys.take()).toEqual(['a', '€', 'Enter']);
  expect(keys.keep(press('b'))).toBe(false);
});

it('waits no longer for an overlay that never comes', () => {
  const keys = new EarlyKeys();
  keys.expect();
  keys.keep(press('a'));
  vi.advanceTimersByTime(60_000);
  expect(keys.keep(press('b'))).toBe(false);
});
