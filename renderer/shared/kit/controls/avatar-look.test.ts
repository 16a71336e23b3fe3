import { expect, it } from 'vitest';
import { colourOf, initialsOf } from './avatar-look';

it.each([
  // The sum of its hash leaves 32 bits; cut to them it would have another colour.
  ['Ann Lee', 'AL', 'A', '#2563eb'],
  ['Ann Marie Lee', 'AL', 'A', undefined],
  ['abc', 'AB', 'A', '#047857'],
  [' abc', 'AB', 'A', '#047857'],
  ['A', 'A', 'A', '#b45309'],
  ['   ', '', '', '#dc2626'],
  ['', '?', '?', '#64748b'],
])('draws "%s" as %s', (name, initials, single, colour) => {
  expect([initialsOf(name), initialsOf(name, true)]).toEqual([initials, single]);
  if (colour) expect(colourOf(name)).toBe(colour);
});
