import type { SuggestedLog } from '@common/time-assistant/records/suggestions';
import { ApiError } from '@shared/api/api-error';
import { createTestBridge } from '@shared/testing/bridge';
import { createPinia, setActivePinia } from 'pinia';
import { expect, it } from 'vitest';
import { at } from '../drag/testing';
import type { DayTimelogItem } from '../window/day-timelogs';
import { settleSentLogs, type SentLog } from './sent-log';
import { useSentLogs } from './useSentLogs';

const iso = (time: number): string => new Date(time).toISOString();
const day = { date: '2027-01-05', accountUuid: 'a' };
const span = { startTime: at(9), endTime: at(10) };
const log = {
  day,
  itemId: 'sug',
  isSuggestion: true,
  span,
  payload: { projectId: 3, minutes: 60, date: day.date, startTime: '09:00' },
};
const sent: SentLog = { ...log, minutes: 60, sentAt: at(11) };
const timelog = {
  id: 7,
  projectId: 3,
  minutes: 60,
  timeLogged: iso(at(9)),
  createdAt: iso(at(11)),
};
/** As the service reads the same start where the person is at home. */
const farAway = { ...timelog, timeLogged: iso(at(-2)) };
const suggestion = { id: 'sug', ...span, status: 'pending' } as SuggestedLog;
const marked = { ...suggestion, status: 'logged', timeLogId: 7 } as const;

it.each<
  [string, Partial<SentLog>, entries: DayTimelogItem[], SuggestedLog, minutesLater: number, object]
>([
  ['links what nobody has marked', {}, [timelog], suggestion, 0, { links: 1, settled: 1 }],
  ['knows it by the answer', { timeLogId: 7 }, [timelog], suggestion, 0, { links: 1, settled: 1 }],
  [
    'finds it in what has grown since and got another id',
    {},
    [timelog],
    { ...suggestion, id: 'other', endTime: at(10, 20) },
    0,
    { links: 1, settled: 1 },
  ],
  ['forgets what is marked', { timeLogId: 7 }, [timelog], marked, 0, { links: 0, settled: 1 }],
  [
    'marks no suggestion for a meeting',
    { isSuggestion: false },
    [timelog],
    suggestion,
    0,
    { links: 0, settled: 1 },
  ],
  ['waits for a late service', {}, [], suggestion, 9, { links: 0, settled: 0 }],
  [
    'takes no call within its time for it',
    {},
    [{ ...timelog, timeLogged: iso(at(9, 20)), minutes: 15 }],
    suggestion,
    9,
    { links: 0, settled: 0 },
  ],
  ['gives a log up in the end', {}, [], suggestion, 11, { links: 0, settled: 1 }],
  ['keeps what may be on another day', {}, [farAway], suggestion, 11, { links: 0, settled: 0 }],
  ['but for a day at most', {}, [farAway], suggestion, 25 * 60, { links: 0, settled: 1 }],
  [
    'takes no earlier log for it',
    {},
    [{ ...farAway, createdAt: iso(at(4)) }],
    suggestion,
    11,
    { links: 0, settled: 1 },
  ],
  [
    'knows it by the answer on another day, too',
    { timeLogId: 7 },
    [farAway],
    suggestion,
    0,
    { links: 1, settled: 1 },
  ],
  [
    'leaves other accounts alone',
    { day: { ...day, accountUuid: 'b' } },
    [timelog],
    suggestion,
    99,
    { links: 0, settled: 0 },
  ],
])('%s', (_name, more, entries, one, minutesLater, expected) => {
  const now = at(11, minutesLater);
  const listed = { day, entries, suggestions: [one] };
  const { links, settled } = settleSentLogs([{ ...sent, ...more }], listed, now);
  expect({ links: links.length, settled: settled.length }).toEqual(expected);
  for (const link of links) expect(link.details).toEqual({ ...span, timeLogId: 7 });
});

it.each<
  [string, answer: () => Promise<{ timeLogId: number }>, ofItem: boolean, ofSameTime: boolean]
>([
  ['an answer', async () => ({ timeLogId: 7 }), true, false],
  ['a refusal', async () => Promise.reject(new ApiError('no', { status: 403 })), false, false],
  ['silence', async () => Promise.reject(new ApiError('?', { maybeSaved: true })), true, true],
])('remembers after %s what may be logged', async (_name, answer, ofItem, ofSameTime) => {
  let kept: string | null = null;
  createTestBridge({
    getKeptDraft: async () => kept,
    async keepDraft(_draft, text) {
      kept = text;
      return true;
    },
  });
  setActivePinia(createPinia());
  let onDisk: string | null = null;
  const send = (): ReturnType<typeof answer> => {
    onDisk = kept;
    return answer();
  };
  await useSentLogs()
    .track(log, send)
    .catch(() => {});
  expect(onDisk).toContain('"sug"');
  expect(useSentLogs().earlierLogOf(log) !== null).toBe(ofItem);

  // The next run of the app. A broken log beside it changes nothing.
  kept = kept && JSON.stringify({ format: 1, logs: [null, {}, ...JSON.parse(kept).logs] });
  setActivePinia(createPinia());
  await useSentLogs().wasRead;
  expect(useSentLogs().earlierLogOf({ ...log, itemId: 'other' }) !== null).toBe(ofSameTime);
});
