import type { DayTimeline } from '@common/time-assistant/records/day';
import type { SuggestedLog } from '@common/time-assistant/records/suggestions';
import { addDays } from '@common/time/days';
import { getTodayStr, tsToLocalDateStr } from '@common/time/local-day';
import recordedDay from '@dev/profile/activity/day-timeline.json';
import { useAccountStore } from '@shared/accounts/account-store';
import { createTestBridge } from '@shared/testing/bridge';
import { accountRecord } from '@shared/testing/records';
import { flushPromises } from '@vue/test-utils';
import { createPinia, setActivePinia } from 'pinia';
import { beforeEach, expect, it, vi } from 'vitest';
import { useTimeAssistantStore } from './time-assistant-store';

const dayBefore = (days: number) => tsToLocalDateStr(addDays(new Date(), -days).getTime());
const today = getTodayStr();

function timelineOf(date: string, changes: Partial<DayTimeline> = {}): DayTimeline {
  // The recorded day's own records, whose literal types the JSON file can't tell.
  return { ...(structuredClone(recordedDay) as unknown as DayTimeline), date, ...changes };
}

type Answers = Parameters<typeof createTestBridge>[0];
let accountUuid: string | null;

function open(answers: Answers = {}) {
  const { desktop } = createTestBridge({
    getCurrentAccountUuid: async () => accountUuid,
    getDayTimeline: async (date, account) => timelineOf(date, { accountUuid: account }),
    timeAssistantGetAppInfo: async () => ({}),
    ...answers,
  });
  return { desktop, store: useTimeAssistantStore() };
}

beforeEach(() => {
  accountUuid = 'a';
  setActivePinia(createPinia());
  vi.spyOn(console, 'error').mockImplementation(() => {});
});

it('shows the day that was asked for last, whichever answer comes first', async () => {
  const answers = new Map<string, () => void>();
  const { store } = open({
    getDayTimeline: (date) =>
      new Promise((resolve) => answers.set(date, () => resolve(timelineOf(date)))),
  });
  store.setSelectedDate(dayBefore(1));
  store.setSelectedDate(dayBefore(2));
  await flushPromises();
  answers.get(dayBefore(1))?.();
  await flushPromises();
  expect([store.timeline, store.loading]).toEqual([null, true]);
  answers.get(dayBefore(2))?.();
  await flushPromises();
  expect([store.timeline?.date, store.loading]).toEqual([dayBefore(2), false]);
});

it('keeps a day whose reload fails, but never shows one day or account for another', async () => {
  const load = vi.fn(async (date: string, account: string | null) =>
    timelineOf(date, { accountUuid: account }),
  );
  const { store } = open({ getDayTimeline: load });
  await store.loadTimeline();
  load.mockRejectedValue(new Error('disk'));
  await store.loadTimeline();
  expect(store.timeline?.date).toBe(today);
  expect(store.timelineError).toEqual({ date: today, message: 'disk' });

  accountUuid = 'b';
  await store.loadTimeline();
  expect(store.timeline).toBeNull();

  load.mockResolvedValueOnce(timelineOf(today));
  await store.loadTimeline();
  await store.loadTimeline(dayBefore(1));
  expect(store.timeline).toBeNull();
});

it('stays with the account of its page while the app is on another', async () => {
  const { store } = open();
  useAccountStore().currentAccount = accountRecord('a');
  accountUuid = 'b';
  await store.loadTimeline();
  expect(store.timeline?.accountUuid).toBe('a');
});

it('keeps every record that a reload brings unchanged', async () => {
  let changes: Partial<SuggestedLog> = {};
  const { store } = open({
    getDayTimeline: async (date, account) => {
      const timeline = timelineOf(date, { accountUuid: account });
      Object.assign(timeline.suggestedLogs[1] ?? {}, changes);
      return timeline;
    },
  });
  await store.loadTimeline();
  const { sessions, workBlocks, suggestedLogs } = store;
  changes = { description: 'Changed' };
  await store.loadTimeline();
  expect([store.sessions === sessions, store.workBlocks === workBlocks]).toEqual([true, true]);
  expect(store.suggestedLogs.map((log, i) => log === suggestedLogs[i])).toEqual(
    suggestedLogs.map((_, i) => i !== 1),
  );
  const [session] = sessions;
  expect(store.sessionsOf([session?.id ?? '', 'unknown'])).toEqual([session]);
});

