import type { SuggestedLog } from '@common/time-assistant/records/suggestions';
import { getLocalDayBounds } from '@common/time/local-day';
import { expect, it, vi } from 'vitest';
import { mergeIncluded, timelogsOn, withTimelogUpdate, type DayTimelogItem } from './day-timelogs';
import type { Timelog } from './records';
import { createRefreshController } from './refresh-controller';
import { findTimelogLinks, withTimelogValues } from './timelog-links';

const DAY = '2027-01-05';
const { dayStartTs } = getLocalDayBounds(DAY);
const MINUTE = 60_000;
const at = (minutes: number) => new Date(dayStartTs + minutes * MINUTE).toISOString();

it('reads the logs of a day by their start, with their projects', () => {
  const items: DayTimelogItem[] = [
    { id: 1, minutes: 30, timeLogged: at(600), projectId: 7, taskId: 8, tags: [{ id: 9 }] },
    { id: 2, minutes: '15', timeLogged: at(540), project: { id: 6, name: 'Old' } },
    // Midnight where the account is at home, which can be another day here.
    { id: 3, minutes: 5, timeLogged: at(-120), date: DAY, hasStartTime: false, isBillable: true },
    { id: 4, minutes: 5, timeLogged: at(-60) },
    { id: 5, minutes: 5, timeLogged: at(60), deleted: true },
  ];
  const included = {
    projects: { 7: { id: 7, name: 'Website', status: 'active', company: { id: 3 } } },
    companies: { 3: { id: 3, name: 'Acme' } },
    tasks: { 8: { id: 8, content: 'Plan' } },
    tags: { 9: { id: 9, name: 'Design' } },
  };
  expect(timelogsOn(DAY, items, included)).toMatchObject([
    { id: 3, startTime: dayStartTs, isBillable: true, project: null, task: null },
    { id: 2, minutes: 15, duration: 15 * MINUTE, project: { id: 6, name: 'Old' } },
    {
      id: 1,
      endTime: dayStartTs + 630 * MINUTE,
      isInvoiced: false,
      project: { id: 7, name: 'Website', company: { name: 'Acme' } },
      task: { id: 8, name: 'Plan' },
      tags: [{ id: 9, name: 'Design' }],
    },
  ]);
});

it('joins what several pages bring along', () => {
  const merged = mergeIncluded(
    { tasks: { 1: { name: 'old' }, 2: { name: 'two' } } },
    { tasks: { 1: { name: 'new' } }, tags: { 3: { name: 'tag' } } },
  );
  expect(merged).toEqual({
    tasks: { 1: { name: 'new' }, 2: { name: 'two' } },
    tags: { 3: { name: 'tag' } },
  });
});

it.each([
  ['moved', { start: dayStartTs + 600 * MINUTE }, ['2 at 300 for 30', '1 at 600 for 60']],
  ['made longer', { minutes: 90 }, ['1 at 240 for 90', '2 at 300 for 30']],
  ['put on the next day', { start: dayStartTs + 1500 * MINUTE }, ['2 at 300 for 30']],
  ['deleted', null, ['2 at 300 for 30']],
])('shows a log that was %s', (_name, changes, expected) => {
  const items = [
    { id: 1, minutes: 60, timeLogged: at(240) },
    { id: 2, minutes: 30, timeLogged: at(300) },
  ];
  const update = changes ? { id: '1', changes } : { id: '1', deleted: true as const };
  const shown = withTimelogUpdate(DAY, timelogsOn(DAY, items, {}), update);
  const texts = shown.map(({ id, startTime, endTime, minutes }) => {
    expect(endTime - startTime).toBe(minutes * MINUTE);
    return `${id} at ${(startTime - dayStartTs) / MINUTE} for ${minutes}`;
  });
  expect(texts).toEqual(expected);
});

const suggestionAt = (id: string, minutes: number, changes: Partial<SuggestedLog> = {}) =>
  ({
    id,
    status: 'accepted',
    projectId: '7',
    timeLogId: null,
    startTime: dayStartTs + minutes * MINUTE,
    duration: 60 * MINUTE,
    ...changes,
  }) as SuggestedLog;

const timelogAt = (id: number, ms: number, changes: Partial<Timelog> = {}) =>
  ({
    id,
    startTime: dayStartTs + ms,
    duration: 60 * MINUTE,
    project: { id: 7, name: 'Website' },
    ...changes,
  }) as Timelog;

it('finds the logs that were made elsewhere for open suggestions, each once', () => {
  const links = findTimelogLinks(
    [
      suggestionAt('first', 0),
      suggestionAt('second', 2),
      suggestionAt('hidden', 100, { status: 'discarded' }),
      suggestionAt('late', 200),
      suggestionAt('logged', 300, { timeLogId: '4' }),
      suggestionAt('edited', 400, { editedDuration: 5 * MINUTE }),
    ],
    [
      timelogAt(1, 5 * MINUTE),
      timelogAt(2, 100 * MINUTE),
      timelogAt(3, 205 * MINUTE + 1),
      timelogAt(4, 300 * MINUTE),
      timelogAt(5, 400 * MINUTE),
    ],
  );
  expect(links.map(({ suggestion, timelog }) => [suggestion.id, timelog.id])).toEqual([
    ['first', 1],
  ]);
});

it('lets logged suggestions say what their time logs say now', () => {
  const project = { id: 6, name: 'App', company: { id: 1, name: 'Acme' } };
  const time = { startTime: dayStartTs, endTime: dayStartTs + 45 * MINUTE, minutes: 45 };
  const timelog = timelogAt(4, 0, {
    ...{ project, task: { id: 8, name: 'Draw' }, isBillable: false },
    ...time,
  });
  const open = suggestionAt('open', 0);
  const logged = suggestionAt('logged', 0, { timeLogId: '4', taskId: 1, billable: true });
  const moved = suggestionAt('moved', 0, { timeLogId: 5, taskId: 1, taskName: 'Plan' });
  const [shownOpen, shown, shownMoved] = withTimelogValues(
    [open, logged, moved],
    [timelog, timelogAt(5, 0, { project })],
  );
  expect(shownOpen).toBe(open);
  expect(shown).toMatchObject({
    projectId: 6,
    projectName: 'App (Acme)',
    taskId: 8,
    taskName: 'Draw',
    billable: false,
    duration: 60 * MINUTE,
    timelog: time,
  });
  expect(shownMoved).toMatchObject({ projectId: 6, taskId: null, taskName: null });
});

it('refreshes a page that is shown again when something is owed or old', () => {
  let now = 0;
  let isHidden = false;
  let isStale = false;
  const refresh = vi.fn();
  const controller = createRefreshController({
    refresh,
    isHidden: () => isHidden,
    isStale: () => isStale,
    now: () => now,
  });
  expect(controller.onShown()).toBe(true);
  now = 30_000;
  expect(controller.onShown()).toBe(false);
  isHidden = true;
  expect([controller.onPollTick(), controller.onShown()]).toEqual([false, false]);
  isHidden = false;
  expect([controller.onShown(), controller.isDirty()]).toEqual([true, false]);
  isStale = true;
  expect(controller.onShown()).toBe(true);
  isStale = false;
  now = 89_999;
  expect(controller.onShown()).toBe(false);
  now = 90_000;
  expect(controller.onShown()).toBe(true);
  expect(refresh).toHaveBeenCalledTimes(4);
});
