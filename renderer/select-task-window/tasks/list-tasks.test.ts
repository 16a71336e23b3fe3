import { expect, it } from 'vitest';
import { EMPTY_FILTER } from '../search/search-filter';
import { listTasks, OWN_ORDER } from './list-tasks';
import { normalizeTaskRow } from './task-row';

const today = new Date(2026, 2, 30, 23, 30);
const tasks = [
  { content: 'Fix the Login', order: 3, 'due-date': '20260331', 'estimated-minutes': 90 },
  { content: 'design login page', order: 1, 'due-date': '20260201' },
  { content: 'Order chairs', order: 2, 'estimated-minutes': 90 },
  { content: 'Zebra', 'due-date': '20260402', 'estimated-minutes': 5 },
].map((task, id) => normalizeTaskRow({ id, ...task }));

it.each([
  ['in their own order, which has no other direction', { isDescending: true }, '3120'],
  ['by typed letters', { text: 'LOG' }, '10'],
  ['with all keywords', { keywords: ['login', 'page'] }, '1'],
  ['with any keyword when none has all', { keywords: ['chairs', 'page'] }, '12'],
  ['with keywords that have other marks', { keywords: ['lógin'] }, '10'],
  ['due by tomorrow, in another month', { dueWithinDays: 1 }, '10'],
  [
    'by estimate, equal ones as they were',
    { column: 'estimated-time', isDescending: true },
    '0231',
  ],
  ['by due date, those without one first', { column: 'due-date' }, '2103'],
  ['by name', { column: 'content', isDescending: true }, '3201'],
] as const)('lists tasks %s', (_how, criteria, expected) => {
  const {
    text = '',
    column = 'order',
    isDescending = false,
    ...filter
  } = {
    ...OWN_ORDER,
    ...criteria,
  } as { text?: string } & typeof OWN_ORDER;
  const sorting = { column, isDescending };
  const found = listTasks(tasks, { text, filter: { ...EMPTY_FILTER, ...filter }, sorting }, today);
  expect(found.map(({ id }) => id).join('')).toBe(expected);
});
