import { expect, it } from 'vitest';
import { parseTimeText } from './parse-time-text';

/** A Wednesday. */
const today = new Date(2025, 2, 12, 15);

it.each([
  ['1h 30m design review yesterday', 90, '1h 30m', '2025-03-11', 'yesterday'],
  ['1.5h design', 90, '1.5h', null, ''],
  ['2H 30M Yesterday', 150, '2H 30M', '2025-03-11', 'Yesterday'],
  ['90 mins on monday', 90, '90 mins', '2025-03-10', 'on monday'],
  ['24:00', 1440, '24:00', null, ''],
  // Too much for a day, but its digits are no date either.
  ['1441 minutes today', 0, '', '2025-03-12', 'today'],
  ['99:59', 0, '', null, ''],
  ['0m', 0, '', null, ''],
  ['', 0, '', null, ''],
  [undefined, 0, '', null, ''],
])('reads "%s"', (text, minutes, durationText, date, dateText) => {
  expect(parseTimeText(text, { today })).toEqual({ minutes, durationText, date, dateText });
});

it.each([
  ['2h the day before yesterday', '2025-03-10', 'day before yesterday'],
  ['2h day  before  yesterday', '2025-03-10', 'day  before  yesterday'],
  ['2h yesterdays', null, ''],
  ['1h monday yesterday', '2025-03-11', 'yesterday'],
  ['1h today 2 days ago', '2025-03-12', 'today'],
  ['0 days ago', '2025-03-12', '0 days ago'],
  ['366 days ago', '2024-03-11', '366 days ago'],
  ['400 days ago 2h friday', null, ''],
  ['2h wed', null, ''],
  ['2h on wed', '2025-03-12', 'on wed'],
  ['2h last wed', '2025-03-05', 'last wed'],
  ['2h Last Wednesday', '2025-03-05', 'Last Wednesday'],
  ['2h wed friday', '2025-03-07', 'friday'],
  ['2h on thurs', '2025-03-06', 'on thurs'],
  ['2h 2025-3-5', '2025-03-05', '2025-3-5'],
  ['2h 2025-03-13', null, ''],
  ['2h 12/03', null, ''],
])('finds the day in "%s"', (text, date, dateText) => {
  expect(parseTimeText(text, { today })).toMatchObject({ date, dateText });
});

it.each([
  ['DD/MM/YYYY', '2h 12/03', '2025-03-12'],
  ['DD/MM/YYYY', '2h 12-03-2025', '2025-03-12'],
  ['DD/MM/YYYY', '2h 10.03.25', '2025-03-10'],
  ['DD/MM/YYYY', '2h 10/03 2025-03-05', '2025-03-10'],
  ['DD/MM/YYYY', '2h 31/12', null],
  ['DD/MM/YYYY', '2h 1/3/24', null],
  ['DD/MM/YYYY', '2h 3.5', null],
  ['MM/DD/YYYY', '2h 3/12', '2025-03-12'],
])('reads digits in the order %s: "%s"', (dateFormat, text, date) => {
  expect(parseTimeText(text, { today, dateFormat }).date).toBe(date);
});
