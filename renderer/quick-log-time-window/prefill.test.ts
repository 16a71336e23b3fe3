import { useAccountStore } from '@shared/accounts/account-store';
import { createTestBridge } from '@shared/testing/bridge';
import { accountRecord } from '@shared/testing/records';
import { createPinia, setActivePinia } from 'pinia';
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { reactive } from 'vue';
import { readQuickLogAnswer } from './quick-log-ai';
import { usePrefill } from './usePrefill';

const form = reactive({ minutes: 0, date: '', description: '' });
let hasTask: boolean;
let prefill: ReturnType<typeof usePrefill>;

beforeEach(() => {
  vi.useFakeTimers({ now: new Date(2025, 2, 12, 9) });
  createTestBridge();
  setActivePinia(createPinia());
  useAccountStore().setCurrentAccount(accountRecord('finch'), true);
  Object.assign(form, { minutes: 0, date: '', description: '' });
  hasTask = false;
  prefill = usePrefill(form, () => hasTask);
});
afterEach(() => void vi.useRealTimers());

/** What the site's AI answers to the shown text. */
function answer(fields: object): void {
  const text = prefill.text.value;
  const fill = readQuickLogAnswer(`Here it is: ${JSON.stringify(fields)}`, text);
  if (fill) prefill.applyAIFill(fill);
}

it('fills in what the text says, and nothing over what the person entered', () => {
  prefill.applyPrefill({ text: '  1h 30m design review yesterday ' });
  expect(form).toMatchObject({ minutes: 90, date: '2025-03-11', description: '' });
  expect(prefill.summary.value).toBe('Filled in the duration (1h 30m) and the date (yesterday).');
  prefill.applyPrefill({ text: '   ' });
  expect(prefill.text.value).toBe('1h 30m design review yesterday');
  Object.assign(form, { minutes: 60, date: '' });
  prefill.applyPrefill({ text: '2h on monday' });
  expect(form).toMatchObject({ minutes: 60, date: '2025-03-10' });
  expect(prefill.summary.value).toBe('Filled in the date (on monday).');
});

it('leaves what an earlier text has filled in', () => {
  prefill.applyPrefill({ text: '1h 30m design review' });
  answer({ description: 'Colours' });
  prefill.applyPrefill({ text: '45m phone call yesterday' });
  expect(form).toEqual({ minutes: 90, date: '2025-03-11', description: 'Colours' });
  expect(prefill.summary.value).toBe('Filled in the date (yesterday).');
});

it('lets the AI fill in the rest', () => {
  prefill.applyPrefill({ text: '2h today design review: colours' });
  expect(form.date).toBe('');
  answer({ minutes: 5, date: '2025-03-10', taskQuery: '“design  review”', description: 'Colours' });
  expect(form).toEqual({ minutes: 120, date: '', description: 'Colours' });
  expect(prefill.taskQuery.value).toBe('design review');
  expect(prefill.summary.value).toBe(
    'Filled in the duration (2h) and the date (today). AI filled in the description. Check before logging.',
  );
  const late = readQuickLogAnswer('{"description": "Late"}', 'another text');
  form.description = '';
  if (late) prefill.applyAIFill(late);
  expect(form.description).toBe('');
});

it('says when the AI found nothing more, and offers no task beside a chosen one', () => {
  hasTask = true;
  prefill.applyPrefill({ text: 'wrote the letter 45m' });
  answer({ minutes: 45, date: '2025-03-12', taskQuery: 'letter' });
  expect(form).toEqual({ minutes: 45, date: '', description: '' });
  expect(prefill.taskQuery.value).toBe('');
  expect(prefill.summary.value).toContain('AI found nothing more to fill in.');
});

it.each([
  ['minutes as a number', { minutes: 45 }, { minutes: 45 }],
  ['hours as a text', { minutes: '1.5' }, { minutes: 90 }],
  ['a broken number', { minutes: 1.5 }, null],
  ['more than a day', { minutes: 1441 }, null],
  ['a day ahead', { date: '2025-03-13' }, null],
  ['no such day', { date: '2025-02-30' }, null],
  ['words that nobody wrote', { taskQuery: 'Budget' }, null],
  ['a text without end', { description: 'x'.repeat(301) }, null],
  ['a list', [{ minutes: 45 }], null],
])('reads %s in an answer', (_name, found, expected) => {
  const fill = readQuickLogAnswer(JSON.stringify(found), 'letter to the bank');
  if (expected) expect(fill).toMatchObject(expected);
  else expect(fill).toBeNull();
});
