import { expect, it } from 'vitest';
import { unloggedSeconds } from './timer-log';

it.each([
  ['what it counted while its hour was logged', 60, 12 * 60],
  ['nothing that the log covers too', 75, 0],
])('leaves a timer %s', (_what, minutes, left) => {
  expect(unloggedSeconds(72 * 60, { seconds: 60 * 60, minutes })).toBe(left);
});
