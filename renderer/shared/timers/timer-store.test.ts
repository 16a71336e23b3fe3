import type { ApiReply, ApiRequest } from '@common/requests/records';
import type { LiveTimer, ServiceTimer, TimerRecord } from '@common/timers/records';
import { useAccountStore } from '@shared/accounts/account-store';
import { useAlert } from '@shared/page/useAlert';
import { useSettingsStore } from '@shared/settings/settings-store';
import { createTestBridge } from '@shared/testing/bridge';
import { accountRecord, jsonReply } from '@shared/testing/records';
import { flushPromises } from '@vue/test-utils';
import { createPinia, setActivePinia } from 'pinia';
import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest';
import { commitNewTimer, prepareNewTimer } from './new-timer/prepare-new-timer';
import { createPlayedService } from './testing/played-service';
import { newTimerRecord } from './timer-record';
import { useTimerStore } from './timer-store';

const START = Date.parse('2027-03-04T10:00:00Z');
const unanswered: ApiReply = { ...jsonReply(null, 0), error: 'reset', maybeSaved: true };

type Answer = ApiReply | Promise<ApiReply>;

/** A page with stored timers and a service whose timers are answered by id. */
async function openPage(
  stored: Partial<TimerRecord>[] = [],
  answer: (request: ApiRequest) => Answer | undefined = () => undefined,
) {
  setActivePinia(createPinia());
  const documents = new Map(
    stored.map((fields, index) => {
      const timer = newTimerRecord(
        { uuid: 'a', ...fields },
        fields._id ?? String(index + 1),
        START,
      );
      return [timer._id, { ...timer, ...fields } as TimerRecord];
    }),
  );
  const requests: string[] = [];
  const bridge = createTestBridge({
    dbLoadTimers: async (query = {}) =>
      structuredClone(
        [...documents.values()].filter((timer) => !query.uuid || timer.uuid === query.uuid),
      ),
    dbAddTimer: async (timer) => {
      documents.set(timer._id ?? '', timer as TimerRecord);
      return timer as TimerRecord;
    },
    dbEditTimer: async (edit) => {
      documents.set(edit._id, { ...documents.get(edit._id), ...edit } as TimerRecord);
      return 1;
    },
    dbSaveTimers: async (edits = []) => {
      for (const edit of edits)
        documents.set(edit._id, { ...documents.get(edit._id), ...edit } as TimerRecord);
    },
    dbDeleteById: async (id) => Number(documents.delete(id)),
    apiRequest: async (request) => {
      const method = request.method ?? 'GET';
      requests.push(`${method} ${request.url.replace(/^.*me\/timers|^.*v3\/timers/, '')}`);
      return (await answer(request)) ?? jsonReply({ timer: null });
    },
  });
  const accounts = useAccountStore();
  accounts.accounts = [accountRecord('a'), accountRecord('b')];
  accounts.currentAccount = accountRecord('a');
  const store = useTimerStore();
  await store.loadTimers('a');
  const timer = (id: string) => store.timers.find(({ _id }) => _id === id) as LiveTimer;
  return { ...bridge, store, accounts, documents, requests, timer };
}

const synced = { isSynced: true, lumivaneTimerId: 7, taskId: 3, task: 'Review', projectId: 2 };
const serviceTimer = (more: Partial<ServiceTimer> = {}): ServiceTimer => ({
  id: 7,
  taskId: 3,
  projectId: 2,
  description: '',
  running: false,
  duration: 0,
  intervals: [{ from: new Date(START).toISOString() }],
  ...more,
});

type WithService = (
  page: Awaited<ReturnType<typeof openPage>>,
  played: {
    service: ReturnType<typeof createPlayedService>;
    there: ServiceTimer;
    /** Down, closed to times, deaf to answers, or slow to bring them. */
    line: { isDown: boolean; refusesTimes: boolean; isDeaf: boolean; slowMs: number };
  },
) => Promise<unknown>;

/** The time that a request gives a timer. */
function secondsIn(body: ApiRequest['body']): number | undefined {
  const seconds = body?.kind === 'json' && /"seconds":(\d+)/.exec(body.text)?.[1];
  return seconds ? Number(seconds) : undefined;
}

beforeEach(() => {
  vi.useFakeTimers({ now: START });
  vi.spyOn(console, 'error').mockImplementation(() => {});
});
afterEach(() => {
  useAlert().closeAlert();
  vi.useRealTimers();
  vi.restoreAllMocks();
});

describe('a running timer', () => {
  it('counts from where it was, and stops the other', async () => {
    const { store, timer, documents } = await openPage([{ time: 100 }, { time: 5 }]);
    await store.startTimer('1');
    await vi.advanceTimersByTimeAsync(5000);
    expect([timer('1').time, store.elapsedById.get('1'), store.totalSeconds]).toEqual([
      105, 105, 110,
    ]);
    await store.startTimer('2');
    await flushPromises();
    expect([timer('1').active, timer('2').active, documents.get('1')?.time]).toEqual([
      false,
      true,
      105,
    ]);
  });

  it('has texts and numbers also where its document lacks them', async () => {
    const texts = { name: undefined, task: undefined, description: undefined };
    const { timer } = await openPage([{ ...texts, estimateMins: undefined }]);
    expect(timer('1')).toMatchObject({ name: '', task: '', description: '', estimateMins: 0 });
  });

  it('is saved every 30 seconds where timers are counted', async () => {
    const { store, documents } = await openPage([{}]);
    store.allowAutoSave();
    await store.startTimer('1');
    await vi.advanceTimersByTimeAsync(29_000);
    expect(documents.get('1')?.time).toBe(0);
    await vi.advanceTimersByTimeAsync(1000);
    expect(documents.get('1')?.time).toBeGreaterThanOrEqual(29);
  });

  it('keeps its time when the clock is set back, and when it is set right again', async () => {
    const { store, timer } = await openPage([{}]);
    await store.startTimer('1');
    await vi.advanceTimersByTimeAsync(60_000);
    vi.setSystemTime(START - 3_600_000);
    await vi.advanceTimersByTimeAsync(10_000);
    expect(timer('1').time).toBe(70);
    vi.setSystemTime(START + 70_000);
    await vi.advanceTimersByTimeAsync(10_000);
    expect(timer('1').time).toBe(80);
  });

  it('begins at its own time when the clock was set back before', async () => {
    const { store, timer } = await openPage([{ time: 100 }]);
    await vi.advanceTimersByTimeAsync(60_000);
    vi.setSystemTime(START - 3_600_000);
    await store.startTimer('1');
    await vi.advanceTimersByTimeAsync(10_000);
    expect(timer('1').time).toBe(110);
  });

  it('loses nothing to the rare ticks of a hidden window when it stops or the app quits', async () => {
    const hidden = vi.spyOn(document, 'hidden', 'get').mockReturnValue(true);
    document.dispatchEvent(new Event('visibilitychange'));
    const { store, documents } = await openPage([{}, {}]);
    await store.startTimer('1');
    await vi.advanceTimersByTimeAsync(4000);
    await store.startTimer('2');
    await vi.advanceTimersByTimeAsync(4000);
    await store.saveAllTimers();
    expect([documents.get('1')?.time, documents.get('2')?.time]).toEqual([4, 4]);
    await vi.advanceTimersByTimeAsync(4000);
    await store.stopTimer('2');
    expect(documents.get('2')?.time).toBe(8);
    hidden.mockReturnValue(false);
    document.dispatchEvent(new Event('visibilitychange'));
  });

  it('is the selected one when the selected timer is gone, unless nobody wants one', async () => {
    const { store } = await openPage([{}, {}, {}]);
    await store.startTimer('1');
    void store.selectTimer({ _id: '2' });
    await store.deleteTimer('2', true);
    expect(store.selectedTimer?._id).toBe('1');
    void store.selectTimer(null);
    await store.deleteTimer('3', true);
    expect(store.selectedTimer).toBeNull();
  });

  it('counts what passed while the computer was away, and saves it at once', async () => {
    const { store, timer, documents, emit } = await openPage([{}]);
    store.allowAutoSave();
    await store.startTimer('1');
    emit('system-away', { phase: 'start', reason: 'suspend', since: START });
    vi.setSystemTime(START + 600_000);
    emit('system-away', { phase: 'end', reason: 'resume', since: START });
    expect(timer('1').time).toBe(600);
    // Its log may be sent in the next moment.
    expect(documents.get('1')?.time).toBe(600);
    expect(await store.removeIdleSpan('1', START, START + 590_000)).toBe(590);
    await vi.advanceTimersByTimeAsync(1000);
    expect(timer('1').time).toBe(11);
  });

  it('goes on from a time that it is given, and from what another window changes', async () => {
    const { store, timer, emit } = await openPage([{}]);
    await store.startTimer('1');
    await vi.advanceTimersByTimeAsync(10_000);
    await store.updateTimer('1', { time: 3600 });
    await vi.advanceTimersByTimeAsync(10_000);
    emit('timer-updated', {
      ...timer('1'),
      time: 2,
      active: false,
      description: 'New',
    } as TimerRecord);
    await vi.advanceTimersByTimeAsync(10_000);
    expect(timer('1')).toMatchObject({ time: 3620, active: true, description: 'New' });
    emit('timer-updated', { ...timer('1'), time: 0, active: false } as TimerRecord);
    await vi.advanceTimersByTimeAsync(10_000);
    expect(timer('1')).toMatchObject({ time: 0, active: false });
  });

  it('stays cleared after its log, whichever window wrote last', async () => {
    const { store, documents, timer, emit } = await openPage([{ time: 3600 }]);
    store.allowAutoSave();
    await store.startTimer('1');
    await vi.advanceTimersByTimeAsync(30_000);
    expect(documents.get('1')?.time).toBe(3630);
    emit('timer-updated', { ...timer('1'), time: 0, active: false } as TimerRecord);
    await vi.advanceTimersByTimeAsync(0);
    expect(documents.get('1')?.time).toBe(0);
  });

  it('is paused and reported when another account’s timers take its place', async () => {
    const { store, documents } = await openPage([{ name: 'Plan' }, { uuid: 'b' }]);
    const paused = vi.fn();
    store.onAccountSwitchPaused(paused);
    await store.startTimer('1');
    await vi.advanceTimersByTimeAsync(400);
    vi.setSystemTime(START + 8000);
    await store.loadTimers('b');
    expect(paused).toHaveBeenCalledWith({ timers: [{ _id: '1', name: 'Plan' }], accountUuid: 'a' });
    expect([documents.get('1')?.time, store.timers.map(({ _id }) => _id)]).toEqual([8, ['2']]);
  });

  it('runs on when its account gets another id, as by signing in anew', async () => {
    const { store, documents, desktop, timer } = await openPage([{ name: 'Plan' }]);
    const paused = vi.fn();
    store.onAccountSwitchPaused(paused);
    await store.startTimer('1');
    await vi.advanceTimersByTimeAsync(8000);
    desktop.dbLoadTimers.mockImplementation(async () =>
      [...documents.values()].map((document) => ({ ...document, uuid: 'b' })),
    );
    await store.loadTimers('b');
    await vi.advanceTimersByTimeAsync(2000);
    expect(timer('1')).toMatchObject({ time: 10, active: true, uuid: 'b' });
    expect(paused).not.toHaveBeenCalled();
  });
});

