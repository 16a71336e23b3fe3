import type { LiveTimer, TimerRecord } from '@common/timers/records';
import { useAccountStore } from '@shared/accounts/account-store';
import { createTestBridge } from '@shared/testing/bridge';
import { accountRecord, jsonReply } from '@shared/testing/records';
import { createPinia, setActivePinia } from 'pinia';
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { commitNewTimer, prepareNewTimer } from './new-timer/prepare-new-timer';
import { createPlayedService } from './testing/played-service';
import { randomFrom, type Random } from './testing/random';
import { newTimerRecord } from './timer-record';
import { useTimerStore } from './timer-store';

/*
 * Fixed runs of chance: somebody presses timers as fast as they like while the service takes its time, or
 * adds and deletes them, too. In the end the timer that was pressed last runs alone, here and there, and each
 * has the time that it ran.
 */

const PRESSES = 12;
const PAUSES_MS = [50, 300, 1000, 3000, 10_000, 120_000];
/** What a press may cost: the service counts from its own start and end of a run. */
const SLACK_PER_ANSWER = 1.5;

async function openPage(random: Random, slowness: number, runsMany: boolean) {
  setActivePinia(createPinia());
  const later = () => new Promise((resolve) => setTimeout(resolve, random(slowness)));
  const service = createPlayedService({
    ids: [7, 8, 9],
    runsMany,
    tell(itemId, actionType) {
      const event = { actionType, itemId, userId: 1 };
      void later().then(() => store.handleTimerEvent(event, null, accounts));
    },
  });
  const stored = [7, 8, 9, null].map((lumivaneTimerId, index) =>
    newTimerRecord(
      {
        ...{ uuid: 'a', name: `${index}`, lumivaneTimerId },
        ...{ isSynced: lumivaneTimerId !== null, taskId: lumivaneTimerId },
      },
      `${index}`,
      Date.now(),
    ),
  );
  createTestBridge({
    dbLoadTimers: async () => structuredClone(stored) as TimerRecord[],
    apiRequest: async (request) => {
      const task = /\/tasks\/(\d+)/.exec(request.url)?.[1];
      if (task) return jsonReply({ 'todo-item': { content: task } });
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

/** Fills in the form for a timer on the service, which is named like its task. */
function add(store: ReturnType<typeof useTimerStore>, id: number): string {
  const name = `${id}`;
  const task = { id, content: name, 'project-id': 2 };
  void prepareNewTimer({
    form: { name, time: 0, task, description: '', autoStart: false, syncWithLumivane: true },
    existingTimers: store.timers,
    accountUuid: 'a',
    account: accountRecord('a'),
    followCreation: store.followCreation,
    showAlert: async () => {},
  }).then((plan) => plan && commitNewTimer(store, plan));
  return name;
}

/** The last three once went wrong: the service had paused the wanted timer for one that was left. */
const RUNS = [1, 2, 3, 4, 5, 6, 7, 8, 9, 10, 11, 12, 74, 195, 399];
/** Somebody also adds and deletes timers. */
const LIVELY_RUNS = [1, 2, 4, 32, 35, 37, 42, 47, 51, 56, 59, 62, 70, 84, 85];

it.each([
  ...RUNS.map((seed) => [seed, 'the same timers'] as const),
  ...LIVELY_RUNS.map((seed) => [seed, 'new timers'] as const),
])('keeps up with hands: %i, %s', async (seed, which) => {
  const random = randomFrom(seed * 7919);
  const slowness = [100, 800, 3000][random(3)] ?? 0;
  const { store, service } = await openPage(random, slowness, random(2) === 0);
  const named = (name: string) => store.timers.find((timer) => timer.name === name);
  const names = new Set(store.timers.map(({ name }) => name));
  const expected = new Map<string, number>();
  let last: string | null = null;

  async function pass(milliseconds: number): Promise<void> {
    await vi.advanceTimersByTimeAsync(milliseconds);
    if (last) expected.set(last, (expected.get(last) ?? 0) + milliseconds / 1000);
  }

  /** Nobody presses the row of a timer that they have just deleted. */
  async function remove({ _id, name }: LiveTimer): Promise<void> {
    names.delete(name);
    if (last === name) last = null;
    void store.deleteTimer(_id, true);
    for (let waits = 0; waits < 100 && named(name); waits += 1) await pass(500);
  }

  for (let press = 0; press < PRESSES; press += 1) {
    const does = which === 'new timers' ? random(10) : 5;
    if (does < 3) {
      last = add(store, 20 + press);
      names.add(last);
    } else {
      const timer = named([...names][random(names.size)] ?? '');
      // It is still on its way, or its button has just changed and takes no press.
      if (!timer || store.isJustTold(timer._id)) continue;
      if (does === 9) await remove(timer);
      else {
        if (!timer.active) last = timer.name;
        else if (last === timer.name) last = null;
        store.toggleTimer(timer._id);
      }
    }
    await pass(PAUSES_MS[random(PAUSES_MS.length)] ?? 0);
  }
  await pass(120_000);

  store.getSelectedTimerSnapshot();
  expect(new Set(store.timers.map(({ name }) => name))).toEqual(names);
  expect(store.timers).toHaveLength(names.size);
  expect(store.timers.filter(({ active }) => active).map(({ name }) => name)).toEqual(
    last === null ? [] : [last],
  );
  const slack = 2 + (PRESSES * SLACK_PER_ANSWER * slowness) / 1000;
  for (const { name, time, active, lumivaneTimerId } of store.timers) {
    expect(Math.abs(time - (expected.get(name) ?? 0)), `time of ${name}`).toBeLessThan(slack);
    const there = service.timers.get(lumivaneTimerId ?? 0);
    if (!there) continue;
    expect(there.running).toBe(active);
    expect(Math.abs(service.secondsOf(there) - time), `service of ${name}`).toBeLessThan(slack);
  }
  const linked = store.timers.filter(({ lumivaneTimerId }) => lumivaneTimerId);
  expect(service.timers.size).toBe(linked.length);
});
