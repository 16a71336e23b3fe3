import { tsToLocalDateStr } from '@common/time/local-day';
import type { IpcContext } from '@main/shell/contexts';
import { beforeEach, describe, expect, it, vi } from 'vitest';
import { register } from './time-assistant';

const main = vi.hoisted(() => ({
  handlers: new Map<string, (event: unknown, ...args: unknown[]) => unknown>(),
}));
vi.mock('@main/shared/registration', () => ({
  handle: (channel: string, handler: () => unknown) => main.handlers.set(channel, handler),
  listen: () => undefined,
}));

const ask = async (channel: string, ...args: unknown[]): Promise<unknown> =>
  main.handlers.get(`time-assistant-${channel}`)?.({}, ...args);

const today = tsToLocalDateStr(Date.now());
const steps: string[] = [];
const note =
  <Result>(step: string, result?: Result) =>
  (): Result | undefined => {
    steps.push(step);
    return result;
  };

const status = { isRunning: true, isPaused: false, currentApp: 'Code' };
const timeAssistantService = {
  getStatus: () => status,
  pause: vi.fn(),
  excludedApps: new Set<string>(),
  discardBufferedEvents: note('drop what is buffered'),
  flushEvents: () => Promise.resolve(note('write what is buffered')()),
  restartAfterDayDeleted: note('record anew'),
};
const settings = { timeAssistantEnabled: true };
const running = {
  capabilities: { timeAssistant: true },
  dataManager: {
    loadSettings: () => Promise.resolve(settings),
    deleteTimeAssistantDay: () => Promise.resolve(note('delete')()),
    clearAllTimeAssistantData: () => Promise.resolve(note('delete everything', 3)()),
  },
  logger: { log: vi.fn() },
  tabWindowManager: { isValid: () => true, sendToTimeAssistantTabs: note('tell the pages') },
  timeAssistantService,
  timeTrackingPipeline: {
    clearCache: note('forget timelines'),
    getDayTimeline: () => Promise.resolve({ sessions: [] }),
  },
};

/** What these handlers use of the context. */
const start = (context: object): void => register(context as unknown as IpcContext);

beforeEach(() => {
  steps.length = 0;
  settings.timeAssistantEnabled = true;
  timeAssistantService.pause.mockClear();
  start(running);
});

it.each([
  { asked: { minutes: 1440 }, until: { minutes: 1440 } },
  { asked: { minutes: 1441 }, until: {} },
  { asked: { minutes: 0 }, until: {} },
  { asked: undefined, until: {} },
])('pauses for at most a day, else until it is resumed: $asked', async ({ asked, until }) => {
  expect(await ask('pause', asked)).toBe(status);
  expect(timeAssistantService.pause).toHaveBeenCalledWith(until);
});

it('writes what was recorded of today before it deletes the day, and nothing of it after', async () => {
  await ask('delete-day', today, 'account-1');
  expect(steps).toEqual([
    'write what is buffered',
    'delete',
    'record anew',
    'forget timelines',
    'tell the pages',
  ]);
  steps.length = 0;
  await ask('delete-day', '2026-01-02', 'account-1');
  expect(steps).toEqual(['delete', 'forget timelines', 'tell the pages']);
});

it('leaves no page with what was deleted', async () => {
  expect(await ask('clear-data')).toBe(3);
  expect(steps).toEqual([
    'drop what is buffered',
    'delete everything',
    'forget timelines',
    'tell the pages',
  ]);
});

describe('activity of a time', () => {
  const noon = new Date(`${today}T12:00`).getTime();

  it.each([
    { name: 'no account', account: '', end: noon + 1, available: false },
    { name: 'a time that ends before it starts', account: 'a', end: noon - 1, available: true },
    { name: 'more than a day', account: 'a', end: noon + 86_400_001, available: true },
  ])('is empty for $name', async ({ account, end, available }) => {
    expect(await ask('get-range-activity', account, noon, end)).toEqual({
      available,
      sessions: [],
    });
  });

  it('is not available while the Time Assistant is off', async () => {
    settings.timeAssistantEnabled = false;
    expect(await ask('get-range-activity', 'a', noon, noon + 1)).toMatchObject({
      available: false,
    });
  });
});

it('answers before the Time Assistant is there', async () => {
  start({ ...running, timeAssistantService: null, timeTrackingPipeline: null });
  expect(await ask('pause')).toEqual({ isRunning: false, isPaused: false, currentApp: null });
  expect(await ask('get-day-timeline', today, 'a')).toMatchObject({ date: today, sessions: [] });
  await expect(ask('merge-work-blocks', ['a', 'b'], today, 'a')).rejects.toThrow(
    'Time tracking pipeline not initialized',
  );
});
