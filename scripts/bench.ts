import { readdirSync } from 'node:fs';
import path from 'node:path';
import { pathToFileURL } from 'node:url';
import type { Figure } from '@dev/bench/figures';
import { buildApp } from './build-app';
import { root } from './paths';

const folder = path.join(root, 'dev/bench');
const ENDING = '.bench.ts';
const wanted = process.argv.slice(2);
const names = readdirSync(folder)
  .filter((file) => file.endsWith(ENDING))
  .map((file) => path.basename(file, ENDING))
  .filter((name) => wanted.length === 0 || wanted.includes(name));

await buildApp();
let missed = 0;
for (const name of names) {
  const module = (await import(pathToFileURL(path.join(folder, `${name}${ENDING}`)).href)) as {
    default: () => Promise<Figure[]>;
  };
  console.log(`\n${name}`);
  for (const figure of await module.default()) {
    const isMissed = figure.limit !== undefined && figure.value > figure.limit;
    if (isMissed) missed += 1;
    const limit =
      figure.limit === undefined ? '' : `  (at most ${figure.limit}${isMissed ? ', MISSED' : ''})`;
    console.log(`  ${figure.name}: ${round(figure.value)} ${figure.unit}${limit}`);
  }
}
process.exit(missed > 0 ? 1 : 0);

function round(value: number): number {
  return Number(value.toPrecision(3));
}
