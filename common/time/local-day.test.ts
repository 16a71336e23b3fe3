import { afterEach, beforeEach, expect, it, vi } from 'vitest';

import { getLocalDayBounds, getMidnightTs, isLocalDay, tsToLocalDateStr } from './local-day';

beforeEach(() => void vi.stubEnv('TZ', 'Europe/Berlin'));
afterEach(() => void vi.unstubAllEnvs());

it.each([
  { day: '2026-03-29', hours: 23 },
  { day: '2026-10-25', hours: 25 },
  { day: '2026-12-31', hours: 24 },
  { day: '2028-02-29', hours: 24 },
])('$day lasts $hours hours, from its first to its last millisecond', ({ day, hours }) => {
  const { dayStartTs, dayEndTs } = getLocalDayBounds(day);
  expect((dayEndTs - dayStartTs) / 3_600_000).toBe(hours);
  expect(getMidnightTs(day)).toBe(dayStartTs);
  expect([dayStartTs, dayEndTs - 1].map(tsToLocalDateStr)).toEqual([day, day]);
  expect([dayStartTs - 1, dayEndTs].map(tsToLocalDateStr)).not.toContain(day);
});

it('knows a day from other texts', () => {
  expect(['2026-01-02', '2026-1-2', 'undated', '2026-01-02\n', 5].filter(isLocalDay)).toEqual([
    '2026-01-02',
  ]);
});
