import { makeDay } from '@dev/profile/activity/made-day';
import type { TimelineGap } from '@common/time-assistant/records/day';
import type { SuggestedLog } from '@common/time-assistant/records/suggestions';
import { expect, it } from 'vitest';
import type { CalendarEntry } from '../calendar/records';
import { at, loggedHour } from '../drag/testing';
import { draftBlock } from '../interactions/draft-block';
import { withGaps } from './gap-rows';
import { countStatuses, gridEntries, readyItems } from './grid-entries';
import type { GridFilter, GridSort } from './records';
import { canMergeRows, canSplitRow } from './selected-blocks';
import { visibleEntries } from './visible-entries';

const DATE = '2027-01-05';
const { suggestedLogs: made, workBlocks } = makeDay(DATE, 'a', { sessions: 40, blocks: 4 });

/** Suggestions of four neighbouring work blocks. */
const logs = (changes: readonly Partial<SuggestedLog>[]): SuggestedLog[] =>
  changes.flatMap((change, index) => {
    const log = made[index];
    const open = { status: 'pending' as const, projectId: null, projectName: null };
    return log ? [{ ...log, ...open, ...change }] : [];
  });

function event(id: string, startTime: number, more: Partial<CalendarEntry> = {}): CalendarEntry {
  const times = { startTs: startTime, endTs: startTime + 1_800_000 };
  const target = { projectId: null, projectName: '', taskId: null, taskName: '' };
  return { ...draftBlock({ ...times, ...target }), isTimeBlock: false, id, title: id, ...more };
}

const day = (more: Partial<Parameters<typeof gridEntries>[0]> = {}) => ({
  suggestedLogs: logs([{}, {}, {}, {}]),
  calendarEvents: [],
  selectedDate: DATE,
  edits: new Map(),
  ...more,
});

it('has a row for each suggestion and for each meeting of the day, with its status', () => {
  const [first] = logs([{}]);
  const entries = gridEntries(
    day({
      suggestedLogs: logs([
        {},
        { projectId: 7 },
        { status: 'logged' },
        { status: 'discarded', timeLogId: 4 },
      ]),
      calendarEvents: [
        event('same', first?.startTime ?? 0),
        event('yesterday', at(-3)),
        event('holiday', at(0), { allDay: true }),
        event('task', at(23)),
      ],
      edits: new Map([['task', { taskId: 3, projectId: null }]]),
    }),
  );
  expect(entries.map(({ type, status }) => `${type} ${status}`)).toEqual([
    'log pending',
    'calendar pending',
    'log accepted',
    'log logged',
    'log discarded',
    'calendar pending',
  ]);
  expect(countStatuses(entries)).toMatchObject({ all: 6, pending: 3, accepted: 1, logged: 1 });
});

it('has what is ready to log, meetings of the days beside it too', () => {
  const ready = readyItems(
    day({
      suggestedLogs: logs([{ projectId: 7 }, { projectId: 7, surfacedOrphan: true }, {}]),
      calendarEvents: [event('tomorrow', at(30)), event('open', at(9))],
      edits: new Map([['tomorrow', { projectId: 7 }]]),
    }),
  );
  expect(ready.map(({ id }) => id)).toEqual([made[0]?.id, 'tomorrow']);
});

it.each<[string, GridFilter, string, GridSort, string[]]>([
  ['by their start', 'all', '  ', 'time', ['a', 'b', 'c', 'meeting']],
  ['that are pending', 'pending', '', 'time', ['a', 'c', 'meeting']],
  ['with both apps', 'all', 'chrome slack', 'time', ['b']],
  ['with a project', 'all', 'WEBSITE', 'time', ['b']],
  ['longest first', 'all', '', 'duration', ['c', 'a', 'b', 'meeting']],
  ['surest first', 'all', '', 'confidence', ['b', 'a', 'c', 'meeting']],
  ['by app', 'all', '', 'app', ['meeting', 'b', 'a', 'c']],
])('lists rows %s', (_case, filter, search, sort, expected) => {
  const apps = (...names: string[]) =>
    names.map((appName) => ({ appName, appId: appName, duration: 1, durationLabel: '' }));
  const common = { duration: 3_600_000, confidence: 'medium' as const, appBreakdown: apps('Word') };
  const entries = gridEntries(
    day({
      suggestedLogs: logs([
        { ...common, id: 'a' },
        {
          ...common,
          ...{ id: 'b', projectId: 7, projectName: 'Website', confidence: 'high' },
          appBreakdown: apps('Chrome', 'Slack'),
        },
        { ...common, id: 'c', editedDuration: 7_200_000 },
      ]),
      calendarEvents: [event('meeting', at(23))],
    }),
  );
  const rows = visibleEntries(entries, { filter, search, sort });
  expect(rows.map(({ id }) => id.replace('cal-', ''))).toEqual(expected);
});

it('shows gaps of three minutes and more between the rows that follow each other', () => {
  const gap = (startTime: number, minutes: number): TimelineGap => {
    const duration = minutes * 60_000;
    return { startTime, endTime: startTime + duration, duration, reason: 'no_data' };
  };
  const entries = gridEntries(
    day({ suggestedLogs: [], calendarEvents: [event('one', at(9)), event('two', at(14))] }),
  );
  const gaps = [
    gap(at(8), 30),
    gap(at(9, 20), 30),
    gap(at(10), 2.9),
    gap(at(11), 3),
    gap(at(12), 60),
    gap(at(15), 60),
  ];
  const timelogs = [loggedHour({ startTime: at(12, 30), endTime: at(13, 30) })];
  const shown = (filter: GridFilter, sort: GridSort) =>
    withGaps(entries, { filter, sort, gaps, timelogs }).flatMap((row) =>
      row.type === 'gap' ? [[row.gap.startTime, row.isLogged]] : [],
    );
  expect(shown('all', 'time')).toEqual([
    [at(11), false],
    [at(12), true],
  ]);
  expect([shown('logged', 'time'), shown('all', 'app')]).toEqual([[], []]);
});

it.each<[string, Partial<SuggestedLog>[], number[], boolean]>([
  ['neighbours, one of them logged', [{}, { status: 'logged' }], [0, 1], true],
  ['two with another between them', [{}, {}, {}], [0, 2], false],
  ['a hidden one', [{}, { status: 'discarded' }], [0, 1], false],
  ['one alone', [{}], [0], false],
])('merges or not: %s', (_case, changes, places, expected) => {
  const entries = gridEntries(day({ suggestedLogs: logs(changes) }));
  const selected = entries.filter((_, place) => places.includes(place));
  expect(canMergeRows(selected, workBlocks)).toBe(expected);
});

it('splits suggestions of two minutes and more', () => {
  const ofSeconds = (seconds: number) => {
    const [entry] = gridEntries(
      day({ suggestedLogs: logs([{ startTime: at(9), endTime: at(9) + seconds * 1000 }]) }),
    );
    return canSplitRow(entry);
  };
  expect([ofSeconds(119), ofSeconds(120)]).toEqual([false, true]);
});
