import { expect, it } from 'vitest';
import { ANYONE, type AssigneeRef } from './assignees';
import { personSuggestion, suggestDates, tagSuggestion } from './subtask-suggestions';
import { caretAfterChange, filledValues, replaceToken, valuesOfSuggestion } from './subtask-values';
import { newSubtaskDraft } from './subtasks';
import type { TaskTag } from './tags';

const BOB: AssigneeRef = { type: 'user', id: 7, firstName: 'Bob', lastName: 'Berg' };
const CREW: AssigneeRef = { type: 'team', id: 7, name: 'Crew', teamLogoColor: '#123456' };
const tag = (id: number): TaskTag => ({ id, name: `Tag ${id}`, color: null, projectId: 0 });

it('adds people once, in place of "anyone"', () => {
  const row = newSubtaskDraft('', { assignees: [ANYONE] });
  Object.assign(row, valuesOfSuggestion(row, personSuggestion(BOB)));
  Object.assign(row, valuesOfSuggestion(row, personSuggestion(CREW)));
  Object.assign(row, valuesOfSuggestion(row, personSuggestion({ ...BOB, id: '7' })));
  expect(row.assignees).toEqual([BOB, CREW]);
});

it('adds tags once, up to 20', () => {
  const tags = Array.from({ length: 20 }, (_, index) => tag(index + 1));
  const row = newSubtaskDraft('', { tags });
  expect(valuesOfSuggestion(row, tagSuggestion(tag(21)))).toBeNull();
  expect(valuesOfSuggestion(row, tagSuggestion(tag(3)))).toEqual({ tags });
  row.tags = [];
  expect(valuesOfSuggestion(row, tagSuggestion(tag(21)))).toEqual({ tags: [tag(21)] });
});

it('keeps the dates in order', () => {
  const row = newSubtaskDraft('', { startDate: '2026-05-20' });
  const [due] = suggestDates('[today', { now: new Date(2026, 4, 12), dateTypes: ['dueDate'] });
  const values = due && valuesOfSuggestion(row, due);
  expect(values).toEqual({ startDate: '2026-05-12', dueDate: '2026-05-12' });
});

/** "|" is the caret. */
it.each([
  ['Call @bob| now', '', 'Call |now'],
  ['Call @bob|', '', 'Call |'],
  ['@bob| call', '', '| call'],
  ['Call @bob|', '#', 'Call #|'],
])('puts into "%s" "%s"', (before, replacement, after) => {
  const done = replaceToken(before.replace('|', ''), before.indexOf('|'), 4, replacement);
  expect(`${done.text.slice(0, done.caret)}|${done.text.slice(done.caret)}`).toBe(after);
});

it.each([
  ['Call @bob and |', 'Call and |'],
  ['Call| @bob and', 'Call| and'],
  ['Call @b|ob and', 'Call |and'],
  ['|Call @bob', '|Call'],
])('moves the caret of "%s" along', (before, after) => {
  const plain = (text: string) => text.replace('|', '');
  const caret = caretAfterChange(plain(before), plain(after), before.indexOf('|'));
  expect(caret).toBe(after.indexOf('|'));
});

it('lays a line over a row without emptying what the line doesn’t name', () => {
  const values = filledValues(newSubtaskDraft('', { key: 'a', dueDate: '2026-05-12' }));
  expect(values).toEqual({ content: '', dueDate: '2026-05-12' });
});