describe('a synced timer', () => {
  it.each<[string, ApiReply, boolean, string | null]>([
    ['starts with the service', jsonReply({ timer: serviceTimer() }), true, null],
    [
      'says that a start may have arrived',
      unanswered,
      false,
      'The start of "New Timer" may have been saved',
    ],
    [
      'says that a start was refused',
      jsonReply(null, 500),
      false,
      'Couldn\'t start "New Timer" on Lumivane',
    ],
  ])('%s', async (_what, reply, runs, message) => {
    const { store, timer } = await openPage([synced], () => reply);
    expect(await store.startTimer('1')).toBe(runs);
    expect(timer('1').active).toBe(runs);
    if (message) expect(useAlert().alertState.message).toContain(message);
  });

  it('goes when the service has it no more', async () => {
    const { store, documents } = await openPage([synced], () => jsonReply(null, 404));
    expect(await store.startTimer('1')).toBe(false);
    expect([store.timers.length, documents.size]).toEqual([0, 0]);
  });

  it('keeps running while its pause fails, and sends what waited before it resumes', async () => {
    let isDown = true;
    const { store, timer, requests } = await openPage([synced], () =>
      isDown ? jsonReply(null, 503) : jsonReply({ timer: serviceTimer() }),
    );
    await store.startTimer('1', true);
    expect([await store.stopTimer('1'), timer('1').active]).toEqual([false, true]);
    await store.stopTimer('1', true);
    expect(await store.updateTimer('1', { description: 'New' })).toBe(false);
    expect(timer('1')).toMatchObject({ pendingSync: ['description'], syncStatus: 'error' });

    isDown = false;
    requests.length = 0;
    await store.startTimer('1');
    expect(requests).toEqual(['PUT /7.json', 'PUT /7/resume.json']);
    expect(timer('1')).toMatchObject({ pendingSync: [], syncStatus: 'synced' });
  });

  it('gives way to the one that was started after it, however late the service answers', async () => {
    let answer = (_reply: ApiReply): void => {};
    const { store, timer, requests } = await openPage([synced, {}], ({ url }) =>
      url.includes('resume') ? new Promise((resolve) => (answer = resolve)) : undefined,
    );
    const wrongOne = store.startTimer('1');
    await store.startTimer('2');
    await flushPromises();
    answer(jsonReply({ timer: serviceTimer({ running: true }) }));
    expect(await wrongOne).toBe(false);
    await flushPromises();
    expect([timer('1').active, timer('2').active]).toEqual([false, true]);
    expect(requests).toEqual(['PUT /7/resume.json', 'PUT /7/pause.json']);
  });

  it('takes a second press that meets a late answer for the first one', async () => {
    const answer = jsonReply({ timer: serviceTimer({ running: true }) });
    const late = () => new Promise<ApiReply>((resolve) => setTimeout(resolve, 1500, answer));
    const { store, timer } = await openPage([synced], late);
    for (const isStart of [true, false]) {
      store.toggleTimer('1');
      await vi.advanceTimersByTimeAsync(1600);
      store.toggleTimer('1');
      await vi.advanceTimersByTimeAsync(5000);
      expect(timer('1').active).toBe(isStart);
    }
  });

  it('tells that a press was taken while the service takes its time', async () => {
    let answer = (_reply: ApiReply): void => {};
    const { store } = await openPage([synced], () => new Promise((resolve) => (answer = resolve)));
    store.toggleTimer('1');
    await flushPromises();
    expect(store.isWaiting('1')).toBe(true);
    answer(jsonReply(null, 503));
    await flushPromises();
    expect(store.isWaiting('1')).toBe(false);
  });

  it('is paused when its start may have arrived and another one was started since', async () => {
    let answer = (_reply: ApiReply): void => {};
    let isRunning = true;
    const { store, accounts, timer } = await openPage([synced, {}], ({ url, method }) => {
      if (url.includes('resume')) return new Promise((resolve) => (answer = resolve));
      if (url.includes('pause')) isRunning = false;
      const lastStartedAt = new Date(START).toISOString();
      const told = serviceTimer({ running: isRunning, lastStartedAt });
      return method === 'GET' ? jsonReply({ timer: told }) : undefined;
    });
    const lostOne = store.startTimer('1');
    const event = { actionType: 'resumed', itemId: 7, userId: 1 };
    const told = store.handleTimerEvent(event, null, accounts);
    await vi.advanceTimersByTimeAsync(3000);
    await store.startTimer('2');
    await vi.advanceTimersByTimeAsync(27_000);
    answer(unanswered);
    await Promise.all([lostOne, told]);
    await store.handleTimerEvent({ ...event, actionType: 'paused' }, null, accounts);
    expect([timer('1').active, timer('2').active, isRunning]).toEqual([false, true, false]);
  });

  it('goes on when the service paused it for one that was started before it', async () => {
    let answer = (_reply: ApiReply): void => {};
    let isPaused = false;
    const { store, timer, requests } = await openPage(
      [synced, { ...synced, lumivaneTimerId: 8, taskId: 4 }],
      ({ url, method }) => {
        if (url.includes('/7/resume')) return new Promise((resolve) => (answer = resolve));
        if (url.includes('/8/resume')) isPaused = false;
        return method === 'GET'
          ? jsonReply({ timer: serviceTimer({ id: 8, running: !isPaused }) })
          : undefined;
      },
    );
    const wrongOne = store.startTimer('1');
    await store.startTimer('2');
    isPaused = true;
    answer(jsonReply({ timer: serviceTimer({ running: true }) }));
    await wrongOne;
    await flushPromises();
    expect([timer('1').active, timer('2').active, isPaused]).toEqual([false, true, false]);
    expect(requests.slice(2)).toEqual(['PUT /7/pause.json', 'GET /8.json', 'PUT /8/resume.json']);
  });

  it('runs when it was pressed last, however often and before any answer', async () => {
    const answers: (() => void)[] = [];
    const running = new Set<number>();
    const { store, timer, requests } = await openPage(
      [synced, { ...synced, lumivaneTimerId: 8, taskId: 4 }],
      async ({ url, method }) => {
        const id = url.includes('/7') ? 7 : 8;
        if (method === 'GET')
          return jsonReply({ timer: serviceTimer({ id, running: running.has(id) }) });
        // Only one runs there at a time.
        if (url.includes('resume')) {
          running.clear();
          running.add(id);
        } else running.delete(id);
        await new Promise<void>((resolve) => answers.push(resolve));
        return jsonReply({ timer: serviceTimer({ id }) });
      },
    );
    for (const id of ['1', '2', '1']) store.toggleTimer(id);
    for (let round = 0; round < 5; round += 1) {
      await flushPromises();
      for (const answer of answers.splice(0)) answer();
    }
    await flushPromises();
    expect([timer('1').active, timer('2').active, [...running]]).toEqual([true, false, [7]]);
    expect(requests.filter((request) => request.includes('/7/resume'))).toHaveLength(2);
  });

  it('runs on when the service paused it for one that was started in between', async () => {
    const answers: ((reply: ApiReply) => void)[] = [];
    let isRunning = false;
    const { store, timer } = await openPage([synced, {}], ({ url, method }) => {
      if (method === 'GET') return jsonReply({ timer: serviceTimer({ running: isRunning }) });
      if (!url.includes('resume')) return undefined;
      isRunning = true;
      return answers.length > 0 ? undefined : new Promise((resolve) => answers.push(resolve));
    });
    const start = store.startTimer('1');
    await flushPromises();
    await store.startTimer('2');
    isRunning = false;
    void store.startTimer('1');
    answers[0]?.(jsonReply({ timer: serviceTimer({ running: true }) }));
    await start;
    await flushPromises();
    expect([timer('1').active, timer('2').active, isRunning]).toEqual([true, false, true]);
  });

  it('keeps its time when the answer to a start that was left gets lost', async () => {
    let answer = (_reply: ApiReply): void => {};
    const { store, timer } = await openPage([{ ...synced, time: 3600 }, {}], ({ url }) =>
      url.includes('resume') ? new Promise((resolve) => (answer = resolve)) : undefined,
    );
    const lostOne = store.startTimer('1');
    await store.startTimer('2');
    await vi.advanceTimersByTimeAsync(60_000);
    answer(unanswered);
    await lostOne;
    expect(timer('1')).toMatchObject({ time: 3600, active: false });
  });

  it('keeps its time when it ran there unseen and was left for one that didn’t start', async () => {
    let answer = (_reply: ApiReply): void => {};
    const { store } = await openPage(
      [{ ...synced, time: 100 }, {}, { ...synced, lumivaneTimerId: 8, taskId: 4 }],
      ({ url }) => {
        if (url.includes('/8/')) return jsonReply(null, 503);
        return url.includes('resume') ? new Promise((resolve) => (answer = resolve)) : undefined;
      },
    );
    await store.startTimer('2');
    await vi.advanceTimersByTimeAsync(60_000);
    const leftOne = store.startTimer('1');
    await store.startTimer('3');
    const lastStartedAt = new Date(START - 5000).toISOString();
    answer(jsonReply({ timer: serviceTimer({ running: true, lastStartedAt, duration: 35 }) }));
    await leftOne;
    expect(store.timers).toMatchObject([{ time: 100 }, { active: true }, { active: false }]);
  });

  it.each([
    ['the hour that it ran on the service alone when it is started before a look there', 100, 3705],
    ['its own time when the answer to its start tells none', undefined, 135],
  ])('keeps %s', async (_what, duration, time) => {
    const lastStartedAt = new Date(START - 3_600_000).toISOString();
    const there = serviceTimer({ running: true, lastStartedAt, duration });
    const { store } = await openPage([{ ...synced, time: 130 }, {}], ({ url }) =>
      url.includes('resume') ? jsonReply({ timer: there }) : undefined,
    );
    await store.startTimer('1');
    await vi.advanceTimersByTimeAsync(5000);
    await store.startTimer('2');
    expect(store.timers).toMatchObject([{ time }, { active: true }]);
  });

  type Meanwhile = (store: ReturnType<typeof useTimerStore>, start: Promise<boolean>) => unknown;
  it.each<[string, number, Meanwhile?]>([
    ['when it is started before a look there', 200],
    [
      'once when it is started during a look there',
      200,
      (store) => store.activateRunningTimer('1'),
    ],
    ['when the service refuses that time', 503],
    [
      'once when its account is left before the service refuses that time',
      503,
      async (store, start) => {
        await store.loadTimers('b');
        await start;
        await store.loadTimers('a');
        await store.activateRunningTimer('1');
      },
    ],
  ])(
    'adds the hour that it ran there to a time that waits to be sent, %s',
    async (_when, status, meanwhile) => {
      const hourAgo = START - 3_600_000;
      const lastStartedAt = new Date(hourAgo).toISOString();
      let there = serviceTimer({ running: true, lastStartedAt });
      const typed: Partial<TimerRecord> = { time: 1800, pendingSync: ['time'], countedAt: hourAgo };
      const { store, timer } = await openPage(
        [{ ...synced, ...typed, startedAt: lastStartedAt }],
        ({ body }) => {
          const duration = secondsIn(body);
          if (duration === undefined) return jsonReply({ timer: there });
          if (status === 200) {
            there = { ...there, duration, lastStartedAt: new Date().toISOString() };
          }
          return jsonReply({ timer: there }, status);
        },
      );
      const start = store.startTimer('1');
      await meanwhile?.(store, start);
      await start;
      expect(timer('1')).toMatchObject({ active: true, time: 1800 + 3600 });
    },
  );

  it('adds all that it ran there to a time that waits to be sent, also when it was paused there', async () => {
    const there = serviceTimer({ duration: 3600 });
    const { store, accounts, timer } = await openPage(
      [{ ...synced, time: 1800, pendingSync: ['time'], countedAt: START - 7_200_000 }],
      () => jsonReply({ timers: [there] }),
    );
    await store.loadSyncedTimers(accounts);
    expect(timer('1').time).toBe(1800 + 3600);
  });

  it('takes a time that was typed there while the app was closed as it is', async () => {
    const lastStartedAt = new Date(START - 600_000).toISOString();
    const there = serviceTimer({ running: true, duration: 36_000, lastStartedAt });
    const before = START - 7_200_000;
    const waiting = { ...synced, pendingSync: ['time' as const], syncStatus: 'error' as const };
    const told = { countedAt: before, lastSyncedAt: new Date(before).toISOString() };
    const { store, accounts, timer } = await openPage(
      [{ ...waiting, ...told, time: 3600, uncountedThere: 1800 }],
      () => jsonReply({ timers: [there] }),
    );
    await store.activateRunningTimer(await store.loadSyncedTimers(accounts));
    expect(timer('1')).toMatchObject({ time: 36_000 + 600, syncStatus: 'synced' });
  });

  it('sends a typed time also when its account is left before its turn comes', async () => {
    const sent: (number | undefined)[] = [];
    const { store, timer } = await openPage([synced], ({ body }) => {
      sent.push(secondsIn(body));
      return new Promise((resolve) => setTimeout(resolve, 1000, jsonReply({ timer: null })));
    });
    const changes = [60, 7200].map((time) => store.updateTimer('1', { time }));
    await store.loadTimers('b');
    await vi.advanceTimersByTimeAsync(2000);
    await Promise.all(changes);
    await store.loadTimers('a');
    expect([sent, timer('1').time]).toEqual([[60, 7200], 7200]);
  });

  const typeDuringStart: WithService = async ({ store }, { line }) => {
    line.slowMs = 2000;
    const start = store.startTimer('1');
    await vi.advanceTimersByTimeAsync(500);
    line.slowMs = 0;
    await store.updateTimer('1', { time: 7200 });
    await vi.advanceTimersByTimeAsync(2000);
    await start;
  };
  it.each<[string, number, Partial<TimerRecord>, WithService]>([
    [
      'its answer got lost',
      7200,
      {},
      async ({ store, accounts }, { line }) => {
        line.isDeaf = true;
        await store.updateTimer('1', { time: 7200 });
        line.isDeaf = false;
        await store.loadSyncedTimers(accounts);
      },
    ],
    [
      'it had arrived since a backup that was restored',
      7200 + 3600,
      { time: 7200 + 3600, pendingSync: ['time'], uncountedThere: 3600 },
      async ({ store, accounts }, { there }) => {
        there.duration = 7200 + 3600;
        await store.loadSyncedTimers(accounts);
      },
    ],
    [
      'it was typed without a line, and had been started there',
      7200 + 600,
      {},
      async ({ store, accounts }, { service, there, line }) => {
        await store.loadSyncedTimers(accounts);
        line.isDown = true;
        vi.setSystemTime(START + 60_000);
        service.toggle(there);
        vi.setSystemTime(START + 600_000);
        // As after a restart.
        await store.loadTimers('a');
        await store.updateTimer('1', { time: 7200 });
        vi.setSystemTime(START + 1_200_000);
        line.isDown = false;
        await store.loadSyncedTimers(accounts);
      },
    ],
    [
      'its time was refused at a start whose answer came after the account was left',
      7200 + 3600,
      {},
      async ({ store, accounts }, { line }) => {
        await store.loadSyncedTimers(accounts);
        line.isDown = true;
        await store.updateTimer('1', { time: 7200 });
        line.refusesTimes = true;
        line.isDown = false;
        line.slowMs = 500;
        const start = store.startTimer('1');
        await store.loadTimers('b');
        await vi.advanceTimersByTimeAsync(3000);
        await start;
        Object.assign(line, { refusesTimes: false, slowMs: 0 });
        vi.setSystemTime(START + 3_600_000);
        await store.loadTimers('a');
        await store.activateRunningTimer(await store.loadSyncedTimers(accounts));
      },
    ],
    ['the start was answered only after it', 7200, {}, typeDuringStart],
    [
      'it was typed while the service created the timer',
      7200,
      { lumivaneTimerId: null },
      async (page, service) => {
        await typeDuringStart(page, service);
        await page.store.loadSyncedTimers(page.accounts);
      },
    ],
    ...[1800, 7200].map((time): [string, number, Partial<TimerRecord>, WithService] => [
      `${time} s were typed there, too`,
      time,
      {},
      async ({ store, accounts }, { service, there }) => {
        await store.startTimer('1');
        await store.updateTimer('1', { time });
        await vi.advanceTimersByTimeAsync(10_000);
        service.giveTime(there, time);
        await store.loadSyncedTimers(accounts);
      },
    ]),
    [
      'it was paused there while the computer slept',
      7200 + 600,
      {},
      async ({ store }, { service, there }) => {
        await store.startTimer('1');
        await store.updateTimer('1', { time: 7200 });
        vi.setSystemTime(START + 600_000);
        service.toggle(there);
        vi.setSystemTime(START + 36_000_000);
      },
    ],
    [
      'it was paused there and corrected hours later',
      5400,
      {},
      async ({ store, accounts }, { service, there }) => {
        const event = { actionType: 'edited', itemId: 7, userId: 1 };
        await store.startTimer('1');
        await store.updateTimer('1', { time: 7200 });
        vi.setSystemTime(START + 600_000);
        service.toggle(there);
        await store.handleTimerEvent(event, null, accounts);
        vi.setSystemTime(START + 10_800_000);
        service.giveTime(there, 5400);
        await store.handleTimerEvent(event, null, accounts);
      },
    ],
  ])('has the same time here and there when %s', async (_, seconds, fields, useBoth) => {
    const service = createPlayedService({ ids: [7], runsMany: false, tell: () => {} });
    const there = service.timers.get(7) ?? serviceTimer();
    const ranBefore = { from: new Date(START - 7_200_000).toISOString() };
    Object.assign(there, { duration: 3600, intervals: [ranBefore] });
    const line = { isDown: false, refusesTimes: false, isDeaf: false, slowMs: 0 };
    const page = await openPage([{ ...synced, taskId: 7, time: 3600, ...fields }], (request) => {
      if (line.isDown) return jsonReply(null, 503);
      if (line.refusesTimes && secondsIn(request.body)) return jsonReply(null, 403);
      const reply = line.isDeaf ? unanswered : service.answer(request);
      if (line.isDeaf) service.answer(request);
      if (!line.slowMs) return reply;
      return new Promise((resolve) => setTimeout(resolve, line.slowMs, reply));
    });
    await useBoth(page, { service, there, line });
    await page.store.stopTimer('1');
    await page.store.pushPendingToLumivane('1');
    const counted = [page.timer('1').time, service.secondsOf(service.timers.get(7) ?? there)];
    for (const time of counted) expect(Math.abs(time - seconds)).toBeLessThan(4);
  });

  it.each([
    ['runs on', false],
    ['is paused, since another was pressed before the change,', true],
  ])('%s in an account that was left before the service answered its start', async (_, isLeft) => {
    let answer = (_reply: ApiReply): void => {};
    const there = jsonReply({ timer: serviceTimer({ running: true }) });
    const { store, accounts, requests } = await openPage([synced, {}], ({ url }) =>
      url.includes('resume') ? new Promise((resolve) => (answer = resolve)) : there,
    );
    const start = store.startTimer('1');
    if (isLeft) await store.startTimer('2');
    accounts.setCurrentAccount(accountRecord('b'), true);
    await store.loadTimers('b');
    answer(there);
    await start;
    await flushPromises();
    expect(requests.includes('PUT /7/pause.json')).toBe(isLeft);
  });

  it.each([
    ['starts one once', false],
    ['leaves a local timer paused', true],
  ])('%s whose account is back before the service answers', async (_what, isLeft) => {
    let answer = (_reply: ApiReply): void => {};
    const resumed = new Promise<ApiReply>((resolve) => (answer = resolve));
    const there = jsonReply({ timer: serviceTimer({ running: true }) });
    const { store, requests } = await openPage([synced, {}], ({ url }) =>
      url.includes('resume') ? resumed : there,
    );
    const start = store.startTimer('1');
    if (isLeft) await store.startTimer('2');
    for (const account of ['b', 'a']) await store.loadTimers(account);
    answer(there);
    await start;
    await flushPromises();
    expect(store.timers).toMatchObject([{ active: !isLeft }, { active: false }]);
    expect(requests.filter((request) => request.includes('resume'))).toHaveLength(1);
  });

  it.each([
    ['runs on there', false, 7],
    ['gives way to one that was pressed since by somebody who is back', true, 9],
  ])(
    '%s when it was pressed last in an account that was left before any answer',
    async (_what, isBack, runs) => {
      let running = 0;
      const answers: (() => void)[] = [];
      const { store } = await openPage(
        [7, 8, 9].map((id) => ({ ...synced, lumivaneTimerId: id, taskId: id })),
        async ({ url }) => {
          const id = Number(/timers\/(\d)/.exec(url)?.[1]);
          // Only one runs there at a time.
          if (url.includes('resume')) running = id;
          if (url.includes('pause') && running === id) running = 0;
          const reply = jsonReply({ timer: serviceTimer({ id, running: running === id }) });
          await new Promise<void>((resolve) => answers.push(resolve));
          return reply;
        },
      );
      const answerAll = async (): Promise<void> => {
        for (const answer of answers.splice(0)) answer();
        await flushPromises();
      };
      for (const id of ['1', '2', '1']) store.toggleTimer(id);
      await store.loadTimers('b');
      // The two starts, then the pause of the second one, for which the service had paused the first.
      for (let round = 0; round < 2; round += 1) await answerAll();
      if (isBack) {
        await store.loadTimers('a');
        store.toggleTimer('3');
      }
      while (answers.length > 0) await answerAll();
      expect(running).toBe(runs);
    },
  );

  it('stays stopped when none of those that were pressed since goes on', async () => {
    let answer = (_reply: ApiReply): void => {};
    const { store, requests } = await openPage(
      [synced, { ...synced, lumivaneTimerId: 8, taskId: 4 }, { ...synced, lumivaneTimerId: 9 }],
      ({ url, method }) => {
        if (method === 'GET') return jsonReply({ timer: serviceTimer() });
        if (url.includes('/9/')) return jsonReply(null, 503);
        return url.includes('/8/resume') ? new Promise((resolve) => (answer = resolve)) : undefined;
      },
    );
    await store.startTimer('1');
    await store.stopTimer('1');
    requests.length = 0;
    const leftOne = store.startTimer('2');
    await store.startTimer('3');
    answer(jsonReply({ timer: serviceTimer({ id: 8, running: true }) }));
    await leftOne;
    await flushPromises();
    expect(store.activeTimer).toBeUndefined();
    expect(requests).not.toContain('PUT /7/resume.json');
  });

  it('stays stopped after its log in another window, whatever was unclear before', async () => {
    let answer = (_reply: ApiReply): void => {};
    let isDown = true;
    const { store, accounts, timer, emit } = await openPage(
      [synced, { ...synced, lumivaneTimerId: 8, taskId: 4 }],
      ({ url, method }) => {
        if (url.includes('/8/resume')) return new Promise((resolve) => (answer = resolve));
        if (method !== 'GET') return undefined;
        if (isDown) return jsonReply(null, 503);
        const timers = [serviceTimer(), serviceTimer({ id: 8 })];
        return jsonReply(url.endsWith('timers.json') ? { timers } : { timer: timers[0] });
      },
    );
    const leftOne = store.startTimer('2');
    await store.startTimer('1');
    answer(jsonReply({ timer: serviceTimer({ id: 8, running: true }) }));
    await leftOne;
    await flushPromises();
    isDown = false;
    emit('timer-updated', { ...timer('1'), time: 0, active: false } as TimerRecord);
    await store.loadSyncedTimers(accounts);
    await flushPromises();
    expect(store.activeTimer).toBeUndefined();
  });

  it('isn’t started there any more once somebody has gone on to another one', async () => {
    let answer: ((reply: ApiReply) => void) | undefined;
    const { store, timer, requests } = await openPage(
      [synced, { ...synced, lumivaneTimerId: 8, taskId: 4 }],
      ({ url }) =>
        url.includes('/7/pause') && !answer
          ? new Promise((resolve) => (answer = resolve))
          : undefined,
    );
    await store.startTimer('1');
    await store.startTimer('2');
    const again = store.startTimer('1');
    void store.startTimer('2');
    answer?.(jsonReply({ timer: serviceTimer() }));
    await again;
    await flushPromises();
    expect([timer('1').active, timer('2').active]).toEqual([false, true]);
    expect(requests.filter((request) => request === 'PUT /7/resume.json')).toHaveLength(1);
  });

  it('is paused once, since a second pause could end the next run', async () => {
    const { store, requests } = await openPage([synced]);
    await store.startTimer('1', true);
    await Promise.all([store.stopTimer('1'), store.stopTimer('1')]);
    expect(requests).toEqual(['PUT /7/pause.json']);
  });

  it('begins with its own run, not with one of an earlier day', async () => {
    const { store, timer } = await openPage(
      [{ ...synced, startedAt: '2027-03-01T09:00:00Z' }],
      () => jsonReply({ timer: serviceTimer({ lastStartedAt: '2027-03-04T10:00:00Z' }) }),
    );
    await store.startTimer('1');
    expect(timer('1')).toMatchObject({ startedAt: '2027-03-04T10:00:00Z', time: 0 });
  });

  it('keeps its hours when the answer to its pause is older than that', async () => {
    const lastStartedAt = new Date(START).toISOString();
    const old = serviceTimer({ lastStartedAt });
    const { store, timer } = await openPage([synced], ({ method, url }) => {
      if (method === 'GET') return jsonReply({ timer: { ...old, duration: 3600 } });
      return jsonReply({ timer: { ...old, running: url.includes('resume') } });
    });
    await store.startTimer('1');
    await store.updateTimer('1', { time: 1800 });
    await vi.advanceTimersByTimeAsync(3_600_000);
    await store.stopTimer('1');
    expect(timer('1').time).toBe(1800 + 3600);
  });

  it('keeps its hours when it gives way and the answer to its pause is older than that', async () => {
    const old = serviceTimer({ running: true, lastStartedAt: new Date(START).toISOString() });
    const { store, timer } = await openPage([synced, {}], () => jsonReply({ timer: old }));
    await store.startTimer('1');
    await vi.advanceTimersByTimeAsync(3_600_000);
    await store.startTimer('2');
    await flushPromises();
    expect(timer('1').time).toBe(3600);
  });

  it('keeps the time that was typed when it stops where the person went away', async () => {
    const running = serviceTimer({ running: true, lastStartedAt: new Date(START).toISOString() });
    const { store, timer } = await openPage(
      [{ ...synced, time: 3600, pendingSync: ['time'], startedAt: running.lastStartedAt }],
      () => jsonReply({ timer: running }),
    );
    await store.startTimer('1', true);
    await vi.advanceTimersByTimeAsync(1_800_000);
    const stopped = { status: 'stopped', seconds: 4200 };
    expect(await store.stopSyncedTimerAt('1', START + 600_000)).toEqual(stopped);
    expect(timer('1')).toMatchObject({ time: 4200, active: false, pendingSync: [] });
  });

  it.each([
    ['sends', 200, []],
    ['keeps', 503, ['time']],
  ])(
    '%s the time up to where the person went away when another account is shown meanwhile',
    async (_does, status, pendingSync) => {
      const running = serviceTimer({ running: true, lastStartedAt: new Date(START).toISOString() });
      let answer = (_reply: ApiReply): void => {};
      const { store, timer, requests } = await openPage([synced], ({ method, url }) => {
        if (url.includes('/pause')) return new Promise((resolve) => (answer = resolve));
        return jsonReply({ timer: running }, method === 'GET' ? 200 : status);
      });
      await store.startTimer('1', true);
      await vi.advanceTimersByTimeAsync(3_600_000);
      const stop = store.stopSyncedTimerAt('1', START + 600_000);
      await flushPromises();
      await store.loadTimers('b');
      answer(jsonReply({ timer: serviceTimer({ duration: 3600 }) }));
      await stop;
      expect(requests).toHaveLength(3);
      await store.loadTimers('a');
      expect(timer('1')).toMatchObject({ time: 600, pendingSync });
    },
  );

  it('keeps a text that the service refuses when another account is shown meanwhile', async () => {
    let answer = (_reply: ApiReply): void => {};
    const { store, timer } = await openPage(
      [synced],
      () => new Promise((resolve) => (answer = resolve)),
    );
    const change = store.updateTimer('1', { description: 'New' });
    await store.loadTimers('b');
    answer(jsonReply(null, 503));
    await change;
    await store.loadTimers('a');
    expect(timer('1')).toMatchObject({ description: 'New', pendingSync: ['description'] });
  });

  it('still sends a time whose push failed while another change was under way', async () => {
    let answer = (_reply: ApiReply): void => {};
    const { store, timer } = await openPage([{ ...synced, time: 90 }], ({ body }) =>
      body?.kind === 'json' && body.text.includes('description')
        ? new Promise((resolve) => (answer = resolve))
        : jsonReply(null, 503),
    );
    const described = store.updateTimer('1', { description: 'New' });
    await store.updateTimer('1', { time: 0 });
    answer(jsonReply({ timer: serviceTimer() }));
    await described;
    expect(timer('1')).toMatchObject({ description: 'New', time: 0, pendingSync: ['time'] });
  });

  it('holds its time back while it runs', async () => {
    const { store, timer, requests } = await openPage([synced], () =>
      jsonReply({ timer: serviceTimer() }),
    );
    await store.startTimer('1', true);
    expect(await store.updateTimer('1', { time: 50 })).toBe(true);
    expect([requests, timer('1').pendingSync]).toEqual([[], ['time']]);
    await store.stopTimer('1');
    expect(requests).toEqual(['PUT /7/pause.json', 'PUT /7.json']);
  });
});

