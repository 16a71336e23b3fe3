import { expect, it } from 'vitest';
import { findKeyOf } from './find-keys';

it.each([
  ['Escape', false, 'escape'],
  ['F3', false, 'next'],
  ['Shift+F3', false, 'previous'],
  ['Control+f', false, 'find'],
  ['Control+Shift+F', false, null],
  ['Control+Alt+f', false, null],
  ['Control+g', false, 'next'],
  ['Control+Shift+G', false, 'previous'],
  ['Meta+f', false, null],
  ['Meta+f', true, 'find'],
  ['Control+f', true, null],
  ['f', false, null],
  // Where the keyboard writes Cyrillic.
  ['Control+а+KeyF', false, 'find'],
])('%s (macOS: %s) means %s', (press, isMac, expected) => {
  const keys = press.split('+');
  const input = {
    type: 'keyDown' as const,
    key: keys.find((key) => !/^(?:Shift|Control|Meta|Alt)$/.test(key)) ?? '',
    code: keys.at(-1) ?? '',
    shift: keys.includes('Shift'),
    control: keys.includes('Control'),
    meta: keys.includes('Meta'),
    alt: keys.includes('Alt'),
  };
  expect(findKeyOf(input, isMac)).toBe(expected);
  expect(findKeyOf({ ...input, type: 'keyUp' }, isMac)).toBeNull();
});
