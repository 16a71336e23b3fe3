import { expect, it } from 'vitest';
import { tsToLocalDateStr } from './local-day';
import { parseTypedDate } from './typed-date';

const NOW = new Date(2025, 2, 12, 15);

it.each([
  ['5', 'DD/MM/YYYY', '2025-03-05'],
  ['5/3', 'DD/MM/YYYY', '2025-03-05'],
  ['5/3/27', 'DD/MM/YYYY', '2027-03-05'],
  ['5.3.2024', 'DD.MM.YYYY', '2024-03-05'],
  ['5/3', 'MM/DD/YYYY', '2025-05-03'],
  ['2024-2-29', 'YYYY-MM-DD', '2024-02-29'],
  ['2024-2-29', '', '2024-02-29'],
  ['5/3', 'YYYY-MM-DD', null],
  ['31/4', 'DD/MM/YYYY', null],
  ['29/2', 'DD/MM/YYYY', null],
  ['123', 'DD/MM/YYYY', null],
  ['1/2/3/4', 'DD/MM/YYYY', null],
  ['5/a', 'DD/MM/YYYY', null],
  ['/', 'DD/MM/YYYY', null],
])('reads %s as %s', (text, format, day) => {
  const date = parseTypedDate(text, format, NOW);
  expect(date && tsToLocalDateStr(date.getTime())).toBe(day);
});
