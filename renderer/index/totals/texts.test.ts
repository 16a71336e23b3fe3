import { buildTotals } from '@common/timers/totals';
import { expect, it } from 'vitest';
import { periodHeading } from './period-heading';
import { targetProgress } from './target-progress';
import { targetText, totalsSentence } from './target-words';
import { unloggedTimerRows } from './unlogged-timers';

const WEDNESDAY = new Date(2026, 11, 23, 15);
const totals = (unavailable: Record<string, object> = {}, unloggedSeconds = 0) =>
  buildTotals({
    todayMinutes: 185,
    weekMinutes: 720,
    unloggedSeconds,
    dailyTargetMinutes: 450,
    workingDays: [1, 2, 3, 4, 5],
    unavailableByDate: Object.fromEntries(
      Object.entries(unavailable).map(([day, off]) => [
        `2026-12-${day}`,
        { minutes: 0, allDay: false, labels: [], ...off },
      ]),
    ),
    now: WEDNESDAY,
  });
const holiday = { allDay: true, labels: ['Public holiday'] };

it.each([
  [
    totals({}, 25 * 60),
    'Logged to Lumivane. Today 3h 5m of 7h 30m; this week 12h of 37h 30m. Timers not yet logged: 25m. Click for the time summary.',
  ],
  [
    totals({ 23: { minutes: 120, labels: ['Sick leave', 'Training'] } }),
    "Logged to Lumivane. Today 3h 5m of 5h 30m; this week 12h of 35h 30m. Today's target is reduced by 2h unavailable (Sick leave, Training). This week's target is reduced by 2h unavailable. Click for the time summary.",
  ],
  [
    totals({ 21: holiday, 22: holiday, 23: holiday, 24: holiday, 25: holiday }),
    "Logged to Lumivane. Today 3h 5m (day off); this week 12h (week off). No target today: Public holiday. This week's target is reduced by 37h 30m unavailable. Click for the time summary.",
  ],
])('says what was logged against what', (given, sentence) => {
  expect(totalsSentence(given)).toBe(sentence);
});

it('calls only a week without any target off', () => {
  expect(targetText(totals({ 23: holiday }), 'week')).toBe('of 30h');
});

it.each([
  ['today', 'en-GB', WEDNESDAY, /^Wednesday,? 23 December$/],
  ['week', 'en-GB', WEDNESDAY, '21 – 27 December'],
  ['week', 'en-US', WEDNESDAY, 'December 21 – 27'],
  ['week', 'en-GB', new Date(2026, 11, 31), '28 December – 3 January'],
] as const)('heads %s in %s', (period, locale, now, heading) => {
  expect(periodHeading(now, period, undefined, locale)).toMatch(heading);
});

it.each([
  [500, 450, { fraction: 1, remainingMinutes: 0, overMinutes: 50, met: true }],
  [90, 450, { fraction: 0.2, remainingMinutes: 360, overMinutes: 0, met: false }],
  [500, 0, { fraction: 0, remainingMinutes: 0, overMinutes: 0, met: false }],
])('measures %i of %i minutes', (logged, target, progress) => {
  expect(targetProgress(logged, target)).toEqual(progress);
});

it('lists timers with a whole minute, the running one first', () => {
  const seconds: Record<string, number> = { short: 59, long: 7200, running: 61, middle: 300 };
  const timers = Object.keys(seconds).map((_id) => ({
    _id,
    name: _id === 'middle' ? '' : _id,
    project: '',
    active: _id === 'running',
  }));
  const rows = unloggedTimerRows(timers, (id) => seconds[id]);
  expect(rows.map(({ label, minutes }) => `${label} ${minutes}`)).toEqual([
    'running 1',
    'long 120',
    'Unnamed timer 5',
  ]);
});
