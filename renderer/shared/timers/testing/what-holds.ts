import type { LiveTimer } from '@common/timers/records';
import { expect } from 'vitest';
import type { Expectation } from './hurried-person';
import type { PlayedWorld } from './played-world';

/** A log is of whole minutes. */
const SECONDS_PER_LOG = 31;

const namesOf = (timers: readonly LiveTimer[]): string[] => timers.map(({ name }) => name).sort();

/** No timer is there twice, and no two run at a time. */
export function expectOneOfEach({ page: { store } }: PlayedWorld): void {
  const names = namesOf(store.timers);
  expect(names).toEqual([...new Set(names)]);
  expect(store.timers.filter(({ active }) => active).length).toBeLessThan(2);
}

/** The service has the same timers, and each runs and counts there as it does here. */
export function expectSameOnService({ page, service }: PlayedWorld, slackSeconds: number): void {
  const linked = page.store.timers.filter(({ lumivaneTimerId }) => lumivaneTimerId);
  const ids = linked.map(({ lumivaneTimerId }) => lumivaneTimerId);
  expect(ids.sort(), 'timers of the service').toEqual([...service.timers.keys()].sort());
  for (const { name, lumivaneTimerId, active, time, pendingSync, uncountedThere } of linked) {
    const there = service.timers.get(lumivaneTimerId ?? 0);
    if (!there) continue;
    expect(there.running, `${name} runs on the service`).toBe(active);
    const waiting = pendingSync.includes('time') ? (uncountedThere ?? 0) : 0;
    const difference = Math.abs(service.secondsOf(there) + waiting - time);
    expect(difference, `seconds of ${name} on the service`).toBeLessThan(slackSeconds);
  }
}

/** Each timer is there, the one that was started last runs alone, and no time is lost or counted twice. */
export function expectAllKept(
  { page, service }: PlayedWorld,
  { names, running, seconds }: Expectation,
  slackSeconds: number,
): void {
  const { timers } = page.store;
  expect(namesOf(timers)).toEqual([...names].sort());
  expect(namesOf(timers.filter(({ active }) => active))).toEqual(running ? [running] : []);
  for (const name of new Set([...names, ...seconds.keys()])) {
    const logs = service.logs.filter(({ taskId }) => taskId === Number(name));
    const logged = service.loggedSecondsOf(name);
    const total = logged + (page.named(name)?.time ?? 0);
    const difference = Math.abs(total - (seconds.get(name) ?? 0));
    expect(difference, `seconds of ${name}, logged or not`).toBeLessThan(
      slackSeconds + SECONDS_PER_LOG * logs.length,
    );
  }
}
