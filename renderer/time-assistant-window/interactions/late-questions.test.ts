import { useAccountStore } from '@shared/accounts/account-store';
import { createTestBridge } from '@shared/testing/bridge';
import { accountRecord } from '@shared/testing/records';
import { flushPromises } from '@vue/test-utils';
import { createPinia, setActivePinia } from 'pinia';
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { effectScope } from 'vue';
import type { CalendarEntry, CalendarLogResult } from '../calendar/records';
import { useCalendarEventEdits } from '../store/useCalendarEventEdits';
import { useEntryLogging } from './useEntryLogging';
import type { TimeBlocks } from './useTimeBlocks';

const logCalendarEntry = vi.hoisted(() => vi.fn<() => Promise<CalendarLogResult>>());
vi.mock('../calendar/useCalendarLogging', () => ({
  useCalendarLogging: () => ({ loggingIds: new Set(), logCalendarEntry }),
}));

const rawEvent = { projectId: 7, project: { id: 7, name: 'Website' } };
const meeting = (id: string): CalendarEntry =>
  ({
    ...{ id, title: id, calendarId: 4, rawEvent, timelog: null },
    ...{ startTime: 3_600_000, endTime: 7_200_000, duration: 3_600_000 },
  }) as CalendarEntry;
const ASK: CalendarLogResult = { logged: false, openDialog: true };

beforeEach(() => {
  createTestBridge({ getCalendarEventStates: async () => [] });
  setActivePinia(createPinia());
  useAccountStore().setCurrentAccount(accountRecord('a'), true);
});
afterEach(() => document.body.replaceChildren());

/** As the dialogs of the page draw it. */
function openLayer(): () => void {
  const layer = document.body.appendChild(document.createElement('div'));
  layer.className = 'modal-overlay';
  return () => layer.remove();
}

/** `asked` gets the titles of what the log dialog was opened for. */
async function openLogging() {
  const asked: string[] = [];
  const entries = ['Stand-up', 'Review'].map(meeting);
  const busy = new Set<string>();
  const timeBlocks = { busyIds: busy } as unknown as TimeBlocks;
  const logging = effectScope(true).run(() => {
    const edits = useCalendarEventEdits();
    const inputs = { entries: () => entries, edits, timeBlocks, ruleGuessFor: () => null };
    return {
      edits,
      ...useEntryLogging({
        ...inputs,
        openLogDialog({ title }) {
          asked.push(title);
          openLayer();
        },
        onLogged: vi.fn(),
        onUncertain: vi.fn(),
      }),
    };
  });
  if (!logging) throw new Error('No scope');
  await flushPromises();
  return { asked, ...logging };
}

it('asks about one meeting after the other, once nothing else is open', async () => {
  const { asked, logEntry } = await openLogging();
  logCalendarEntry.mockResolvedValue(ASK);
  const close = openLayer();
  void logEntry('Stand-up');
  void logEntry('Review');
  await flushPromises();
  expect(asked).toEqual([]);
  close();
  await vi.waitFor(() => expect(asked).toEqual(['Stand-up']));
  await flushPromises();
  expect(asked).toEqual(['Stand-up']);
  document.body.replaceChildren();
  await vi.waitFor(() => expect(asked).toEqual(['Stand-up', 'Review']));
});

it.each([
  ['the account has changed', () => useAccountStore().setCurrentAccount(accountRecord('b'), true)],
  [
    'it was logged',
    ({ edits }: Awaited<ReturnType<typeof openLogging>>) =>
      edits.markCalendarEventLogged('Stand-up', { timeLogId: 5 }),
  ],
])('asks about a meeting no more when %s', async (_case, happen) => {
  const logging = await openLogging();
  logCalendarEntry.mockResolvedValue(ASK);
  const close = openLayer();
  const done = logging.logEntry('Stand-up');
  await flushPromises();
  happen(logging);
  close();
  await done;
  expect(logging.asked).toEqual([]);
});
