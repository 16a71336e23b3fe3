import { buildTotals, startOfLocalWeek, summarizeTimelogs } from '@common/timers/totals';
import { summarizeBreakdown, type SummaryTimelog } from '../../renderer/index/totals/breakdown';
import { median, type Figure } from './figures';

const ROUNDS = 50;
const TIMELOGS = 500;

/** A full week of somebody with many small pieces of work. */
function busyWeek(now: number): SummaryTimelog[] {
  const weekStart = startOfLocalWeek(now).getTime();
  return Array.from({ length: TIMELOGS }, (_, index) => ({
    timeLogged: new Date(weekStart + index * 15 * 60_000).toISOString(),
    minutes: 5 + (index % 40),
    isBillable: index % 3 === 0,
    projectId: index % 40,
    taskId: index % 200,
  }));
}

/** What the Timer window does with each answer of the service. */
export default async function measureTimerTotals(): Promise<Figure[]> {
  const now = Date.now();
  const timelogs = busyWeek(now);
  const included = {
    projects: Object.fromEntries(
      Array.from({ length: 40 }, (_, id) => [id, { name: `Project ${id}` }]),
    ),
    tasks: Object.fromEntries(Array.from({ length: 200 }, (_, id) => [id, { name: `Task ${id}` }])),
  };
  const times = Array.from({ length: ROUNDS }, () => {
    const start = performance.now();
    const sums = summarizeTimelogs(timelogs, now);
    summarizeBreakdown(timelogs, included, now);
    buildTotals({ ...sums, dailyTargetMinutes: 450, workingDays: [1, 2, 3, 4, 5], now });
    return performance.now() - start;
  });
  return [
    { name: `sum up ${TIMELOGS} time logs`, value: median(times), unit: 'ms', limit: 5 },
    // Alone it says little on a busy computer, so it has no limit.
    { name: 'the first time', value: times[0] ?? NaN, unit: 'ms' },
  ];
}
