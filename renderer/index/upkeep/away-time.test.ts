import type { ApiReply } from '@common/requests/records';
import type { LiveTimer, ServiceTimer, TimerRecord } from '@common/timers/records';
import { useAccountStore } from '@shared/accounts/account-store';
import { useSettingsStore } from '@shared/settings/settings-store';
import { createTestBridge } from '@shared/testing/bridge';
import { accountRecord, jsonReply } from '@shared/testing/records';
import { newTimerRecord } from '@shared/timers/timer-record';
import { useTimerStore } from '@shared/timers/timer-store';
import { flushPromises, mount } from '@vue/test-utils';
import { createPinia, setActivePinia } from 'pinia';
import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest';
import type { IdleChoice } from './idle-records';
import { useIdleDetection } from './useIdleDetection';

const START = Date.parse('2027-03-04T10:00:00Z');
const MINUTE = 60_000;

beforeEach(() => {
  vi.useFakeTimers({ now: START });
  vi.spyOn(document, 'hasFocus').mockReturnValue(true);
  vi.spyOn(console, 'error').mockImplementation(() => {});
});
afterEach(() => {
  vi.useRealTimers();
  vi.restoreAllMocks();
});

/** A Timer window with its real store, a person who comes and goes, and the computer's clocks. */
async function openWindow(
  fields: Partial<TimerRecord> = {},
  answer: () => ApiReply = () => jsonReply({ timer: null }),
) {
  setActivePinia(createPinia());
  /** By the clock that nobody can set. */
  let lastInput = performance.now();
  const stored = new Map<string, Partial<TimerRecord>>();
  const save = (timer: Partial<TimerRecord>) => stored.set(timer._id ?? '', timer);
  const first = { ...newTimerRecord({ uuid: 'a', name: 'Plan' }, '1', START), ...fields };
  const second = newTimerRecord({ uuid: 'a', name: 'Other' }, '2', START);
  const bridge = createTestBridge({
    getIdleTime: async () => Math.floor((performance.now() - lastInput) / 1000),
    dbLoadTimers: async ({ uuid } = {}) => (uuid === 'a' ? [first, second] : []),
    dbAddTimer: async (timer) => (save(timer), timer as TimerRecord),
    dbEditTimer: async (timer) => (save(timer), 1),
    apiRequest: async () => answer(),
  });
  const accounts = useAccountStore();
  accounts.accounts = [accountRecord('a'), accountRecord('b')];
  const settings = useSettingsStore();
  settings.pauseOnIdle = true;
  const store = useTimerStore();
  await store.loadTimers('a');

  let idle!: ReturnType<typeof useIdleDetection>;
  mount({ setup: () => void (idle = useIdleDetection()), template: '<i />' });

  const touch = (): void => void (lastInput = performance.now());
  const pass = (minutes: number) => vi.advanceTimersByTimeAsync(minutes * MINUTE);
  const back = async (): Promise<void> => {
    touch();
    await vi.advanceTimersByTimeAsync(5000);
  };
  return {
    ...bridge,
    store,
    settings,
    stored,
    idle,
    pass,
    back,
    timer: (id: string) => store.timers.find(({ _id }) => _id === id) as LiveTimer,
    start: () => (touch(), store.startTimer('1', true)),
    /** The clock goes on while nothing else does. */
    async sleep(minutes: number): Promise<void> {
      const since = Date.now();
      bridge.emit('system-away', { phase: 'start', reason: 'suspend', since });
      vi.setSystemTime(since + minutes * MINUTE);
      touch();
      bridge.emit('system-away', { phase: 'end', reason: 'resume', since });
      await flushPromises();
    },
    async choose(choice: IdleChoice): Promise<string[]> {
      const results = await idle.applyChoices({ '1': choice });
      return results.flatMap((result) => ('message' in result ? [result.message] : []));
    },
  };
}

type TimerWindow = Awaited<ReturnType<typeof openWindow>>;

it('looks for the person as often as the power source allows', async () => {
  const { emit, start, pass, idle } = await openWindow();
  await start();
  emit('power-profile-changed', {
    name: 'battery',
    idleCheckVisible: 20 * MINUTE,
    idleCheckHidden: 20 * MINUTE,
    backgroundThrottling: true,
  });
  await pass(19);
  expect(idle.isIdle.value).toBe(false);
  await pass(1);
  expect(idle.isIdle.value).toBe(true);
});

it('asks nobody who types until they rest', async () => {
  const { start, pass, back, idle } = await openWindow();
  await start();
  await pass(30);
  const field = document.body.appendChild(document.createElement('input'));
  const typing = setInterval(() => {
    field.dispatchEvent(new KeyboardEvent('keydown', { key: 'a', bubbles: true }));
  }, 300);
  await back();
  expect([idle.isIdle.value, idle.prompt.value]).toEqual([false, null]);
  clearInterval(typing);
  await vi.advanceTimersByTimeAsync(1000);
  expect(idle.prompt.value?.entries).toHaveLength(1);
  // The next test's clock begins before this one's last key.
  window.dispatchEvent(new Event('pointerdown'));
});