describe('what the service says', () => {
  it.each([
    ['ahead', 600_000],
    ['behind', -600_000],
    ['with it, and answers late', 0],
  ])('counts from the true start when its clock is %s', async (_, difference) => {
    const at = (instant: number) => new Date(instant + difference);
    const running = serviceTimer({
      running: true,
      duration: 30,
      lastStartedAt: at(START - 60_000).toISOString(),
    });
    const { store, accounts, timer } = await openPage([synced], async () => {
      const date = at(Date.now()).toUTCString();
      if (difference === 0) await new Promise((resolve) => setTimeout(resolve, 20_000));
      const reply = jsonReply({ timers: [running] });
      return { ...reply, headers: { ...reply.headers, date } };
    });
    const loading = store.loadSyncedTimers(accounts);
    await vi.advanceTimersByTimeAsync(20_000);
    await store.activateRunningTimer(await loading);
    expect(timer('1').time).toBe(110);
  });

  it('is taken over, but for changes that it hasn’t got yet', async () => {
    const running = serviceTimer({
      running: true,
      duration: 60,
      lastStartedAt: new Date(START - 30_000).toISOString(),
      description: 'Of the service',
    });
    const { store, accounts, timer } = await openPage(
      [
        { ...synced, pendingSync: ['description'], description: 'Mine', syncStatus: 'error' },
        { ...synced, lumivaneTimerId: 8 },
      ],
      ({ url }) =>
        url.endsWith('timers.json')
          ? jsonReply({ timers: [running, serviceTimer({ id: 9, taskId: 4 })] })
          : jsonReply({ 'todo-item': { content: 'Design', 'project-name': 'Site' } }),
    );
    await store.activateRunningTimer(await store.loadSyncedTimers(accounts));
    expect(timer('1')).toMatchObject({
      description: 'Mine',
      time: 90,
      active: true,
      syncStatus: 'error',
    });
    expect(store.timers.map(({ lumivaneTimerId, name }) => [lumivaneTimerId, name])).toEqual([
      [7, 'New Timer'],
      [9, 'Design'],
    ]);
  });

  it('stays when it comes on a later page of a long list', async () => {
    const page = (timers: ServiceTimer[], hasMore: boolean) =>
      jsonReply({ timers, meta: { page: { hasMore } } });
    const { store, accounts } = await openPage(
      [synced, { ...synced, lumivaneTimerId: 8, taskId: 4 }],
      ({ url }) =>
        url.endsWith('timers.json?page=2')
          ? page([serviceTimer({ id: 8, taskId: 4, duration: 600 })], false)
          : page([serviceTimer()], true),
    );
    await store.loadSyncedTimers(accounts);
    expect(store.timers.map(({ lumivaneTimerId, time }) => [lumivaneTimerId, time])).toEqual([
      [7, 0],
      [8, 600],
    ]);
  });

  it('names a timer whose task couldn’t be read when it came, unless the person did', async () => {
    let isDown = true;
    const timers = [serviceTimer(), serviceTimer({ id: 8, taskId: 4 })];
    const { store, accounts } = await openPage([], ({ url }) => {
      if (url.endsWith('timers.json')) return jsonReply({ timers });
      if (url.includes('/projects/2.')) return jsonReply({ project: { id: 2, name: 'Site' } });
      if (isDown) return jsonReply(null, 503);
      return jsonReply({ 'todo-item': { content: 'Design', 'project-name': 'Site' } });
    });
    const names = () => store.timers.map(({ name, task }) => [name, task]);
    await store.loadSyncedTimers(accounts);
    expect(names()).toEqual([
      ['Site', ''],
      ['Site', ''],
    ]);
    await store.updateTimer(store.timers[1]?._id ?? '', { name: 'Mine' });
    isDown = false;
    await store.loadSyncedTimers(accounts);
    await flushPromises();
    expect(names()).toEqual([
      ['Design', 'Design'],
      ['Mine', 'Design'],
    ]);
  });

  it('is drawn again only when it says something new', async () => {
    let description = 'Design';
    const { store, accounts } = await openPage([synced], () =>
      jsonReply({ timers: [serviceTimer({ description })] }),
    );
    await store.loadSyncedTimers(accounts);
    const drawn = store.visibleTimers;
    await store.loadSyncedTimers(accounts);
    expect(store.visibleTimers).toBe(drawn);
    description = 'Build';
    await store.loadSyncedTimers(accounts);
    expect(store.visibleTimers).not.toBe(drawn);
  });

  it('takes no time off a timer that runs on here while the computer is locked', async () => {
    const running = serviceTimer({
      running: true,
      lastStartedAt: new Date(START).toISOString(),
    });
    const { store, accounts, timer, emit } = await openPage(
      [{ ...synced, time: 600, pendingSync: ['time'] }],
      () => jsonReply({ timers: [running] }),
    );
    await store.startTimer('1', true);
    emit('system-away', { phase: 'start', reason: 'lock', since: START });
    await vi.advanceTimersByTimeAsync(3_600_000);
    await store.activateRunningTimer(await store.loadSyncedTimers(accounts));
    emit('system-away', { phase: 'end', reason: 'unlock', since: START });
    expect(timer('1').time).toBe(4200);
  });

  it.each([
    ['that ran before, unknown here', undefined],
    ['whose pause failed', 'paused here'],
  ])('gives way to what was started here after a timer %s', async (_, isKnown) => {
    const at = (instant: number) => new Date(instant).toISOString();
    const running = serviceTimer({ running: true, lastStartedAt: at(START) });
    let isDown = true;
    const { store, accounts, timer, requests } = await openPage([synced, {}], ({ method, url }) => {
      if (method === 'PUT' && isDown) return jsonReply(null, 503);
      if (url.includes('pause')) Object.assign(running, { running: false, duration: 120 });
      return jsonReply(url.endsWith('timers.json') ? { timers: [running] } : { timer: running });
    });
    store.allowAutoSave();
    if (isKnown) await store.startTimer('1', true);
    await vi.advanceTimersByTimeAsync(60_000);
    await store.startTimer('2');
    await store.activateRunningTimer(await store.loadSyncedTimers(accounts));
    await vi.advanceTimersByTimeAsync(60_000);
    expect([timer('1'), timer('2')]).toMatchObject([
      { active: false, time: 60 },
      { active: true, time: 60 },
    ]);
    expect(store.selectedTimerId).toBe('2');
    expect(useAlert().alertState.isVisible).toBe(false);

    isDown = false;
    requests.length = 0;
    await vi.advanceTimersByTimeAsync(60_000);
    expect(requests).toEqual(['GET /7.json', 'PUT /7/pause.json', 'PUT /7.json']);
    expect(timer('1')).toMatchObject({ time: 60, pendingSync: [], syncStatus: 'synced' });
  });

  const typed: Partial<TimerRecord> = { time: 3600, pendingSync: ['time'] };
  type Course = { isTold: boolean; running: boolean; restarts?: boolean; types?: number };
  it.each<[string, Partial<TimerRecord>, Course, number]>([
    ['logged elsewhere', {}, { isTold: true, running: false }, 0],
    ['found logged when the pause is sent', {}, { isTold: false, running: false }, 0],
    ['logged elsewhere and started anew', {}, { isTold: true, running: true }, 30],
    ['logged elsewhere before a restart', {}, { isTold: true, running: false, restarts: true }, 0],
    ['without the time that was typed here', typed, { isTold: true, running: false }, 3600],
    ['before a time was typed here', {}, { isTold: true, running: false, types: 1800 }, 1800],
  ])(
    'takes over a timer that gave way here and is empty there only if it was logged: %s',
    async (_, fields, { isTold, running, restarts, types }, time) => {
      const there = serviceTimer({ running: true, lastStartedAt: new Date(START).toISOString() });
      let isDown = true;
      const answer = ({ url }: ApiRequest) =>
        isDown
          ? jsonReply(null, 503)
          : jsonReply(url.endsWith('timers.json') ? { timers: [there] } : { timer: there });
      let page = await openPage([{ ...synced, ...fields }, {}], answer);
      page.store.allowAutoSave();
      await page.store.startTimer('1', true);
      await vi.advanceTimersByTimeAsync(60_000);
      await page.store.startTimer('2');
      await flushPromises();
      if (types) await page.store.updateTimer('1', { time: types });
      if (restarts) page = await openPage([...page.documents.values()], answer);

      const { store, accounts, timer, requests } = page;
      isDown = false;
      requests.length = 0;
      vi.setSystemTime(START + 70_000);
      const anew = running && { lastStartedAt: new Date().toISOString() };
      Object.assign(there, { running, duration: 0 }, anew);
      if (isTold) await store.activateRunningTimer(await store.loadSyncedTimers(accounts));
      await vi.advanceTimersByTimeAsync(30_000);
      expect(timer('1')).toMatchObject({ time, active: running, pendingSync: [] });
      const writes = requests.filter((request) => request.startsWith('PUT'));
      expect(writes).toEqual(fields === typed || types ? ['PUT /7.json'] : []);
    },
  );

  it('takes away timers that are gone there, but for a typed time that it hasn’t got', async () => {
    const waiting = { ...synced, time: 3600, pendingSync: ['time' as const] };
    const { store, accounts } = await openPage(
      [
        { ...synced, name: 'Deleted there', time: 3600 },
        { ...waiting, name: 'Typed here' },
        { ...waiting, name: 'Logged there', time: 18_600, uncountedThere: 600 },
        { ...waiting, name: 'Logged there, but for a second', uncountedThere: 1 },
        { ...waiting, name: 'Gave way here', pausedAt: START, isCountedThere: true },
        { ...waiting, name: 'Logged here', pausedAt: START, time: 0 },
      ].map((timer, index) => ({ ...timer, lumivaneTimerId: 10 + index })),
      () => jsonReply({ timers: [] }),
    );
    await store.loadSyncedTimers(accounts);
    expect(store.timers.map(({ name, time }) => [name, time])).toEqual([
      ['Typed here', 3600],
      ['Logged there', 600],
    ]);
  });

  it('ends the timer of this computer when it was started elsewhere, also where the line was down', async () => {
    const startedAt = START + 60_000;
    const lastStartedAt = new Date(startedAt).toISOString();
    const { store, accounts, timer } = await openPage([{}, synced], () =>
      jsonReply({ timers: [serviceTimer({ running: true, lastStartedAt })] }),
    );
    await store.startTimer('1');
    await vi.advanceTimersByTimeAsync(3_660_000);
    await store.activateRunningTimer(await store.loadSyncedTimers(accounts));
    expect(timer('2')).toMatchObject({ active: true, time: 3600 });
    expect(timer('1').active).toBe(false);
    // The two clocks may differ a little.
    expect(timer('1').time).toBeLessThan(65);
    expect(timer('1').time).toBeGreaterThanOrEqual(60);
  });

  it('takes the time off a timer there that another one has counted here without a line', async () => {
    const there = serviceTimer({ running: true, lastStartedAt: new Date(START).toISOString() });
    const { store, accounts } = await openPage([synced, {}], ({ url, body }) => {
      if (url.includes('pause')) Object.assign(there, { running: false, duration: 3660 });
      there.duration = secondsIn(body) ?? there.duration;
      return jsonReply(url.endsWith('timers.json') ? { timers: [there] } : { timer: there });
    });
    await vi.advanceTimersByTimeAsync(60_000);
    await store.startTimer('2');
    await vi.advanceTimersByTimeAsync(3_600_000);
    await store.activateRunningTimer(await store.loadSyncedTimers(accounts));
    await flushPromises();
    expect(there).toMatchObject({ running: false, duration: 60 });
  });

  it('lets only the timer go on that was started there last', async () => {
    const runningSince = (id: number, minutes: number) => {
      const lastStartedAt = new Date(START - minutes * 60_000).toISOString();
      return serviceTimer({ id, taskId: id, running: true, lastStartedAt });
    };
    const { store, accounts, requests } = await openPage(
      [7, 8, 9].map((id) => ({ ...synced, lumivaneTimerId: id })),
      ({ method }) =>
        method === 'GET'
          ? jsonReply({ timers: [runningSince(7, 3), runningSince(8, 1), runningSince(9, 2)] })
          : undefined,
    );
    await store.activateRunningTimer(await store.loadSyncedTimers(accounts));
    await flushPromises();
    expect(store.timers.map(({ active }) => active)).toEqual([false, true, false]);
    expect(requests.slice(1).sort()).toEqual(['PUT /7/pause.json', 'PUT /9/pause.json']);
  });

  it.each([
    ['runs anew there', true, 61_000, []],
    ['rests there', false, 0, []],
    ['runs on there', true, 0, ['PUT /7/pause.json']],
  ])(
    'has another computer pause the timer that was left there only if it still runs: it %s',
    async (_, running, since, pauses) => {
      const startedAt = (from: number) => new Date(START + from).toISOString();
      const other = { id: 8, taskId: 4, running: true, lastStartedAt: startedAt(60_000) };
      const { store, accounts, requests, timer } = await openPage(
        [synced, { ...synced, lumivaneTimerId: 8, taskId: 4 }],
        ({ url }) =>
          jsonReply({
            timer: url.includes('/8')
              ? serviceTimer(other)
              : serviceTimer({ running, lastStartedAt: startedAt(since) }),
          }),
      );
      await store.startTimer('1', true);
      await vi.advanceTimersByTimeAsync(60_000);
      const event = { actionType: 'resumed', itemId: 8, userId: 1 };
      await store.handleTimerEvent(event, null, accounts);
      await flushPromises();
      expect(requests.filter((request) => request.startsWith('PUT'))).toEqual(pauses);
      expect([timer('1'), timer('2')]).toMatchObject([
        { active: false, pausedAt: null, pendingSync: [] },
        { active: true },
      ]);
    },
  );

  it('is asked again when the look that an event called for failed', async () => {
    const there = serviceTimer();
    let isDown = true;
    const { store, accounts, timer } = await openPage([synced], () =>
      isDown ? jsonReply(null, 503) : jsonReply({ timers: [there] }),
    );
    await store.startTimer('1', true);
    const event = { actionType: 'paused', itemId: 7, userId: 1 };
    await store.handleTimerEvent(event, null, accounts);
    isDown = false;
    await vi.advanceTimersByTimeAsync(2000);
    expect(timer('1').active).toBe(false);
  });

  it('isn’t undone by somebody who was just about to press for the same', async () => {
    let isRunning = true;
    const lastStartedAt = new Date(START).toISOString();
    const { store, accounts, requests, timer } = await openPage([synced], ({ method }) =>
      method === 'GET'
        ? jsonReply({ timers: [serviceTimer({ running: isRunning, lastStartedAt })] })
        : undefined,
    );
    for (isRunning of [true, false]) {
      await store.activateRunningTimer(await store.loadSyncedTimers(accounts));
      vi.advanceTimersByTime(300);
      store.toggleTimer('1');
      await flushPromises();
      expect(timer('1').active).toBe(isRunning);
    }
    expect(requests.filter((request) => request.startsWith('PUT'))).toEqual([]);
    vi.advanceTimersByTime(300);
    store.toggleTimer('1');
    await flushPromises();
    expect(timer('1').active).toBe(true);
  });

  it('never brings back time that was logged, also after a restart', async () => {
    const running = serviceTimer({ running: true, lastStartedAt: new Date(START).toISOString() });
    let isDown = true;
    const answer = ({ method, url, body }: ApiRequest) => {
      if (isDown && method !== 'GET') return jsonReply(null, 503);
      if (url.includes('pause')) running.running = false;
      if (body?.kind === 'json' && body.text.includes('seconds')) running.duration = 0;
      return jsonReply(url.endsWith('timers.json') ? { timers: [running] } : { timer: running });
    };
    const before = await openPage([synced], answer);
    await before.store.startTimer('1', true);
    await vi.advanceTimersByTimeAsync(600_000);
    await expect(before.store.settleLoggedTimer('1')).rejects.toThrow('kept here');

    isDown = false;
    const { store, accounts, timer, requests } = await openPage(
      [...before.documents.values()],
      answer,
    );
    store.allowAutoSave();
    await store.activateRunningTimer(await store.loadSyncedTimers(accounts));
    await flushPromises();
    expect(timer('1')).toMatchObject({ active: false, time: 0, pendingSync: [], pausedAt: null });
    expect(requests.slice(1)).toEqual(['GET /7.json', 'PUT /7/pause.json', 'PUT /7.json']);
  });

  it.each<[string, (store: ReturnType<typeof useTimerStore>) => Promise<unknown>, object[]]>([
    ['stopped', (store) => store.stopTimer('1'), [{ active: false, time: 30 }]],
    ['logged', (store) => store.settleLoggedTimer('1', { reset: true }), [{ time: 0 }]],
    ['deleted', (store) => store.deleteTimer('1', true), []],
  ])('counts for nothing when the timer was %s here since it was asked', async (_, act, left) => {
    let answer = (_reply: ApiReply): void => {};
    const { store, accounts } = await openPage([synced], ({ method }) =>
      method === 'GET' ? new Promise((resolve) => (answer = resolve)) : jsonReply({ timer: null }),
    );
    await store.startTimer('1', true);
    await vi.advanceTimersByTimeAsync(30_000);
    const loading = store.loadSyncedTimers(accounts);
    await flushPromises();
    await act(store);
    const lastStartedAt = new Date(START).toISOString();
    answer(jsonReply({ timers: [serviceTimer({ running: true, duration: 900, lastStartedAt })] }));
    await store.activateRunningTimer(await loading);
    expect(store.timers).toMatchObject(left);
  });

  it('is asked only after the change that it tells of', async () => {
    let answer = (_reply: ApiReply): void => {};
    const { store, accounts, requests } = await openPage([synced], ({ method }) =>
      method === 'PUT' ? new Promise((resolve) => (answer = resolve)) : undefined,
    );
    const start = store.startTimer('1');
    const event = { actionType: 'resumed', itemId: 7, userId: 1 };
    const told = store.handleTimerEvent(event, null, accounts);
    await flushPromises();
    expect(requests).toEqual(['PUT /7/resume.json']);
    answer(jsonReply({ timer: serviceTimer() }));
    await Promise.all([start, told]);
    expect(requests).toEqual(['PUT /7/resume.json', 'GET /7.json']);
  });

  it('runs on there with a typed time while another account is shown', async () => {
    const running = serviceTimer({ running: true, lastStartedAt: new Date(START).toISOString() });
    const { store, accounts, timer } = await openPage(
      [{ ...synced, time: 3600, pendingSync: ['time'], startedAt: running.lastStartedAt }],
      () => jsonReply({ timers: [running] }),
    );
    await store.startTimer('1', true);
    await vi.advanceTimersByTimeAsync(60_000);
    await store.loadTimers('b');
    await vi.advanceTimersByTimeAsync(7_200_000);
    await store.loadTimers('a');
    await store.activateRunningTimer(await store.loadSyncedTimers(accounts));
    expect(timer('1')).toMatchObject({ active: true, time: 3600 + 60 + 7200 });
  });

  it('runs on there from its first start while another account is shown', async () => {
    const running = serviceTimer({ running: true, lastStartedAt: new Date(START).toISOString() });
    let answer = (_reply: ApiReply): void => {};
    const { store, accounts, timer } = await openPage(
      [{ ...synced, lumivaneTimerId: null, time: 3600 }],
      ({ method }) =>
        method === 'POST'
          ? new Promise((resolve) => (answer = resolve))
          : jsonReply({ timers: [running] }),
    );
    void store.startTimer('1');
    await flushPromises();
    await store.loadTimers('b');
    answer(jsonReply({ timer: running }));
    await vi.advanceTimersByTimeAsync(7_200_000);
    await store.loadTimers('a');
    await store.activateRunningTimer(await store.loadSyncedTimers(accounts));
    expect(timer('1')).toMatchObject({ active: true, time: 3600 + 7200 });
  });

  it('runs on there when its account was left before it was added here', async () => {
    const running = serviceTimer({ running: true, lastStartedAt: new Date(START).toISOString() });
    const { store, accounts, timer } = await openPage([], () => jsonReply({ timers: [running] }));
    await store.loadTimers('b');
    const added = { ...synced, uuid: 'a', time: 3600, pendingSync: ['time' as const] };
    await commitNewTimer(store, { timer: added, autoStart: false, startedOnLumivane: true });
    await vi.advanceTimersByTimeAsync(7_200_000);
    const [stored] = await store.loadTimers('a');
    await store.activateRunningTimer(await store.loadSyncedTimers(accounts));
    expect(timer(stored?._id ?? '')).toMatchObject({ active: true, time: 3600 + 7200 });
  });

  it('never reaches another account’s list', async () => {
    let answer = (_reply: ApiReply): void => {};
    const { store, accounts } = await openPage(
      [],
      () => new Promise((resolve) => (answer = resolve)),
    );
    const load = store.loadSyncedTimers(accounts);
    await flushPromises();
    accounts.currentAccount = accountRecord('b');
    await store.loadTimers('b');
    answer(jsonReply({ timers: [serviceTimer()] }));
    expect([await load, store.timers]).toEqual([null, []]);
  });

  it('links the timer that starts here instead of adding a second', async () => {
    const { store, accounts, timer } = await openPage([{ ...synced, lumivaneTimerId: null }], () =>
      jsonReply({
        timer: serviceTimer({ running: true, lastStartedAt: new Date(START).toISOString() }),
      }),
    );
    const event = { actionType: 'added', itemId: 7, userId: 1 };
    await store.handleTimerEvent({ ...event, socketId: 'own' }, 'own', accounts);
    expect(timer('1').lumivaneTimerId).toBe(null);
    await store.handleTimerEvent(event, null, accounts, 'a');
    expect(store.timers).toHaveLength(1);
    expect(timer('1')).toMatchObject({ lumivaneTimerId: 7, active: true });
  });

  it.each([true, false])('leaves people with what they started since: %s', async (running) => {
    const lastStartedAt = new Date(START).toISOString();
    let answer = (_reply: ApiReply): void => {};
    const { store, accounts, timer } = await openPage([{}], ({ url }) =>
      url.includes('/7.json') ? new Promise((resolve) => (answer = resolve)) : undefined,
    );
    const event = { actionType: 'added', itemId: 7, userId: 1 };
    const told = store.handleTimerEvent(event, null, accounts);
    await vi.advanceTimersByTimeAsync(1000);
    await store.startTimer('1');
    answer(jsonReply({ timer: serviceTimer({ running, lastStartedAt }) }));
    await told;
    expect(store.timers).toHaveLength(2);
    expect([timer('1').active, store.selectedTimer?._id]).toEqual([true, '1']);
  });

  it('leaves the time alone that a timer had before its first start there', async () => {
    const unlinked = { ...synced, lumivaneTimerId: null, time: 600 };
    const { store, accounts, timer } = await openPage([unlinked], () =>
      jsonReply({
        timer: serviceTimer({ running: true, lastStartedAt: new Date(START).toISOString() }),
      }),
    );
    await store.startTimer('1');
    await store.handleTimerEvent({ actionType: 'added', itemId: 7, userId: 1 }, null, accounts);
    expect(timer('1')).toMatchObject({ lumivaneTimerId: 7, time: 600, active: true });
  });
});

