import { afterEach, expect, it, vi } from 'vitest';
import { summarizeBreakdown, type SummaryIncluded, type SummaryTimelog } from './breakdown';

afterEach(() => void vi.unstubAllEnvs());

/** A Wednesday; its week runs from Monday, 21 to Sunday, 27 December. */
const NOW = new Date(2026, 11, 23, 15);
const at = (day: number, hour = 9): string => new Date(2026, 11, day, hour).toISOString();

const summarize = (timelogs: SummaryTimelog[], included: SummaryIncluded = {}) =>
  summarizeBreakdown(timelogs, included, NOW);

it('counts each time log in its day and, when it is today, twice', () => {
  const { today, week, days } = summarize([
    { timeLogged: at(21, 0), minutes: 30 },
    { timeLogged: at(23, 0), minutes: '15', isBillable: true },
    { date: at(27, 23), minutes: 20, isBillable: false },
    { timeLogged: at(28, 0), minutes: 1000 },
    { timeLogged: at(20, 23), minutes: 1000 },
    { timeLogged: 'some day', minutes: 1000 },
    { timeLogged: at(23), minutes: 'many' },
  ]);
  expect(days.map(({ label, minutes }) => `${label} ${minutes}`)).toEqual([
    'Mon 30',
    'Tue 0',
    'Wed 15',
    'Thu 0',
    'Fri 0',
    'Sat 0',
    'Sun 20',
  ]);
  expect(days.map(({ isToday, isFuture }) => (isToday ? 'today' : isFuture))).toEqual([
    false,
    false,
    'today',
    true,
    true,
    true,
    true,
  ]);
  expect(week).toMatchObject({
    totalMinutes: 65,
    billableMinutes: 15,
    nonBillableMinutes: 20,
    unknownBillingMinutes: 30,
    entryCount: 3,
    billingKnown: true,
  });
  expect(today).toMatchObject({ totalMinutes: 15, entryCount: 1 });
});

it('takes a date without a time for a local day', () => {
  vi.stubEnv('TZ', 'America/New_York');
  const afternoon = new Date(2026, 11, 23, 15);
  const { today } = summarizeBreakdown([{ date: '2026-12-23', minutes: 20 }], {}, afternoon);
  expect(today.totalMinutes).toBe(20);
});

it('names projects and tasks as well as it can, the most time first', () => {
  const timelog = (minutes: number, more: SummaryTimelog) => ({
    timeLogged: at(22),
    minutes,
    ...more,
  });
  const { week } = summarize(
    [
      timelog(10, { projectId: 1, taskId: 5 }),
      timelog(10, { projectId: 2 }),
      timelog(10, { project: { id: '3' }, task: { id: 6, name: 'Own name' } }),
      timelog(5, { project: { id: 3, name: 'Late name' }, taskId: 7 }),
      timelog(40, { projectId: 0, taskId: '0' }),
    ],
    { projects: { 1: { name: 'Zebra' } }, tasks: { 5: { content: 'Stripes' } } },
  );
  const rows = week.projects.map(
    ({ label, named, tasks }) =>
      `${label}${named ? '' : '?'}: ${tasks.map((task) => `${task.label}${task.named ? '' : '?'}`).join(', ')}`,
  );
  expect(rows).toEqual([
    'No project: No task',
    'Late name: Own name, Task 7?',
    'Project 2?: No task',
    'Zebra: Stripes',
  ]);
});