/** Ten minutes of work, then away for a while, then back at the computer. */
const ways: [string, (window: TimerWindow) => Promise<void>, minutesAway: number][] = [
  ['idle', async ({ pass, back }) => (await pass(30), back()), 30],
  ['asleep', ({ sleep }) => sleep(30), 30],
  ['idle, then asleep over night', async ({ pass, sleep }) => (await pass(20), sleep(600)), 620],
  [
    'idle while the clock is set back',
    async ({ pass, back, idle }) => {
      await pass(20);
      vi.setSystemTime(Date.now() - 60 * MINUTE);
      await idle.checkIdleState();
      await pass(20);
      await back();
    },
    40,
  ],
  [
    'in a locked session, seen back before the system says so',
    async ({ emit, pass, back, idle }) => {
      const since = Date.now();
      emit('system-away', { phase: 'start', reason: 'lock', since });
      await pass(30);
      await back();
      window.dispatchEvent(new KeyboardEvent('keydown'));
      await flushPromises();
      const offered = idle.prompt.value;
      emit('system-away', { phase: 'end', reason: 'unlock', since });
      await flushPromises();
      expect(idle.prompt.value).toBe(offered);
    },
    30,
  ],
];

describe.each(ways)('a person who was %s', (_what, goAway, minutesAway) => {
  it.each<[IdleChoice, own: number, isRunning: boolean, moved: number | undefined]>([
    ['keep', 10 + minutesAway, true, undefined],
    ['discard', 10, false, undefined],
    ['discard-continue', 10, true, undefined],
    ['log-entry', 10, true, minutesAway],
  ])('chooses %s', async (choice, own, isRunning, moved) => {
    const timerWindow = await openWindow();
    const { start, pass, back, idle, store, timer, choose } = timerWindow;
    await start();
    await pass(10);
    await back();
    await goAway(timerWindow);

    const minutesOf = (seconds = NaN) => Math.round(seconds / 60);
    expect(idle.prompt.value?.entries.map(({ name }) => name)).toEqual(['Plan']);
    expect(minutesOf(timer('1').time)).toBe(10 + minutesAway);
    const since = idle.prompt.value?.since;

    expect(await choose(choice)).toEqual([]);
    expect([minutesOf(timer('1').time), timer('1').active]).toEqual([own, isRunning]);
    const entry = store.timers.find(({ name }) => name === 'Idle time');
    expect(entry && minutesOf(entry.time)).toBe(moved);
    // Its log begins there.
    expect(entry && Date.parse(entry.startedAt ?? '')).toBe(moved && since);

    // Once is enough.
    await pass(1);
    expect([idle.prompt.value, idle.isIdle.value]).toEqual([null, false]);
  });
});

