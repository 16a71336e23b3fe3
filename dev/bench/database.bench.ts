import { readFileSync, writeFileSync } from 'node:fs';
import { mkdtemp, rm } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { DocumentDatabase } from '@main/data/documents/document-database';
import { documentLines } from './big-database';
import { median, type Figure } from './figures';
import { timed } from './timed';

const DOCUMENTS = 100_000;
const ROUNDS = 5;
const SAVES = 500;

/** The least that a load with its rewrite can cost. */
function plainRoundTrip(from: string, to: string): number {
  const start = performance.now();
  const documents = readFileSync(from, 'utf8')
    .split('\n')
    .filter((line) => line !== '')
    .map((line): unknown => JSON.parse(line));
  writeFileSync(to, `${documents.map((document) => JSON.stringify(document)).join('\n')}\n`);
  return performance.now() - start;
}

async function saveOneTimer(database: DocumentDatabase, save: number): Promise<number> {
  const start = performance.now();
  await database.update({ type: 'timer', _id: 'timer-0' }, { $set: { time: save } });
  return performance.now() - start;
}

export default async function measureDatabase(): Promise<Figure[]> {
  const folder = await mkdtemp(join(tmpdir(), 'database-bench-'));
  try {
    const path = join(folder, 'timer.db');
    const plainTimes: number[] = [];
    const loads: { total: number; longest: number }[] = [];
    let full = new DocumentDatabase(path, { indexes: ['type', 'date'] });
    for (let round = 0; round < ROUNDS; round += 1) {
      writeFileSync(path, documentLines(DOCUMENTS));
      plainTimes.push(plainRoundTrip(path, join(folder, 'plain.db')));
      full = new DocumentDatabase(path, { indexes: ['type', 'date'] });
      loads.push(await timed(() => full.open()));
    }

    const empty = new DocumentDatabase(join(folder, 'empty.db'), { indexes: ['type', 'date'] });
    await empty.open();
    await empty.insert([
      { _id: 'timer-0', type: 'timer', ...(await full.find({ _id: 'timer-0' }))[0] },
    ]);
    const inFull: number[] = [];
    const inEmpty: number[] = [];
    for (let save = 0; save < SAVES; save += 1) {
      inFull.push(await saveOneTimer(full, save));
      inEmpty.push(await saveOneTimer(empty, save));
    }

    const load = median(loads.map(({ total }) => total));
    return [
      { name: `open ${DOCUMENTS} documents`, value: load, unit: 'ms' },
      {
        name: 'open, against reading and writing the plain lines',
        value: load / median(plainTimes),
        unit: 'times',
        limit: 3,
      },
      {
        name: 'longest hold-up of other work while opening',
        value: median(loads.map(({ longest }) => longest)),
        unit: 'ms',
        limit: 50,
      },
      { name: 'save one timer', value: median(inFull), unit: 'ms' },
      {
        name: 'save one timer, against an empty database',
        value: median(inFull) / median(inEmpty),
        unit: 'times',
        limit: 1.5,
      },
    ];
  } finally {
    await rm(folder, { recursive: true, force: true });
  }
}
