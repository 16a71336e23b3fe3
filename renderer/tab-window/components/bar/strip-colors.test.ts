import { expect, it } from 'vitest';
import { tintStripColor } from './strip-colors';

it.each([
  [null, 0.06, 'rgb(27, 29, 44)'],
  [null, 0.04, 'rgb(22, 25, 40)'],
  [null, 0.1, 'rgb(36, 39, 53)'],
  ['4461D7', 0.5, 'rgb(162, 176, 235)'],
  ['#abc', 0.1, '#abc'],
  ['rebeccapurple', 0.1, 'rebeccapurple'],
])('mixes %s with %d of white', (color, share, expected) => {
  expect(tintStripColor(color, share)).toBe(expected);
});
