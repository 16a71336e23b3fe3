import { DEFAULT_REMINDER_SETTINGS } from '@common/timers/working-hours';
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { createReminderScheduler } from './reminder-scheduler';

const MINUTE = 60_000;
const at = (text: string): number => new Date(text).getTime();

beforeEach(() => vi.useFakeTimers());
afterEach(() => vi.useRealTimers());

/** A person at their computer from a time on, who hears of reminders. */
function person(now: string, more: Partial<Parameters<typeof createReminderScheduler>[0]> = {}) {
  vi.setSystemTime(at(now));
  const heard: string[] = [];
  const hear = (what: string) => () => {
    heard.push(`${what} ${new Date().toTimeString().slice(0, 5)}`);
  };
  const state = { isRunning: false, isTracked: false, firedDay: null as string | null };
  const settings = {
    startEnabled: true,
    schedule: { ...DEFAULT_REMINDER_SETTINGS, nothingTrackedEnabled: true, intervalMinutes: 45 },
  };
  const create = () =>
    createReminderScheduler({
      getSettings: () => settings,
      hasActiveTimer: () => state.isRunning,
      onStartReminder: hear('start'),
      onNothingTracked: hear('nothing'),
      isTrackedToday: async () => state.isTracked,
      loadFiredDateKey: () => state.firedDay,
      saveFiredDateKey: (day) => void (state.firedDay = day),
      ...more,
    });
  const scheduler = create();
  scheduler.rearm();
  const pass = (minutes: number) => vi.advanceTimersByTimeAsync(minutes * MINUTE);
  return { heard, state, settings, scheduler, create, pass };
}

it('reminds through a day without a timer, and is silent outside it', async () => {
  const { heard, pass } = person('2026-03-05T08:00');
  await pass(3 * 60);
  expect(heard).toEqual(['start 09:45', 'nothing 10:00', 'start 10:30']);
  await pass(13 * 60);
  expect(heard.at(-1)).toBe('start 17:15');
});

it('is silent while a timer runs, and counts from its stop', async () => {
  const { heard, pass, state, scheduler } = person('2026-03-05T09:00');
  state.isRunning = true;
  scheduler.noteTimerStateChanged(true);
  await pass(50);
  state.isRunning = false;
  scheduler.noteTimerStateChanged(false);
  await pass(44);
  expect(heard).toEqual([]);
  await pass(1);
  expect(heard).toEqual(['start 10:35']);
});

it('tells once a day that nothing is tracked, also after a reload', async () => {
  const { heard, pass, settings, create, scheduler } = person('2026-03-05T09:59');
  settings.startEnabled = false;
  await pass(2);
  scheduler.dispose();
  create().rearm();
  await pass(23 * 60);
  expect(heard).toEqual(['nothing 10:00']);
  await pass(60);
  expect(heard).toEqual(['nothing 10:00', 'nothing 10:00']);
});

it.each([
  ['time was logged', async () => true],
  ['the service can’t say', () => Promise.reject(new Error('offline'))],
])('doesn’t say that nothing is tracked when %s', async (_what, isTrackedToday) => {
  const { heard, pass, state } = person('2026-03-05T09:30', { isTrackedToday });
  await pass(40);
  expect([heard, state.firedDay]).toEqual([[], '2026-03-05']);
});

it('says nothing about a timer that starts while the service is asked', async () => {
  let answer = (_isTracked: boolean): void => {};
  const isTrackedToday = () => new Promise<boolean>((resolve) => (answer = resolve));
  const { heard, pass, state, scheduler } = person('2026-03-05T09:30', { isTrackedToday });
  await pass(30);
  state.isRunning = true;
  scheduler.noteTimerStateChanged(true);
  answer(false);
  await pass(60);
  expect(heard).toEqual([]);
});

it('keeps its time when the clock is set back, and skips what sleep made late', async () => {
  const { heard, pass, scheduler } = person('2026-03-05T12:00');
  vi.setSystemTime(at('2026-03-05T11:00'));
  scheduler.rearm();
  await pass(45);
  expect(heard).toEqual(['start 11:45']);
  vi.setSystemTime(at('2026-03-05T20:00'));
  scheduler.rearm();
  expect(scheduler.armedFor()).toEqual({ at: at('2026-03-06T09:45'), kind: 'start' });
});

it('takes the working hours along into another time zone', () => {
  vi.stubEnv('TZ', 'Europe/Berlin');
  const { scheduler } = person('2026-03-05T12:00');
  vi.stubEnv('TZ', 'America/New_York');
  scheduler.rearm();
  expect(scheduler.armedFor()).toEqual({ at: at('2026-03-05T09:45'), kind: 'start' });
  vi.unstubAllEnvs();
});