it.each([
  ['here', ({ store }) => store.settleLoggedTimer('1', { reset: true })],
  [
    'in another window',
    async ({ emit, timer }) => {
      const logged = { ...timer('1'), time: 0, active: false, pendingSync: [] };
      emit('timer-updated', logged as TimerRecord);
    },
  ],
] satisfies [string, (page: Awaited<ReturnType<typeof openPage>>) => Promise<void>][])(
  'never brings back time that is logged %s while it is on its way to the service',
  async (_where, log) => {
    const sent: string[] = [];
    let answer = (_reply: ApiReply): void => {};
    const page = await openPage(
      [{ ...synced, time: 3600, pendingSync: ['time'] }],
      ({ body }) =>
        new Promise((resolve) => {
          sent.push(body?.kind === 'json' ? body.text : '');
          answer = resolve;
        }),
    );
    const push = page.store.pushPendingToLumivane('1');
    const logged = log(page);
    await flushPromises();
    answer(jsonReply({ timer: serviceTimer() }));
    await push;
    await flushPromises();
    answer(jsonReply({ timer: serviceTimer() }));
    await logged;
    await flushPromises();
    expect(sent.map((text) => /"seconds":(\d+)/.exec(text)?.[1])).toEqual(['3600', '0']);
    expect(page.timer('1')).toMatchObject({ time: 0, pendingSync: [] });
  },
);

