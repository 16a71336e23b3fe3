import type { LiveTimer } from '@common/timers/records';
import { vi } from 'vitest';
import { FIRST_TIMERS, type AccountName, type PlayedWorld } from './played-world';
import type { Random } from './random';
import { trace } from './trace';

/**
 * What happens in a world beside starting and stopping timers. `hasty`: people go on while a timer is being logged;
 * `lossy`: changes are refused by the service, or get lost on their way; `elsewhere`: somebody uses the web app, too;
 * `away`: the computer sleeps, or the app is closed, for hours; `sync`: local timers are put on the service; `type`:
 * somebody types another time.
 */
export type Kind =
  'type' | 'add' | 'log' | 'hasty' | 'switch' | 'restart' | 'lossy' | 'elsewhere' | 'away' | 'sync';

/** What an account's timers must come to. */
export interface Expectation {
  names: Set<string>;
  /** Those of the service, which run on there while another account is shown. */
  synced: Set<string>;
  /** The one that was started last, unless it was stopped since. */
  running: string | null;
  /** By name, how long each ran. */
  seconds: Map<string, number>;
}

const PAUSES_MS = [50, 300, 600, 1000, 3000, 10_000, 120_000];
/** The shortest time that can be logged. */
const LEAST_SECONDS = 60;
const FIRST_NEW_NAME = 31;
const AWAY_MS = [1_200_000, 7_200_000, 57_600_000];
const GIVEN_SECONDS = 900;

const expectationOf = ({ synced, local }: (typeof FIRST_TIMERS)[AccountName]): Expectation => ({
  names: new Set([...synced, ...local].map(String)),
  synced: new Set(synced.map(String)),
  running: null,
  seconds: new Map(),
});

