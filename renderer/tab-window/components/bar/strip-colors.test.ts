import { expect, it } from 'vitest';
import { DEFAULT_STRIP_COLOR, inkOn, quietInkShare, tintStripColor } from './strip-colors';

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

it.each([
  [DEFAULT_STRIP_COLOR, 'white'],
  ['#2f6fed', 'white'],
  ['#14b8a6', 'white'],
  ['rebeccapurple', 'white'],
  ['#f59e0b', 'dark'],
  ['#abc', 'dark'],
  ['#ffffff', 'dark'],
])('writes on %s in %s', (color, expected) => {
  expect(inkOn(color)).toBe(expected === 'white' ? '255 255 255' : '17 24 39');
});

it.each([
  [DEFAULT_STRIP_COLOR, 0.5],
  ['#eab308', 0.7],
  ['#0ea5e9', 0.8],
])('on %s, the other tabs have their names in %d of the ink', (color, expected) => {
  expect(quietInkShare(tintStripColor(color, 0.06), inkOn(color))).toBe(expected);
});
