import { createRequire } from 'node:module';
import { buildRun } from './build-run';
import type * as Run from './guesses-run';
import type { Figure } from './figures';

const require = createRequire(import.meta.url);

export default async function measureGuesses(): Promise<Figure[]> {
  const run = require(await buildRun('guesses-run')) as typeof Run;
  return run.measureGuesses();
}