describe('away time', () => {
  // Either takes a moment after the last key or click.
  it.each<[string, (window: TimerWindow) => unknown, seconds: number]>([
    ['started', ({ store }) => store.startTimer('1'), 0],
    ['given its time', ({ store }) => store.updateTimer('1', { time: 600 }), 600],
  ])('counts for a timer that was %s last of all', async (_what, finish, seconds) => {
    const timerWindow = await openWindow();
    const { start, store, pass, back, idle, timer, choose } = timerWindow;
    await start();
    if (seconds === 0) await store.stopTimer('1');
    await pass(1);
    await back();
    await finish(timerWindow);
    await pass(30);
    await back();
    expect(idle.prompt.value?.entries).toHaveLength(1);
    expect(await choose('discard')).toEqual([]);
    expect(timer('1').time).toBe(seconds);
  });

  it.each<[string, (window: TimerWindow) => Promise<unknown>]>([
    ['shorter than the limit', ({ pass }) => pass(14)],
    ['without a running timer', async ({ store, pass }) => (await store.stopTimer('1'), pass(30))],
    [
      'of a timer that another window logged meanwhile',
      async ({ emit, pass, timer }) => {
        await pass(30);
        emit('timer-updated', { ...timer('1'), time: 0, active: false } as TimerRecord);
      },
    ],
    [
      'with the question switched off',
      async ({ settings, pass }) => {
        await pass(20);
        settings.pauseOnIdle = false;
        await pass(20);
      },
    ],
  ])('is not asked about: %s', async (_what, goAway) => {
    const timerWindow = await openWindow();
    await timerWindow.start();
    await goAway(timerWindow);
    await timerWindow.back();
    expect(timerWindow.idle.prompt.value).toBe(null);
  });

  it.each<[string, (window: TimerWindow) => unknown, string]>([
    ['deleted in another window', ({ emit }) => emit('timer-deleted', '1'), 'was deleted'],
    ['paused', ({ store }) => store.stopTimer('1'), "isn't running any more"],
    [
      'restarted',
      async ({ store }) => (await store.stopTimer('1'), store.startTimer('1')),
      'was restarted',
    ],
    ['given another time', ({ store }) => store.updateTimer('1', { time: 60 }), 'was restarted'],
    ['paused by an account switch', ({ store }) => store.loadTimers('b'), "isn't running any more"],
  ])('is left alone on a timer that was %s since', async (_what, change, message) => {
    const timerWindow = await openWindow();
    const { start, pass, back, timer, choose, stored } = timerWindow;
    await start();
    await pass(30);
    await back();
    await change(timerWindow);
    const time = timer('1')?.time;
    expect(await choose('log-entry')).toEqual([expect.stringContaining(`"Plan" ${message}`)]);
    expect(timer('1')?.time).toBe(time);
    expect([...stored.values()].some(({ name }) => name === 'Idle time')).toBe(false);
  });

  it('stays where it is when it can’t get a timer of its own', async () => {
    const { start, pass, back, timer, choose, desktop } = await openWindow();
    await start();
    await pass(30);
    await back();
    desktop.dbAddTimer.mockRejectedValue(new Error('disk full'));
    expect(await choose('log-entry')).toEqual([
      'Couldn\'t create the "Idle time" entry, so the time was left on "Plan".',
    ]);
    expect(timer('1').time).toBeGreaterThan(30 * 60);
  });

  it('never stands on two timers', async () => {
    const { start, pass, back, store, choose, desktop } = await openWindow();
    await start();
    await pass(30);
    await back();
    desktop.dbAddTimer.mockImplementation(async (timer) => {
      await store.stopTimer('1');
      return timer as TimerRecord;
    });
    expect(await choose('log-entry')).toEqual([expect.stringContaining('"Plan" was changed')]);
    expect(store.timers.map(({ name }) => name)).toEqual(['Plan', 'Other']);
  });

  it('is told by a notification while nobody sees the window', async () => {
    vi.spyOn(document, 'hasFocus').mockReturnValue(false);
    const { start, pass, back, desktop } = await openWindow();
    await start();
    await pass(30);
    await back();
    expect(desktop.showNotification.mock.calls.map(([{ title }]) => title)).toEqual([
      'You were away for 30m',
    ]);
  });
});

describe('away time on a synced timer', () => {
  const running: ServiceTimer = {
    id: 7,
    running: true,
    duration: 600,
    lastStartedAt: new Date(START).toISOString(),
  };
  const synced = { isSynced: true, lumivaneTimerId: 7, taskId: 3, projectId: 2, time: 600 };
  const unanswered: ApiReply = { ...jsonReply(null, 0), error: 'reset', maybeSaved: true };

  it.each<[string, ApiReply[], isRunning: boolean, time: number | null, string | null]>([
    ['is taken off there', [], false, 600 + 300, null],
    ['stays when the service is out of reach', [jsonReply(null, 503)], true, null, 'left running'],
    [
      'stays when the pause fails',
      [jsonReply({ timer: running }), jsonReply(null, 503)],
      true,
      null,
      "Couldn't stop",
    ],
    [
      'may be paused',
      [jsonReply({ timer: running }), unanswered],
      true,
      null,
      'may have been saved',
    ],
    [
      'waits to be sent',
      [jsonReply({ timer: running }), jsonReply({ timer: running }), jsonReply(null, 503)],
      false,
      600 + 300,
      "couldn't be taken off there yet",
    ],
    [
      'stays when it was restarted elsewhere',
      [jsonReply({ timer: { ...running, lastStartedAt: '2027-03-04T10:20:00Z' } })],
      true,
      null,
      'was restarted',
    ],
  ])('%s', async (_what, replies, isRunning, time, message) => {
    const waiting = [...replies];
    const { start, pass, back, timer, choose } = await openWindow(
      synced,
      () => waiting.shift() ?? jsonReply({ timer: running }),
    );
    await start();
    await pass(5);
    await back();
    await pass(30);
    await back();
    const before = timer('1').time;
    expect(await choose('stop-at-idle')).toEqual(message ? [expect.stringContaining(message)] : []);
    expect(timer('1').active).toBe(isRunning);
    expect(Math.abs(timer('1').time - (time ?? before))).toBeLessThanOrEqual(5);
  });

  it('is left with a timer whose account the window no longer shows', async () => {
    const { store, start, pass, back, choose } = await openWindow(synced, () =>
      jsonReply({ timer: running }),
    );
    await start();
    await pass(30);
    await back();
    await store.loadTimers('b');
    expect(await choose('stop-at-idle')).toEqual([expect.stringContaining('left running')]);
  });
});
