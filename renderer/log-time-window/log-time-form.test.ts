import { newTimerRecord } from '@shared/timers/timer-record';
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { filledFromTimer, startOf, type LogTimeForm } from './log-time-form';

const NOW = new Date(2025, 2, 12, 0, 20);
const minutesAgo = (minutes: number) => new Date(NOW.getTime() - minutes * 60_000).toISOString();

beforeEach(() => void vi.useFakeTimers({ now: NOW }));
afterEach(() => void vi.useRealTimers());

it.each([
  ['as counted', { minutes: 16 }, 0, [16, '2025-03-12', '12:04 AM']],
  ['rounded up', { minutes: 16 }, 15, [30, '2025-03-12', '12:04 AM']],
  ['in steps that an hour can’t be divided by', { minutes: 10 }, 7, [14, '2025-03-12', '12:10 AM']],
  ['never below one step', { minutes: 0 }, 6, [6, '2025-03-12', '12:20 AM']],
  ['from the evening before', { minutes: 30 }, 0, [30, '2025-03-11', '11:50 PM']],
  ['from its own start', { minutes: 5, began: 60 }, 0, [5, '2025-03-11', '11:20 PM']],
  [
    'from its time, when it started later',
    { minutes: 15, began: 5 },
    0,
    [15, '2025-03-12', '12:05 AM'],
  ],
])('takes a timer %s', (_name, { minutes, began = 0 }: Counted, step, expected) => {
  const timer = newTimerRecord({ time: minutes * 60 }, '1', NOW.getTime());
  timer.startedAt = minutesAgo(began);
  const filled = filledFromTimer(timer, step);
  expect([filled.minutes, filled.date, filled.clockText]).toEqual(expected);
});

interface Counted {
  minutes: number;
  began?: number;
}

it.each<[string, Partial<LogTimeForm>, string, string]>([
  ['a start', { clockText: '01:05 PM' }, '2025-03-12', '13:05'],
  ['an end', { clockText: '01:05 PM', startMode: 'finished' }, '2025-03-12', '12:05'],
  [
    'an end after midnight',
    { clockText: '12:30 AM', startMode: 'finished' },
    '2025-03-11',
    '23:30',
  ],
  ['no time', { clockText: '', date: '2025-03-10' }, '2025-03-10', ''],
  ['neither day nor time', { clockText: '', date: '' }, '2025-03-12', ''],
])('begins the log by %s', (_name, fields, date, startTime) => {
  const form = { date: '2025-03-12', startMode: 'started', minutes: 60, ...fields } as LogTimeForm;
  expect(startOf(form)).toEqual({ date, startTime });
});
