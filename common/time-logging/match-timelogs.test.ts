import { describe, expect, it } from 'vitest';
import { describeExistingTimelog } from './describe-existing-timelog';
import { readExistingTimelogs, timelogsQuery } from './existing-timelogs';
import { findBestTimelogMatch } from './match-timelogs';
import type { ExistingTimelog } from './records';

const DAY = '2025-03-05';
const at = (time: string) => new Date(`${DAY}T${time}:00`).getTime();

function existing(startTime: string | null, minutes: number, fields = {}): ExistingTimelog {
  const startMs = startTime === null ? null : at(startTime);
  const ids = { id: 1, userId: '12', taskId: '70', projectId: '7' };
  return { ...ids, date: DAY, startMs, minutes, description: '', ...fields };
}

describe('a new log repeats one', () => {
  const matchOf = (startTime: string, minutes: number, ...timelogs: ExistingTimelog[]) =>
    findBestTimelogMatch({ taskId: 70, date: DAY, startTime, minutes }, timelogs, 12);

  it.each([
    ['09:20', 60, existing('09:00', 60), 'overlap'],
    ['9:45', 30, existing('09:00', 60), 'overlap'],
    ['09:46', 30, existing('09:00', 60), undefined],
    ['14:00', 60, existing('09:00', 60), undefined],
    ['', 55, existing('09:00', 60), 'duration'],
    ['25:00', 55, existing('09:00', 60), 'duration'],
    ['09:00', 30, existing(null, 36), undefined],
    ['09:00', 120, existing(null, 108), 'duration'],
    ['09:00', 60, existing('09:00', 60, { userId: '13' }), undefined],
    ['09:00', 60, existing('09:00', 60, { userId: null }), 'overlap'],
    ['09:00', 60, existing('09:00', 60, { taskId: null }), undefined],
    ['09:00', 60, existing('09:00', 60, { date: '2025-03-06' }), undefined],
    ['09:00', 0, existing(null, 1), undefined],
  ])('from %s for %i minutes', (startTime, minutes, timelog, matchedBy) => {
    expect(matchOf(startTime, minutes, timelog)?.matchedBy).toBe(matchedBy);
  });

  it('and of several the one that overlaps most, else the first', () => {
    const timelogs = [
      existing(null, 60, { id: 2 }),
      existing('09:10', 60, { id: 3 }),
      existing('09:00', 60, { id: 4 }),
      existing('09:00', 60, { id: 5 }),
    ];
    expect(matchOf('09:00', 60, ...timelogs)?.id).toBe(4);
  });
});

it('reads the logs that count', () => {
  const timelogs = [
    { id: 1, minutes: 90, timeLogged: new Date(at('23:30')).toISOString(), user: { id: 12 } },
    { id: 2, minutes: 45, hasStartTime: false, date: `${DAY}T00:00:00Z`, taskId: 70, projectId: 7 },
    { id: 3, minutes: 0, date: DAY },
    { id: 4, minutes: 45, date: DAY, deleted: true },
    { id: 5, minutes: 45, date: DAY, deletedAt: 'x' },
    { id: 6, minutes: 45, timeLogged: 'soon' },
    { id: 7, minutes: 45 },
    null,
  ];
  expect(readExistingTimelogs({ timelogs })).toEqual([
    existing('23:30', 90, { taskId: null, projectId: null }),
    existing(null, 45, { id: 2, userId: null }),
  ]);
  expect(() => readExistingTimelogs({})).toThrow('Unexpected timelog response');
});

it('asks for the days from the first to the last and those beside them', () => {
  expect(timelogsQuery(['2025-03-05', '2025-03-03'], 12, 250)).toMatchObject({
    startDate: new Date(2025, 2, 2).toISOString(),
    endDate: new Date(2025, 2, 6, 23, 59, 59).toISOString(),
  });
});

it.each([
  [
    existing('09:00', 90, { description: ' Design\n review ' }),
    '09:00–10:30 (1h 30m), "Design review"',
  ],
  [existing(null, 45), 'No start time (45m), no description'],
  [existing(null, 45, { description: 'x'.repeat(80) }), `No start time (45m), "${'x'.repeat(80)}"`],
  [
    existing(null, 45, { description: 'x'.repeat(81) }),
    `No start time (45m), "${'x'.repeat(79)}…"`,
  ],
])('describes a log in one line', (timelog, line) => {
  expect(describeExistingTimelog(timelog)).toBe(line);
});
