import { useToasts } from '@shared/kit/dialogs/useToasts';
import { createTestBridge } from '@shared/testing/bridge';
import { createPinia, setActivePinia } from 'pinia';
import { expect, it, vi } from 'vitest';
import { effectScope, ref } from 'vue';
import { useSentLogs } from '../../shared/useSentLogs';
import { useDialogEdit } from './useDialogEdit';

function open(options: Parameters<typeof useDialogEdit>[0]): ReturnType<typeof useDialogEdit> {
  const edit = effectScope(true).run(() => useDialogEdit(options));
  if (!edit) throw new Error('No scope');
  return edit;
}

it.each<[string, answer: () => Promise<{ timeLogId: number }>, edits: number, says: string]>([
  ['is being logged', async () => ({ timeLogId: 5 }), 1, ''],
  ['may be logged', () => Promise.reject(new Error('No answer')), 0, 'may have been saved'],
])('leaves time alone while it %s', async (_case, answer, edits, says) => {
  createTestBridge({ getKeptDraft: async () => null });
  setActivePinia(createPinia());
  const answers: ((answer: Promise<{ timeLogId: number }>) => void)[] = [];
  const post = () => new Promise<{ timeLogId: number }>((resolve) => answers.push(resolve));
  const payload = { minutes: 60, date: '2027-01-05', startTime: '09:00', projectId: 7 };
  const log = {
    day: { date: '2027-01-05', accountUuid: null },
    itemId: 's1',
    span: { startTime: 100, endTime: 200 },
    payload,
  };
  const logged = useSentLogs().track(log, post);
  await vi.waitFor(() => expect(answers).toHaveLength(1));

  const span = { startTime: 150, endTime: 300 };
  const failure = { text: 'No', log: 'No' };
  const { run, error } = open({ isOpen: () => true, span: () => span, failure });
  const split = vi.fn(async () => {});
  await run(split);
  expect([split.mock.calls.length, error.value]).toEqual([0, expect.stringContaining('logged')]);

  answers[0]?.(answer());
  await logged.catch(() => {});
  await run(split);
  expect([split.mock.calls.length, error.value]).toEqual([edits, expect.stringContaining(says)]);
});

it('tells of a failure beside the day once the dialog is closed', async () => {
  vi.spyOn(console, 'error').mockImplementation(() => {});
  createTestBridge({ getKeptDraft: async () => null });
  setActivePinia(createPinia());
  const isOpen = ref(true);
  const failure = { text: 'Not merged', log: 'No' };
  const { run, error } = open({ isOpen: () => isOpen.value, span: () => null, failure });
  await run(async () => {
    isOpen.value = false;
    throw new Error('Too late');
  });
  expect([error.value, useToasts().toasts.value[0]?.message]).toEqual(['', 'Not merged']);
});
