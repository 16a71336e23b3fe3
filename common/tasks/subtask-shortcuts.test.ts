import { expect, it } from 'vitest';
import { findUniqueMatch, isDateToken, readSubtaskLine, removeWord } from './subtask-line';
import {
  filterActions,
  filterPriorityChoices,
  parseEstimateText,
  suggestDates,
  suggestEstimate,
} from './subtask-suggestions';
import { findSubtaskTrigger } from './subtask-triggers';

const NOW = new Date(2026, 4, 12, 22);
const dateFormat = 'DD/MM/YYYY';

/** "|" is the caret. */
it.each([
  ['Call @jo|', 'assignees', '@jo'],
  ['Call @jo| now', 'assignees', '@jo'],
  ['Call @j|oe', null, ''],
  ['Call me@jo|', null, ''],
  ['@|', 'assignees', '@'],
  ['@Zoë|', 'assignees', '@Zoë'],
  ['Fix !!|', 'priority', '!!'],
  ['Fix !!!!|', null, ''],
  ['!hi|', 'priority', '!hi'],
  ['a [5/3-2026|', 'dates', '[5/3-2026'],
  ['~1:30|', 'estimate', '~1:30'],
  ['~1,5|', 'estimate', '~1,5'],
  ['and/|', null, ''],
  ['\t/desc|', 'actions', '/desc'],
  ['#ur| gent', 'tags', '#ur'],
  ['# |', null, ''],
])('finds in "%s" %s', (marked, kind, token) => {
  const found = findSubtaskTrigger(marked.replace('|', ''), marked.indexOf('|'));
  expect(found?.kind ?? null).toBe(kind);
  expect(found?.matchedText ?? '').toBe(token);
});

it('takes the end of the text where there is no caret', () => {
  expect(findSubtaskTrigger('Call @jo')?.matchedText).toBe('@jo');
  expect(findSubtaskTrigger('Call @jo', 99)?.matchedText).toBe('@jo');
});

it.each([
  ['!', 'None Low Medium High', 'Low'],
  ['!!', 'None Low Medium High', 'Medium'],
  ['!!!', 'None Low Medium High', 'High'],
  ['!lo', 'Low', 'Low'],
  ['!!o', 'None Low', 'None'],
  ['!constructor', '', undefined],
])('offers for %s the priorities %s', (token, names, marked) => {
  const { choices, highlighted } = filterPriorityChoices(token);
  expect(choices.map(({ name }) => name).join(' ')).toBe(names);
  expect(choices[highlighted]?.name).toBe(marked);
});

it.each([
  ['[', ['Today 2026-05-12', 'Tomorrow 2026-05-13', 'Next week 2026-05-19']],
  ['[to', ['Today 2026-05-12', 'Tomorrow 2026-05-13']],
  ['[nextw', ['Next week 2026-05-19']],
  ['[5/3', ['2026-03-05 2026-03-05']],
  ['[31/4', []],
])('offers for %s %j, to start and to be due', (token, days) => {
  const found = suggestDates(token, { now: NOW, dateFormat });
  const ofType = (wanted: string) =>
    found.filter(({ dateType }) => dateType === wanted).map(({ name, date }) => `${name} ${date}`);
  expect(ofType('startDate')).toEqual(days);
  expect(ofType('dueDate')).toEqual(days);
  expect(found.slice(0, days.length).every(({ group }) => group === 'Start date')).toBe(true);
});

it('reads estimates as people type them', () => {
  const typed = ['1h30', '2H5', ' 45m ', '1.5', '1,5h', '2 hrs', '90', '1h 30', 'abc', ''];
  expect(typed.map(parseEstimateText)).toEqual([90, 125, 45, 90, 90, 120, 90, 90, 0, 0]);
  expect(suggestEstimate('~1h30')[0]?.name).toBe('Estimate 1h 30m');
});

it('finds actions by a part of their name, and files only where there can be some', () => {
  expect(filterActions('/', true)).toHaveLength(7);
  expect(filterActions('/file', false)).toEqual([]);
  expect(filterActions('/DESC', false).map(({ id }) => id)).toEqual(['description']);
});

it.each([
  [
    'Fix login !! [tom ~1h30 @maria #urgent',
    'Fix login @maria #urgent',
    'medium',
    '2026-05-13',
    90,
  ],
  ['Pay  ! !!!! [to [5 ~abc !o [31/4', 'Pay ! !!!! [to [5 ~abc !o [31/4', '', '', 0],
  ['Pay !high !none', 'Pay', '', '', 0],
  ['! [5/3 [nextweek ~2h ~1,5', '!', '', '2026-05-19', 90],
  ['constructor me@home', 'constructor me@home', '', '', 0],
])('reads the line "%s"', (line, content, priority, dueDate, estimatedTime) => {
  const read = readSubtaskLine(line, { dateFormat, now: NOW });
  expect(read).toMatchObject({ content, priority, dueDate, estimatedTime });
});

it('notes whom and what a line names', () => {
  const { peopleWords, tagWords } = readSubtaskLine('@ann, @bob # #a-b #urgent me@home @');
  expect([peopleWords, tagWords]).toEqual([['@bob'], ['#urgent']]);
});

it('takes only sure words of a line for dates', () => {
  const words = ['[tom', '[Next', '[5/3', '[to', '[5', '[mor', '[', 'tom', '[tom)'];
  expect(words.filter(isDateToken)).toEqual(['[tom', '[Next', '[5/3']);
});

it.each([
  ['@annlee', ['Ann Lee', 'Ann Leeds'], 'Ann Lee'],
  ['@ann', ['Ann Lee', 'Bob Ann'], 'Ann Lee'],
  ['@ann', ['Ann Lee', 'Anne'], null],
  ['@ann', ['Ann', 'Anne'], 'Ann'],
  ['@annlee', ['Ann Lee', 'ann lee'], null],
  ['@jose', ['José Ruiz', 'Ann'], 'José Ruiz'],
  ['@andre', ['André', 'Andrea'], 'André'],
  ['@thúy', ['Thùy', 'Thúy'], 'Thúy'],
  ['@', ['Ann'], null],
])('matches %s in %j', (token, names, match) => {
  expect(findUniqueMatch(token, names, (name) => name)).toBe(match);
});

it.each([
  ['Call @bob now', 'Call now'],
  ['Call  @bob  now', 'Call now'],
  ['@bob call', 'call'],
  ['Call @bob', 'Call'],
  ['Call @bob and ', 'Call and '],
  ['Call @bobby @bob', 'Call @bobby'],
  ['@bob', ''],
  ['Call Ann', 'Call Ann'],
])('takes a word out of "%s"', (text, rest) => {
  expect(removeWord(text, '@bob')).toBe(rest);
});