/** Presses whatever comes to mind, and knows what should come of it. */
export function createHurriedPerson(world: PlayedWorld, kinds: ReadonlySet<Kind>, random: Random) {
  const expectations = { a: expectationOf(FIRST_TIMERS.a), b: expectationOf(FIRST_TIMERS.b) };
  const expected = (): Expectation => expectations[world.account];
  const beingLogged = new Set<string>();
  let nextName = FIRST_NEW_NAME;

  function count(milliseconds: number): void {
    for (const { running, seconds } of Object.values(expectations)) {
      if (running) seconds.set(running, (seconds.get(running) ?? 0) + milliseconds / 1000);
    }
  }

  async function pass(milliseconds: number): Promise<void> {
    await vi.advanceTimersByTimeAsync(milliseconds);
    count(milliseconds);
  }

  async function passUntil(isDone: () => boolean, stepMs: number, steps: number): Promise<void> {
    for (let step = 0; step < steps && !isDone(); step += 1) await pass(stepMs);
  }

  /** Any that the person knows of; it may not be in the list yet. */
  function anyTimer(): LiveTimer | undefined {
    const names = [...expected().names];
    return world.page.named(names[random(names.length)] ?? '');
  }

  /** Local timers pause. */
  function leaveLocalTimer(): void {
    const left = expected();
    if (left.running && !left.synced.has(left.running)) left.running = null;
  }

  function add(): void {
    const name = `${nextName++}`;
    trace('adds', name);
    const { names, synced } = expected();
    names.add(name);
    synced.add(name);
    expected().running = name;
    void world.page.addSyncedTimer(name);
  }

  async function log(): Promise<void> {
    const timer = anyTimer();
    if (!timer || timer.time <= LEAST_SECONDS || beingLogged.has(timer.name)) return;
    const { name, time, active } = timer;
    const resets = random(2) === 0;
    trace('logs', { name, time, active, resets });
    beingLogged.add(name);
    const own = expected();
    let isLogged = false;
    void world.page.logTimer(timer, resets).then(() => {
      isLogged = true;
      if (!resets) own.names.delete(name);
      if (own.running === name) own.running = null;
      beingLogged.delete(name);
    });
    if (!kinds.has('hasty') || random(2) === 1) await passUntil(() => isLogged, 100, 200);
    await pass(0);
  }

  async function changeAccount(): Promise<void> {
    leaveLocalTimer();
    world.changeAccount();
    trace('changes to account', world.account);
    const waits = random(2) === 1;
    await passUntil(() => world.page.store.listAccount() === world.account, 10, 100);
    if (waits) await pass(3 * world.slowestMs);
  }

  async function restart(): Promise<void> {
    leaveLocalTimer();
    const { store } = world.page;
    void store.saveAllTimers();
    let isSaved = false;
    void store.allStarted().then(() => (isSaved = true));
    await passUntil(() => isSaved, 100, 20);
    await pass(20);
    trace('restarts', { isSaved });
    const closedAt = Date.now();
    await world.restart();
    count(Date.now() - closedAt);
  }

  /** Until the service and the app know the same. */
  const settle = (): Promise<void> => pass(10 * world.slowestMs + 2500);

  /** Something else than the timer has counted, be it too much or too little. */
  function typedTotal(name: string): number {
    const { seconds } = expected();
    const former = seconds.get(name) ?? 0;
    const hasMuch = former - world.service.loggedSecondsOf(name) > 2 * GIVEN_SECONDS;
    const total = former + (hasMuch ? -GIVEN_SECONDS : GIVEN_SECONDS);
    seconds.set(name, total);
    return Math.round(total - world.service.loggedSecondsOf(name));
  }

  function type(): void {
    const timer = anyTimer();
    if (!timer || beingLogged.has(timer.name)) return;
    const time = typedTotal(timer.name);
    trace('types a time', [timer.name, time]);
    void world.page.store.updateTimer(timer._id, { time });
  }

  function useWebApp(types = random(3) === 0): void {
    const { service } = world;
    const timers = [...service.timers.values()];
    const timer = timers[random(timers.length)];
    if (!timer) return;
    const name = `${timer.id}`;
    const own = expected();
    if (types) {
      // What is typed there holds, whatever the service had counted.
      const time = typedTotal(name);
      trace('types a time elsewhere', [name, time]);
      service.giveTime(timer, time);
      return;
    }
    trace(timer.running ? 'pauses elsewhere' : 'starts elsewhere', name);
    service.toggle(timer);
    if (timer.running) own.running = name;
    else if (own.running === name) own.running = null;
  }

  function press({ _id, name, active }: LiveTimer): void {
    trace(active ? 'stops' : 'starts', name);
    if (!active) expected().running = name;
    else if (expected().running === name) expected().running = null;
    world.page.store.toggleTimer(_id);
  }

  async function goAway(): Promise<void> {
    await settle();
    const closes = random(2) === 0;
    const milliseconds = AWAY_MS[random(AWAY_MS.length)] ?? 0;
    trace(closes ? 'closes the app' : 'sleeps', { milliseconds });
    if (closes) {
      leaveLocalTimer();
      void world.page.store.saveAllTimers();
      await pass(20);
    }
    count(milliseconds / 2);
    world.passAway(milliseconds, () => kinds.has('elsewhere') && useWebApp(false));
    count(milliseconds / 2);
    if (closes) await world.restart();
    else {
      world.reconnect();
      // Before the app has looked what became of it.
      const running = world.page.store.timers.find(({ active, isSynced }) => active && isSynced);
      if (running && random(2) === 0) press((random(2) === 0 && anyTimer()) || running);
    }
    await settle();
  }

  function putOnService(): boolean {
    const timer = anyTimer();
    if (!timer || timer.isSynced) return false;
    trace('puts on the service', timer.name);
    expected().synced.add(timer.name);
    expected().running = timer.name;
    void world.page.putOnService(timer);
    return true;
  }

  /** Answers whether there was anything to press. */
  function toggle(): boolean {
    const timer = anyTimer();
    if (!timer || beingLogged.has(timer.name) || world.page.store.isJustTold(timer._id))
      return false;
    press(timer);
    return true;
  }

  return {
    expected,
    pass,

    async act(): Promise<void> {
      const wish = random(10);
      if (kinds.has('add') && wish === 0) add();
      else if (kinds.has('log') && wish <= 2) await log();
      else if (kinds.has('switch') && wish === 3) await changeAccount();
      else if (kinds.has('restart') && wish === 4) await restart();
      else if (kinds.has('away') && wish === 5) await goAway();
      else if (kinds.has('elsewhere') && wish === 6) {
        await settle();
        useWebApp();
        await settle();
      } else if (kinds.has('sync') && wish === 7 && putOnService()) await settle();
      else if (kinds.has('type') && wish === 8) type();
      else if (!toggle()) return pass(100);
      await pass(PAUSES_MS[random(PAUSES_MS.length)] ?? 0);
    },
  };
}
