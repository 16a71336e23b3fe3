import { build } from 'esbuild';
import path from 'node:path';
import { pathToFileURL } from 'node:url';
import { root } from '../../scripts/paths';
import type { Figure } from './figures';

const runFile = path.join(root, 'node_modules/.cache/bench-guesses/run.mjs');

/** Built as it ships: run from its source, each small function costs a multiple. */
export default async function measureGuesses(): Promise<Figure[]> {
  await build({
    absWorkingDir: root,
    entryPoints: ['dev/bench/guesses-run.ts'],
    outfile: runFile,
    bundle: true,
    platform: 'node',
    format: 'esm',
  });
  const run = (await import(pathToFileURL(runFile).href)) as { measureGuesses(): Figure[] };
  return run.measureGuesses();
}
