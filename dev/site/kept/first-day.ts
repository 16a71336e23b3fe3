import { seedInstallations } from '../seed';
import type { Contents } from '../world/contents';
import type { Installation } from '../world/records';
import { installationsOf } from './world-text';

/** Seeded times lie around the first seeding's "now": a minute more is no difference to anybody. */
const GOOD_FOR_MS = 60_000;

const seeded = new WeakMap<Contents, { at: number; text: string }>();

/** The first day again and again, as tests need it: reading it takes a sixth of the seeding. */
export function firstDay(now: Date, contents: Contents): Installation[] {
  const kept = seeded.get(contents);
  const age = now.getTime() - (kept?.at ?? -Infinity);
  if (kept && age >= 0 && age < GOOD_FOR_MS) return installationsOf(kept.text);
  const installations = seedInstallations(now, contents);
  seeded.set(contents, { at: now.getTime(), text: JSON.stringify(installations) });
  return installations;
}