it('doesn’t begin anew when its start is answered after its log', async () => {
  let answer = (_reply: ApiReply): void => {};
  const { store, timer, requests } = await openPage([{ ...synced, time: 60 }], ({ url }) =>
    url.includes('resume') ? new Promise((resolve) => (answer = resolve)) : undefined,
  );
  void store.startTimer('1');
  const logged = store.settleLoggedTimer('1', { reset: true, running: false });
  await flushPromises();
  answer(jsonReply({ timer: serviceTimer({ running: true }) }));
  await logged;
  expect(timer('1')).toMatchObject({ time: 0, active: false });
  expect(requests).toContain('PUT /7/pause.json');
});

it('clears a logged timer also when the service can’t be told, which hears of it later', async () => {
  let isDown = true;
  const { store, timer, requests } = await openPage([{ ...synced, time: 90 }], () =>
    isDown ? jsonReply(null, 503) : jsonReply({ timer: serviceTimer({ duration: 90 }) }),
  );
  store.allowAutoSave();
  await expect(store.settleLoggedTimer('1', { reset: true })).rejects.toThrow(
    "The timer couldn't be reset on Lumivane.",
  );
  expect(timer('1')).toMatchObject({ time: 0, pendingSync: ['time'], syncStatus: 'error' });
  await expect(store.settleLoggedTimer('1')).rejects.toThrow('so it was kept here');

  isDown = false;
  requests.length = 0;
  await vi.advanceTimersByTimeAsync(60_000);
  expect(requests).toEqual(['GET /7.json', 'PUT /7.json']);
  expect(timer('1')).toMatchObject({ time: 0, pendingSync: [], syncStatus: 'synced' });
});

