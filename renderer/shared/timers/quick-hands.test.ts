import type { ApiReply, ApiRequest } from '@common/requests/records';
import type { LiveTimer, ServiceTimer, TimerRecord } from '@common/timers/records';
import { useAccountStore } from '@shared/accounts/account-store';
import { createTestBridge } from '@shared/testing/bridge';
import { accountRecord, jsonReply } from '@shared/testing/records';
import { createPinia, setActivePinia } from 'pinia';
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { newTimerRecord } from './timer-record';
import { useTimerStore } from './timer-store';

/*
 * Fixed runs of chance: somebody presses timers as fast as they like while the service takes its time.
 * In the end the timer that was pressed last runs alone, here and there, and each has the time that it ran.
 */

const PRESSES = 12;
const PAUSES_MS = [50, 300, 1000, 3000, 10_000, 120_000];
/** What a press may cost: the service counts from its own start and end of a run. */
const SLACK_PER_ANSWER = 1.5;

type Random = (below: number) => number;

function randomFrom(seed: number): Random {
  let state = seed;
  return (below) => {
    state = (state * 48_271) % 2_147_483_647;
    return state % below;
  };
}

const secondsSince = (time: string | null | undefined): number =>
  (Date.now() - Date.parse(time ?? '')) / 1000;

/** The service's timers, of which one may run at a time unless `runsMany`. */
function createService(ids: readonly number[], runsMany: boolean, tell: (id: number) => void) {
  const timers = new Map(
    ids.map((id): [number, ServiceTimer] => [
      id,
      { id, taskId: id, projectId: 2, running: false, duration: 0, intervals: [{ from: '' }] },
    ]),
  );
  const secondsOf = ({ running, duration, lastStartedAt }: ServiceTimer): number =>
    duration + (running ? Math.round(secondsSince(lastStartedAt)) : 0);

  function change(timer: ServiceTimer, running: boolean, duration = secondsOf(timer)): void {
    Object.assign(timer, { running, duration, lastStartedAt: new Date().toISOString() });
    tell(Number(timer.id));
  }

  return {
    timers,
    secondsOf,
    answer({ url, method = 'GET', body }: ApiRequest): ApiReply {
      const timer = timers.get(Number(/timers\/(\d+)/.exec(url)?.[1]));
      if (!timer) return jsonReply({ timers: [...timers.values()] });
      if (url.includes('resume') && !timer.running) {
        for (const other of timers.values()) {
          if (other.running && !runsMany) change(other, false);
        }
        change(timer, true);
      } else if (url.includes('pause') && timer.running) change(timer, false);
      else if (method === 'PUT' && body?.kind === 'json') {
        const seconds = /"seconds":(\d+)/.exec(body.text)?.[1];
        if (seconds) change(timer, timer.running, Number(seconds));
      }
      return jsonReply({ timer });
    },
  };
}

async function openPage(random: Random, slowness: number, runsMany: boolean) {
  setActivePinia(createPinia());
  const later = () => new Promise((resolve) => setTimeout(resolve, random(slowness)));
  const service = createService([7, 8, 9], runsMany, (itemId) => {
    const event = { actionType: 'edited', itemId, userId: 1 };
    void later().then(() => store.handleTimerEvent(event, null, accounts));
  });
  const stored = [7, 8, 9, null].map((lumivaneTimerId, index) =>
    newTimerRecord(
      { uuid: 'a', lumivaneTimerId, isSynced: lumivaneTimerId !== null, taskId: lumivaneTimerId },
      `${index}`,
      Date.now(),
    ),
  );
  createTestBridge({
    dbLoadTimers: async () => structuredClone(stored) as TimerRecord[],
    apiRequest: async (request) => {
      await later();
      const reply = service.answer(request);
      await later();
      return reply;
    },
  });
  const accounts = useAccountStore();
  accounts.accounts = [accountRecord('a')];
  accounts.currentAccount = accountRecord('a');
  const store = useTimerStore();
  await store.loadTimers('a');
  return { store, service };
}

beforeEach(() => void vi.useFakeTimers({ now: Date.parse('2027-03-04T10:00:00Z') }));
afterEach(() => void vi.useRealTimers());

/** The last three once went wrong: the service had paused the wanted timer for one that was left. */
const RUNS = [1, 2, 3, 4, 5, 6, 7, 8, 9, 10, 11, 12, 74, 195, 399];

it.each(RUNS)('keeps up with hands: %i', async (seed) => {
  const random = randomFrom(seed * 7919);
  const slowness = [100, 800, 3000][random(3)] ?? 0;
  const { store, service } = await openPage(random, slowness, random(2) === 0);
  const timer = (id: string) => store.timers.find(({ _id }) => _id === id) as LiveTimer;
  const expected = new Map<string, number>();
  let last: string | null = null;

  async function pass(milliseconds: number): Promise<void> {
    await vi.advanceTimersByTimeAsync(milliseconds);
    if (last) expected.set(last, (expected.get(last) ?? 0) + milliseconds / 1000);
  }

  for (let press = 0; press < PRESSES; press += 1) {
    const id = `${random(4)}`;
    if (!timer(id).active) last = id;
    else if (last === id) last = null;
    store.toggleTimer(id);
    await pass(PAUSES_MS[random(PAUSES_MS.length)] ?? 0);
  }
  await pass(120_000);

  store.getSelectedTimerSnapshot();
  expect(store.timers.filter(({ active }) => active).map(({ _id }) => _id)).toEqual(
    last === null ? [] : [last],
  );
  const slack = 2 + (PRESSES * SLACK_PER_ANSWER * slowness) / 1000;
  for (const { _id, time, active, lumivaneTimerId } of store.timers) {
    expect(Math.abs(time - (expected.get(_id) ?? 0)), `time of ${_id}`).toBeLessThan(slack);
    const there = service.timers.get(lumivaneTimerId ?? 0);
    if (!there) continue;
    expect(there.running).toBe(active);
    expect(Math.abs(service.secondsOf(there) - time), `service of ${_id}`).toBeLessThan(slack);
  }
});
