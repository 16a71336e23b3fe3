import { readFileSync, writeFileSync } from 'node:fs';
import { mkdtemp, rm } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { pathToFileURL } from 'node:url';

import { DocumentDatabase } from '@main/data/documents/document-database';

interface Figure {
  name: string;
  value: number;
  unit: string;
  limit?: number;
}

const DOCUMENTS = 100_000;
const ROUNDS = 5;
const SAVES = 500;

/** What years of use leave in "timer.db": many timers and the Time Assistant's decisions. */
export function documentLines(count: number): string {
  const lines: string[] = [];
  for (let index = 0; index < count; index += 1) {
    const day = `2026-${String((index % 12) + 1).padStart(2, '0')}-${String((index % 28) + 1).padStart(2, '0')}`;
    const document =
      index % 2 === 0
        ? {
            _id: `timer-${index}`,
            type: 'timer',
            uuid: 'b0a1c2d3-0000-4000-8000-000000000001',
            name: `Review the layout of page ${index}`,
            project: 'Website',
            tasklist: 'Design',
            task: `Page ${index}`,
            projectId: index,
            taskId: index * 3,
            company: 'Northwind',
            time: index % 28_800,
            startedAt: `${day}T09:00:00.000Z`,
            description: 'Checked spacing, contrast and the order of the fields.',
            pendingSync: [],
          }
        : {
            _id: `state-${index}`,
            type: 'suggestedLogState',
            id: `block-${index}`,
            accountUuid: 'b0a1c2d3-0000-4000-8000-000000000001',
            date: day,
            startTime: 1_760_000_000_000 + index * 60_000,
            status: index % 3 === 0 ? 'logged' : 'dismissed',
            description: 'Editor, browser and mail',
          };
    lines.push(JSON.stringify(document));
  }
  return `${lines.join('\n')}\n`;
}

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

/** Runs a task and answers how long it took and the longest time that nothing else could run. */
async function timed(task: () => Promise<unknown>): Promise<{ total: number; longest: number }> {
  const start = performance.now();
  let last = start;
  let longest = 0;
  const beat = setInterval(() => {
    const now = performance.now();
    longest = Math.max(longest, now - last);
    last = now;
  }, 1);
  await task();
  const end = performance.now();
  clearInterval(beat);
  return { total: end - start, longest: Math.max(longest, end - last) };
}

function median(values: number[]): number {
  return values.toSorted((a, b) => a - b)[Math.floor(values.length / 2)] ?? NaN;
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

if (process.argv[1] && import.meta.url === pathToFileURL(process.argv[1]).href) {
  console.table(await measureDatabase());
}
