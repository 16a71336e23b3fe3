import { afterEach, beforeEach, it, onTestFinished, vi } from 'vitest';
import { createHurriedPerson, type Kind } from './testing/hurried-person';
import { openPlayedWorld } from './testing/played-world';
import { randomFrom } from './testing/random';
import { expectAllKept, expectOneOfEach, expectSameOnService } from './testing/what-holds';

/*
 * In each world somebody presses whatever comes to mind, while the service takes up to three seconds each way. Whoever
 * changes the timers plays more of them, at most 1,000 at a time:
 *
 *   SEEDS=1-1000 KINDS=log,add,switch,restart npx vitest run renderer/shared/timers/hurried-people.test.ts
 *
 * TRACE=1 tells what happens. No fault are worlds in which the app "restarts" with `isSaved: false`, before the service
 * has answered.
 *
 * Known, and left as it is: somebody comes back to an account whose timer has run on at the service, and before that
 * tells of it, starts a local one and stops it again (460, 2027, 3536 and 3951 of the usual kinds), or logs it (1501).
 */
const { SEEDS = '1-100', KINDS = 'log,add,switch' } = process.env;
const [first = 1, last = first] = SEEDS.split('-').map(Number);
const seeds = Array.from({ length: last - first + 1 }, (_, index) => first + index);
const worlds = seeds.map((seed): [number, string] => [seed, KINDS]);
if (!process.env.KINDS) {
  for (const seed of seeds.slice(0, 40)) worlds.push([seed, 'type,elsewhere,away,sync']);
}

const ACTS = 14;
/** The service counts from its own start and end of a run. */
const SLACK_PER_ACT = 1.5;

beforeEach(() => {
  vi.useFakeTimers({ now: Date.parse('2027-03-04T10:00:00Z') });
  // The app tells what the service refuses.
  vi.spyOn(console, 'error').mockImplementation(() => {});
});
afterEach(() => {
  vi.useRealTimers();
  vi.restoreAllMocks();
});

it.each(worlds)('keeps up with hurried people: %i, %s', async (seed, happens) => {
  const kinds = new Set(happens.split(',') as Kind[]);
  const random = randomFrom(seed * 7919);
  const slowestMs = [100, 800, 3000][random(3)] ?? 0;
  const world = await openPlayedWorld({ random, slowestMs, runsMany: random(2) === 0 });
  onTestFinished(() => world.page.close());
  const person = createHurriedPerson(world, kinds, random);
  world.line.isBad = kinds.has('lossy');
  for (let act = 0; act < ACTS; act += 1) await person.act();

  if (kinds.has('lossy')) {
    // What got lost nobody can count. The line is mended, and both sides come to the same again.
    world.line.isBad = false;
    world.reconnect();
    await person.pass(300_000);
    expectOneOfEach(world);
    expectSameOnService(world, 6 + (3 * slowestMs) / 1000);
    return;
  }
  await person.pass(120_000);
  const slackSeconds = 3 + (ACTS * SLACK_PER_ACT * slowestMs) / 1000;
  expectAllKept(world, person.expected(), slackSeconds);
  expectSameOnService(world, slackSeconds);
});
