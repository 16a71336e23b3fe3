import { expect, it } from 'vitest';
import { parseDurationInput } from './duration-text';

it.each([
  ['1.5', 90],
  ['.5', 30],
  ['0.125', 8],
  ['0.008', 0],
  ['1:30', 90],
  ['1:30M', 90],
  ['1:5', 65],
  ['0:90', 90],
  ['1 hour 30 minutes', 90],
  ['2hours', 120],
  ['45 Mins', 45],
  ['1h 30m', 90],
  ['1h30m', 90],
  ['90m', 90],
  ['1H', 60],
  ['\u00a090 \n', 90],
  ['007', 7],
  ['1000000', 999_999],
  ['16667:00', 999_999],
])('reads %j as %i minutes', (text, minutes) => {
  expect(parseDurationInput(text)).toBe(minutes);
});

it.each([
  '',
  '  ',
  '1.',
  '1 : 30',
  '1 hour 30',
  '1 h',
  '1h30',
  '0h',
  '-5',
  '1,5',
  '1.5h',
  '2 hrs',
  '٣',
  90,
  null,
])('finds no duration in %j', (text) => {
  expect(parseDurationInput(text)).toBe(0);
});