it.each<[string, (page: Awaited<ReturnType<typeof openPage>>) => unknown, number]>([
  ['on another device', () => {}, 1],
  ['in another window', ({ emit }) => emit('timer-deleted', '1'), 0],
  ['in another window just now', () => {}, 0],
  ['here', () => {}, 0],
])('tells of a timer only when it was deleted elsewhere: %s', async (where, then, count) => {
  let answer = (_reply: ApiReply): void => {};
  const page = await openPage([synced], () => new Promise((resolve) => (answer = resolve)));
  const { store, accounts, desktop, emit } = page;
  if (where.endsWith('just now')) {
    desktop.dbDeleteById.mockImplementation(async () => (emit('timer-deleted', '1'), 1));
  }
  const deletion = where === 'here' && store.deleteTimer('1', true);
  await store.handleTimerEvent({ actionType: 'deleted', itemId: 7, userId: 1 }, null, accounts);
  expect(store.timers).toEqual([]);
  then(page);
  answer(jsonReply(null));
  await deletion;
  await vi.advanceTimersByTimeAsync(5000);
  expect(desktop.showNotification).toHaveBeenCalledTimes(count);
});

it('loses no time with a timer whose task ends', async () => {
  const { store } = await openPage(
    [
      { taskId: 3, name: 'Empty' },
      { taskId: 3, name: 'With time', time: 60 },
      { ...synced, name: 'Ran on a phone' },
      { ...synced, name: 'Empty there too', lumivaneTimerId: 8 },
      { taskId: 4, name: 'Of another task' },
    ],
    ({ method, url }) =>
      jsonReply(
        method === 'GET' && { timer: serviceTimer({ duration: url.includes('7') ? 9 : 0 }) },
      ),
  );
  Object.assign(useSettingsStore(), { removeCompleted: true, onlyRemoveEmpty: true });
  await store.handleTaskEvent({ actionType: 'completed', itemId: '3', userId: 1 }, null);
  expect(store.timers.map(({ name, taskStatus }) => [name, taskStatus])).toEqual([
    ['With time', 'completed'],
    ['Ran on a phone', 'completed'],
    ['Of another task', null],
  ]);
});

