import { expect, it } from 'vitest';
import { formatClockText, parseClockText, subtractMinutes } from './clock-text';

it.each([
  ['12:00 AM', 0],
  ['12:30 AM', 30],
  ['09:05 AM', 545],
  ['12:05 PM', 725],
  ['11:59 PM', 1439],
])('reads and writes %s', (text, minutes) => {
  expect(parseClockText(text)).toBe(minutes);
  expect(formatClockText(minutes)).toBe(text);
});

it('reads what people and other forms write', () => {
  expect(['9:05 am', '7:05pm'].map(parseClockText)).toEqual([545, 1145]);
  const noTimes = ['', '14:30', '0:30 AM', '13:00 PM', '10:60 AM', '7:5 PM', 'at 10:00 AM'];
  expect(noTimes.filter((text) => parseClockText(text) !== null)).toEqual([]);
});

it.each([
  ['10:00 AM', 90, '08:30 AM'],
  ['12:30 AM', 60, '11:30 PM'],
  ['10:00 AM', 2 * 24 * 60 + 1, '09:59 AM'],
  ['', 30, ''],
])('%j less %i minutes is %j', (text, minutes, earlier) => {
  expect(subtractMinutes(text, minutes)).toBe(earlier);
});
