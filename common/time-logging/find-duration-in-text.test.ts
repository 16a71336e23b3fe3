import { expect, it } from 'vitest';
import { findDurationInText } from './find-duration-in-text';

it.each([
  ['1h 30m standup', '1h 30m', '1h 30m'],
  ['1 hour and 30 minutes', '1 hour and 30 minutes', '1h 30m'],
  ['2 hrs 15 mins', '2 hrs 15 mins', '2h 15m'],
  ['1 hour, 30 minutes call', '1 hour, 30 minutes', '1h 30m'],
  ['1h30', '1h30', '1h 30m'],
  ['1 h 30 devis', '1 h 30', '1h 30m'],
  ['Design 1.5H today', '1.5H', '1.5'],
  ['1,5h design', '1,5h', '1.5'],
  ['call, 2h', '2h', '2h'],
  ['.5 hours review', '.5 hours', '0.5'],
  ['3 h', '3 h', '3h'],
  ['90m', '90m', '90m'],
  ['01:30 yesterday', '01:30', '1:30'],
  ['half an hour', 'half an hour', '30m'],
  ['an hour and 30 mins', 'an hour', '1h'],
  // The second number belongs to the next word.
  ['1h 30 meeting', '1h', '1h'],
  ['1 h 30.6. Angebot', '1 h', '1h'],
  ['1 h 10 days ago', '1 h', '1h'],
  ['1:30pm 2h', '2h', '2h'],
  ['9:00-10:30 workshop, 1:15', '1:15', '1:15'],
  ['1:30 - 2 calls', '1:30', '1:30'],
  // A letter whose lower case is longer must not shift what follows.
  ['İİ 45 min', '45 min', '45m'],
])('finds the duration in "%s"', (text, found, normalized) => {
  const start = text.indexOf(found);
  expect(findDurationInText(text)).toEqual({
    start,
    end: start + found.length,
    text: found,
    normalized,
  });
});

it.each([
  'at 1:30 call',
  'from 9:00 to 10:30',
  '9:00 to 10:30 review',
  '9:00-10:30 review',
  '9:00 - 10:30 review',
  '10:00–11:30',
  '9–10:30',
  'a quarter of an hour',
  'meeting 11:30 pm',
  '10:30am',
  '2 home',
  '3 meetings',
  'x1.5h',
  '-1h',
  '1h300',
  '1.555h',
  '1,555h',
  '2hé',
  'ж1h',
  '',
])('finds none in "%s"', (text) => {
  expect(findDurationInText(text)).toBeNull();
});
