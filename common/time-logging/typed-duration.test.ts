import { expect, it } from 'vitest';
import { readTypedDuration } from './typed-duration';

it.each([
  ['1 h 30', 90],
  ['1h 5', 65],
  ['1:30 h', 90],
  ['1 : 30', 90],
  ['1,5 h', 90],
  ['1 hour, 30 minutes', 90],
  ['45 min.', 45],
  ['01:30:00', 90],
  ['1:59:40', 120],
  ['１：１５', 75],
  // Only a part of it, or a guess, would be another time.
  ['1 heure 30', 0],
  ["1'30", 0],
  ['1½', 0],
  ['1:30 pm', 0],
  ['2h 15 invoices', 0],
  ['1.', 0],
])('reads %s as %i minutes', (text, minutes) => {
  expect(readTypedDuration(text)).toBe(minutes);
});
