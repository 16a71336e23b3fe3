import type { SuggestedLog } from '@common/time-assistant/records/suggestions';
import { useAlert } from '@shared/page/useAlert';
import { createTestBridge } from '@shared/testing/bridge';
import { createPinia, setActivePinia } from 'pinia';
import { expect, it, vi } from 'vitest';
import { useSentLogs } from '../shared/useSentLogs';
import { useTimeAssistantStore } from '../store/time-assistant-store';
import type { SuggestionList } from '../timeline/useSuggestionList';
import { useSuggestionActions } from './useSuggestionActions';

it('leaves a merged suggestion whole while its time is being logged', async () => {
  createTestBridge({ getKeptDraft: async () => null });
  setActivePinia(createPinia());
  const unmerge = vi.spyOn(useTimeAssistantStore(), 'unmergeSuggestion').mockResolvedValue(null);
  const span = { startTime: 100, endTime: 200 };
  const log = { id: 'merged', ...span } as SuggestedLog;
  const list = { items: { value: [{ type: 'log', log }] } } as unknown as SuggestionList;
  const actions = useSuggestionActions({ list } as Parameters<typeof useSuggestionActions>[0]);

  let answer = (_logged: { timeLogId: number }): void => {};
  const post = vi.fn(() => new Promise<{ timeLogId: number }>((resolve) => (answer = resolve)));
  const day = { date: '2027-01-05', accountUuid: null };
  const payload = { minutes: 60, date: day.date, startTime: '09:00', projectId: 7 };
  const logged = useSentLogs().track({ day, itemId: log.id, span, payload }, post);
  await vi.waitFor(() => expect(post).toHaveBeenCalled());

  const { alertState, handleConfirm } = useAlert();
  void actions.unmerge(log);
  await vi.waitFor(() => expect(alertState.message).toContain('being logged'));
  handleConfirm();
  expect(unmerge).not.toHaveBeenCalled();

  answer({ timeLogId: 5 });
  await logged;
  await actions.unmerge(log);
  expect(unmerge).toHaveBeenCalled();
});
