import type * as Files from 'node:fs/promises';
import { mkdtemp, readdir, readFile, rm, utimes, writeFile } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';

import { afterEach, beforeEach, expect, it, vi } from 'vitest';

import { DocumentDatabase } from '../../documents/document-database';
import { removeLeftoverCopies } from '../leftover-copies';
import { RawEventStore } from '../raw-event-store';
import { migrateRawEvents, type RawEventMove, type RawEventMoveResult } from './migrate-raw-events';

const disk = vi.hoisted(() => ({ copyError: '' }));
vi.mock('node:fs/promises', async (importOriginal) => {
  const files = await importOriginal<typeof Files>();
  return {
    ...files,
    async copyFile(from: string, to: string) {
      if (disk.copyError) throw Object.assign(new Error('no copy'), { code: disk.copyError });
      await files.copyFile(from, to);
    },
  };
});

const DAY = 86_400_000;
const NOW = Date.UTC(2026, 2, 10, 12, 30, 5);

let folder: string;
let timerDb: DocumentDatabase;
let rawStore: RawEventStore;

beforeEach(async () => {
  disk.copyError = '';
  folder = await mkdtemp(join(tmpdir(), 'move-'));
  timerDb = new DocumentDatabase(join(folder, 'timer.db'));
  rawStore = new RawEventStore(join(folder, 'raw-events'));
  await timerDb.open();
});
afterEach(() => rm(folder, { recursive: true, force: true }));

const move = (now = NOW, options: Partial<RawEventMove> = {}): Promise<RawEventMoveResult> =>
  migrateRawEvents({
    timerDb,
    rawStore,
    isCurrent: () => true,
    log: () => undefined,
    now: () => now,
    lockRetryDelays: [0, 0],
    ...options,
  });
const addEvents = (...ids: string[]): Promise<unknown> =>
  timerDb.insert(ids.map((_id) => ({ _id, type: 'rawEvent', date: '2026-03-10', ts: 1 })));
const backups = async (): Promise<string[]> =>
  (await readdir(folder)).filter((name) => name.includes('.pre-raw-events.'));

it('records a finished move once, also when there was nothing to move', async () => {
  expect(await move()).toEqual({ moved: 0, backup: null, days: 0, ms: 0 });
  await move(NOW + 1);
  expect(await timerDb.find({ type: 'meta' })).toMatchObject([
    { key: 'rawEventsStore:v1', done: true, finishedAt: NOW, lastMoved: 0 },
  ]);
  expect(await readdir(folder)).toEqual(['timer.db']);
});

it('moves events in batches, leaves out blank ones, and keeps the two newest backups', async () => {
  const stamps = ['20240101-000000', '20250101-000000', '20260101-000000'];
  const names = [...stamps, '20260310-123005'].map(
    (stamp) => `timer.db.pre-raw-events.${stamp}.bak`,
  );
  for (const name of names.slice(0, 3)) await writeFile(join(folder, name), 'old');
  await writeFile(join(folder, `${names[0]}.partial`), 'old');
  await timerDb.insert([{ _id: 'timer', type: 'timer' }]);
  const events = Array.from({ length: 1100 }, (_, index) => ({
    type: 'rawEvent',
    appName: index === 0 ? '' : 'Editor',
    ts: 1,
    ...(index % 2 === 0 && { date: '2026-03-10' }),
  }));
  await timerDb.insert(events);
  await rawStore.cleanBlank(NOW);

  const before = await readFile(timerDb.path, 'utf8');
  const steps: string[] = [];
  const backup = join(folder, names[3] ?? '');
  expect(await move(NOW, { afterStep: (step) => steps.push(step) })).toEqual({
    moved: 1100,
    backup,
    backupReused: false,
    days: 2,
    ms: 0,
  });
  expect(steps.join(' ')).toBe('backup copy copy copy copy verify flush drop record');
  expect(await readFile(backup, 'utf8')).toBe(before);
  expect(await backups()).toEqual(names.slice(2));
  expect((await timerDb.find({})).map(({ type }) => type)).toEqual(['timer', 'meta']);
  expect(await rawStore.find({})).toHaveLength(1099);
});

it('waits longer after each failure, uses its backup again, and starts over for new events', async () => {
  await addEvents('a', 'b');
  const full = vi.spyOn(rawStore, 'insert').mockRejectedValue(new Error('full'));
  const failure = { step: 'copy', failures: 1, retryAt: 'next launch', repeated: false };
  await expect(move()).rejects.toMatchObject({ message: 'full', details: failure });
  const retryAt = new Date(NOW + 1 + DAY).toISOString();
  await expect(move(NOW + 1)).rejects.toMatchObject({
    details: { failures: 2, retryAt, repeated: true },
  });
  const deferred = { deferred: true, failures: 2, retryAt, lastError: 'full', moved: 0 };
  expect(await move(NOW + DAY)).toMatchObject(deferred);
  // A clock that was set back would otherwise stop the move for as long.
  await expect(move(NOW - DAY)).rejects.toMatchObject({ details: { failures: 3 } });
  expect(await backups()).toHaveLength(1);

  full.mockRestore();
  await addEvents('c');
  expect(await move(NOW + 9 * DAY)).toMatchObject({ moved: 3, backupReused: false });
  expect(await readdir(folder)).not.toContain('raw-events-move.json');
});

it('takes an unusable backup again', async () => {
  await addEvents('a');
  const full = vi.spyOn(rawStore, 'insert').mockRejectedValue(new Error('full'));
  await expect(move()).rejects.toThrow('full');
  full.mockRestore();
  for (const name of await backups()) await writeFile(join(folder, name), '');
  expect(await move(NOW + 1000)).toMatchObject({ backupReused: false });
});

it.each([
  { code: 'EBUSY', tries: 3 },
  { code: 'ENOSPC', tries: 1 },
])('tries $tries times to back up on $code and then changes nothing', async ({ code, tries }) => {
  await addEvents('a');
  disk.copyError = code;
  const queued = vi.spyOn(timerDb, 'betweenCommands');
  await expect(move()).rejects.toMatchObject({ code, details: { step: 'backup' } });
  expect(queued).toHaveBeenCalledTimes(tries);
  expect(await timerDb.count({ type: 'rawEvent' })).toBe(1);
});

it('removes old backups and damaged days, by the day that they are of', async () => {
  const bak = 'timer.db.pre-raw-events.20260101-000000.bak';
  const damaged = join(folder, 'damaged');
  await new RawEventStore(damaged).insert([{ _id: 'a', date: '2026-03-01' }]);
  await writeFile(join(damaged, `2026-03-01.db.corrupt-${NOW}`), '');
  await writeFile(join(damaged, `undated.db.corrupt-${NOW}`), '');
  await writeFile(join(folder, bak), '');
  await utimes(join(folder, bak), new Date(NOW), new Date(NOW));
  const folders = { backupDir: folder, corruptDir: damaged };
  expect(await removeLeftoverCopies(folders, { olderThan: NOW - DAY })).toBe(1);
  expect(await removeLeftoverCopies(folders, { olderThan: NOW + 1 })).toBe(2);
  expect(await removeLeftoverCopies({ ...folders, corruptDir: join(folder, 'none') })).toBe(0);
  expect(await readdir(damaged)).toEqual(['2026-03-01.db']);
});