it('leaves a timer alone that is started while the service says whether it is empty', async () => {
  let answer = (_reply: ApiReply): void => {};
  const { store, timer } = await openPage([synced], ({ method }) =>
    method === 'GET' ? new Promise((resolve) => (answer = resolve)) : undefined,
  );
  Object.assign(useSettingsStore(), { removeCompleted: true, onlyRemoveEmpty: true });
  const told = store.handleTaskEvent({ actionType: 'completed', itemId: 3, userId: 1 }, null);
  await store.startTimer('1');
  answer(jsonReply({ timer: serviceTimer() }));
  await told;
  expect(timer('1')).toMatchObject({ active: true, taskStatus: 'completed' });
});

it('remembers a log that nobody confirmed until the timer is settled', async () => {
  const unconfirmedLog = { minutes: 1, sentAt: START };
  const { store, documents } = await openPage([{ time: 90 }]);
  // Another window's form sends it, while this one goes on saving the timer.
  documents.set('1', { ...(documents.get('1') as TimerRecord), unconfirmedLog });
  await store.startTimer('1');
  await store.stopTimer('1');
  await store.updateTimer('1', { description: 'Letter' });
  expect(documents.get('1')).toMatchObject({ description: 'Letter', unconfirmedLog });
  await store.settleLoggedTimer('1', { reset: true });
  expect(documents.get('1')).toMatchObject({ time: 0, unconfirmedLog: null });
});