it('edits the day on the screen, or the one that a dialog was opened on, then loads again', async () => {
  const { desktop, store } = open();
  await store.discardSuggestion('s1');
  expect(desktop.discardSuggestion).toHaveBeenLastCalledWith('s1', today, 'a');

  const opened = store.shownDay;
  accountUuid = 'b';
  store.setSelectedDate(dayBefore(1));
  await flushPromises();
  await store.updateSuggestion('s1', { projectId: 7 }, opened);
  expect(desktop.updateSuggestion).toHaveBeenLastCalledWith('s1', today, 'a', { projectId: 7 });
  expect(desktop.getDayTimeline).toHaveBeenLastCalledWith(dayBefore(1), 'b');

  // Until the next day is there, nothing of the last one can be pressed.
  expect(store.suggestedLogs).not.toEqual([]);
  desktop.getDayTimeline.mockReturnValueOnce(new Promise(() => {}));
  store.setSelectedDate(today);
  expect([store.suggestedLogs, store.shownDay]).toEqual([[], null]);
});

it('passes a refusal on and leaves the day as it was', async () => {
  const { desktop, store } = open({
    splitWorkBlock: () => Promise.reject(new Error('Work block wb-1 not found')),
  });
  await store.loadTimeline();
  await expect(store.splitWorkBlock('wb-1', 5)).rejects.toThrow('Work block wb-1 not found');
  expect(desktop.getDayTimeline).toHaveBeenCalledOnce();
  expect(await store.setSuggestionsHidden([], true)).toEqual([]);
  expect(desktop.setSuggestionsHidden).not.toHaveBeenCalled();
});

it('keeps the days to review up to date with what is done on them', async () => {
  const open_ = { startTime: 0, endTime: 600_000, status: 'pending', timeLogId: null } as const;
  const suggestions = [
    open_,
    open_,
    { ...open_, startTime: 900_000 },
    { ...open_, status: 'discarded' },
    { ...open_, timeLogId: 5 },
  ] as SuggestedLog[];
  const { store } = open({
    getDaysToReview: async () => [{ date: dayBefore(3), count: 1, durationMs: 1 }],
    getDayTimeline: async (date, account) =>
      timelineOf(date, { accountUuid: account, suggestedLogs: suggestions }),
  });
  await store.loadTimeline(dayBefore(2));
  expect(store.daysToReview).toEqual([]);
  await store.loadDaysToReview();
  await store.loadTimeline(today);
  await store.loadTimeline(dayBefore(2));
  expect(store.daysToReview).toEqual([
    { date: dayBefore(2), count: 3, durationMs: 1_200_000 },
    { date: dayBefore(3), count: 1, durationMs: 1 },
  ]);
  suggestions.length = 0;
  await store.loadTimeline(dayBefore(2));
  expect(store.daysToReview).toHaveLength(1);
});

it('lists the days of the account that the page went to while it loaded', async () => {
  const { store } = open({
    getDaysToReview: async (account) => {
      accountUuid = 'b';
      return account === 'b' ? [{ date: dayBefore(1), count: 1, durationMs: 1 }] : [];
    },
  });
  await store.loadDaysToReview();
  expect(store.daysToReview).toHaveLength(1);
});

it('follows the recording', async () => {
  const status = { isRunning: true, isPaused: false, currentApp: null };
  const { store } = open({
    timeAssistantGetStatus: async () => ({ ...status, needsScreenRecordingPermission: true }),
    timeAssistantPause: async () => ({ ...status, isPaused: true, pausedUntil: 5 }),
    timeAssistantResume: async () => status,
  });
  await store.loadStatus();
  await store.pause();
  expect([store.isTracking, store.isPaused, store.pausedUntil]).toEqual([true, true, 5]);
  await store.resume();
  expect([store.isPaused, store.pausedUntil]).toEqual([false, null]);
  store.updateStatus({ ...status, isRunning: false });
  expect([store.isTracking, store.needsScreenRecordingPermission]).toEqual([false, true]);
});
