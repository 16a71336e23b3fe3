import { createRequire } from 'node:module';
import { buildRun } from './build-run';
import type * as Run from './day-timeline-run';
import type { Figure } from './figures';

const require = createRequire(import.meta.url);

/** The busiest day that a person can have. */
export default async function measureDayTimeline(): Promise<Figure[]> {
  const run = require(await buildRun('day-timeline-run')) as typeof Run;
  return run.measureDayTimeline();
}
