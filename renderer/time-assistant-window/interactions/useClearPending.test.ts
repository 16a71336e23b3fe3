import type { DayTimeline } from '@common/time-assistant/records/day';
import type { SuggestedLog } from '@common/time-assistant/records/suggestions';
import { getTodayStr } from '@common/time/local-day';
import { useAccountStore } from '@shared/accounts/account-store';
import { useToasts } from '@shared/kit/dialogs/useToasts';
import { createTestBridge } from '@shared/testing/bridge';
import { accountRecord } from '@shared/testing/records';
import { flushPromises } from '@vue/test-utils';
import { createPinia, setActivePinia } from 'pinia';
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { effectScope, type EffectScope } from 'vue';
import type { CalendarEntry } from '../calendar/records';
import { useTimeAssistantStore } from '../store/time-assistant-store';
import { useCalendarEventEdits } from '../store/useCalendarEventEdits';
import { useSuggestionList } from '../timeline/useSuggestionList';
import { useClearPending } from './useClearPending';

const now = new Date().setHours(12, 0, 0, 0);
const meeting = { id: 'e', allDay: false, timelog: null, startTime: now } as CalendarEntry;

let statuses: Record<string, SuggestedLog['status']>;
/** The engine refuses to hide these. */
let stuck: string[];
let scope: EffectScope;

beforeEach(() => {
  vi.spyOn(console, 'error').mockImplementation(() => {});
  statuses = { s1: 'pending', s2: 'pending', s3: 'accepted' };
  stuck = [];
  scope = effectScope(true);
  createTestBridge({
    getCurrentAccountUuid: async () => 'a',
    getDayTimeline: async (date, accountUuid) =>
      ({
        date,
        accountUuid,
        sessions: [],
        workBlocks: [],
        gaps: [],
        appSummary: [],
        suggestedLogs: Object.entries(statuses).map(([id, status]) => ({
          id,
          status,
          startTime: now,
        })),
      }) as unknown as DayTimeline,
    setSuggestionsHidden: async (ids, hidden) => {
      const changed = ids.filter((id) => !stuck.includes(id));
      for (const id of changed) statuses[id] = hidden ? 'discarded' : 'pending';
      return changed;
    },
  });
  setActivePinia(createPinia());
  useAccountStore().setCurrentAccount(accountRecord('a'), true);
});
afterEach(() => {
  scope.stop();
  useToasts().toasts.value = [];
});

async function open() {
  const store = useTimeAssistantStore();
  await store.loadTimeline();
  const clearing = scope.run(() => {
    const edits = useCalendarEventEdits();
    const list = useSuggestionList({
      suggestions: () => store.suggestedLogs,
      calendarEvents: () => [meeting],
      selectedDate: getTodayStr,
      isToday: () => false,
      now: () => now,
      edits,
      guessFor: () => null,
      ruleGuessFor: () => null,
    });
    return useClearPending({ list, edits });
  });
  if (!clearing) throw new Error('No scope');
  await flushPromises();
  return { store, ...clearing };
}

it('hides what is pending, meetings too, and brings it back', async () => {
  const { clear, undo, pendingCount, undoCount } = await open();
  expect(pendingCount.value).toBe(3);
  await clear();
  expect([pendingCount.value, undoCount.value]).toEqual([0, 3]);
  expect(statuses).toEqual({ s1: 'discarded', s2: 'discarded', s3: 'accepted' });
  await undo();
  expect([pendingCount.value, undoCount.value]).toEqual([3, 0]);
});

it('offers no undo on the day that was chosen while it ran', async () => {
  const { store, clear, undoCount } = await open();
  const cleared = clear();
  store.setSelectedDate('2020-01-01');
  await cleared;
  expect([statuses.s1, undoCount.value]).toEqual(['discarded', 0]);
});

it('says what it couldn’t hide, and offers to undo the rest', async () => {
  stuck = ['s2'];
  const { clear, undoCount } = await open();
  await clear();
  expect(undoCount.value).toBe(2);
  expect(useToasts().toasts.value).toMatchObject([
    { message: "Hid 2 of 3 suggestions; the rest couldn't be hidden." },
  ]);
});

it.each([
  ['something new is pending', { s4: 'pending' as const }, false],
  ['another day is chosen', {}, true],
])('no longer offers to undo once %s', async (_, added, leaves) => {
  const { store, clear, undoCount } = await open();
  await clear();
  await store.loadTimeline();
  await flushPromises();
  expect(undoCount.value).toBe(3);
  Object.assign(statuses, added);
  if (leaves) store.setSelectedDate('2020-01-01');
  else await store.loadTimeline();
  await flushPromises();
  expect(undoCount.value).toBe(0);
});