it('searches and sorts, and keeps the order while time passes', async () => {
  const { store } = await openPage([
    { name: 'b', time: 9 },
    { name: 'C', time: 3 },
    { name: 'a', time: 5 },
  ]);
  const names = () => store.visibleTimers.map(({ name }) => name).join('');
  expect(names()).toBe('abC');
  store.changeSort('time');
  expect(names()).toBe('Cab');
  await store.startTimer('2');
  expect(names()).toBe('Cab');
  await vi.advanceTimersByTimeAsync(20_000);
  void store.selectTimer(store.visibleTimers[0] ?? null);
  expect(names()).toBe('Cab');
  store.changeSort('time');
  store.searchText = 'A';
  expect(names()).toBe('a');
});

it.each(['before', 'after'])(
  'keeps the time typed for a timer that the service reports %s it is added here',
  async (order) => {
    const created = serviceTimer({ running: true, lastStartedAt: new Date(START).toISOString() });
    const { store, accounts } = await openPage([], ({ method }) =>
      jsonReply(method === 'POST' ? { timer: created } : { timers: [created], timer: created }),
    );
    const plan = await prepareNewTimer({
      form: {
        name: 'Report',
        time: 3600,
        task: { id: 3, content: 'Report', 'project-id': 2 },
        description: '',
        autoStart: false,
        syncWithLumivane: true,
      },
      existingTimers: [],
      accountUuid: 'a',
      showAlert: async () => {},
    });
    if (order === 'before') await store.loadSyncedTimers(accounts);
    if (plan) await commitNewTimer(store, plan);
    await store.loadSyncedTimers(accounts);
    expect(store.timers.map(({ time }) => time)).toEqual([3600]);
  },
);
