import { expect, it } from 'vitest';
import { rangeOf } from './ranges';

it.each([
  ['no range', {}, undefined],
  ['the rest of a cut download', { range: 'bytes=40-' }, { from: 40, to: 100 }],
  ['the same, still valid', { range: 'bytes=40-', 'if-range': '"a"' }, { from: 40, to: 100 }],
  ['a changed file starts anew', { range: 'bytes=40-', 'if-range': '"b"' }, undefined],
  ['both ends', { range: 'bytes=0-9' }, { from: 0, to: 10 }],
  ['an end beyond the file', { range: 'bytes=90-500' }, { from: 90, to: 100 }],
  ['the last bytes', { range: 'bytes=-10' }, { from: 90, to: 100 }],
  ['beyond the end', { range: 'bytes=100-' }, 'outside'],
  ['nonsense', { range: 'bytes=-' }, undefined],
])('%s', (_name, headers, expected) => {
  expect(rangeOf(headers, 100, '"a"')).toEqual(expected);
});
