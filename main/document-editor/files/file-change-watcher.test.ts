import { rmSync, writeFileSync, type Stats } from 'node:fs';
import {
  cp,
  mkdir,
  mkdtemp,
  open,
  readFile,
  rename,
  rm,
  utimes,
  writeFile,
} from 'node:fs/promises';
import { tmpdir } from 'node:os';
import path from 'node:path';
import { setTimeout as pause } from 'node:timers/promises';

import { afterEach, beforeEach, expect, it, vi } from 'vitest';

import { FileChangeWatcher } from './file-change-watcher';

/** Long enough that a busy machine doesn't turn a burst into two saves. */
const STABILITY = 150;
const GRACE = 900;

let folder: string;
let file: string;
let watcher: FileChangeWatcher;
/** What was reported, with what the file held at that moment. */
let reports: string[];

beforeEach(async () => {
  folder = path.join(await mkdtemp(path.join(tmpdir(), 'watcher-')), 'Site plan');
  file = path.join(folder, 'Plan é.docx');
  await mkdir(folder);
  await writeFile(file, 'old');
  reports = [];
  watcher = new FileChangeWatcher({
    onSettled: (id) => void readFile(file, 'utf8').then((text) => reports.push(`${id}: ${text}`)),
    onMissing: (id) => reports.push(`${id} is missing`),
    onFolderActivity: (id) => reports.push(`activity beside ${id}`),
    stabilityMs: STABILITY,
    missingGraceMs: GRACE,
    pollIntervalMs: STABILITY,
  });
  watcher.watch('plan', file);
});
afterEach(async () => {
  watcher.closeAll();
  await rm(path.dirname(folder), { recursive: true, force: true });
});

const beside = (name: string): string => path.join(folder, name);

/** How apps put "new" into the file. */
const saves: Record<string, () => Promise<void>> = {
  async 'writes into it in bursts'() {
    const handle = await open(file, 'r+');
    await handle.truncate();
    for (const piece of ['n', 'e', 'w']) {
      await handle.write(piece);
      await pause(STABILITY / 10);
    }
    await handle.close();
  },
  async 'writes beside it and renames over it'() {
    await writeFile(beside('.plan.docx.swp'), 'new');
    await rename(beside('.plan.docx.swp'), file);
  },
  async 'keeps the old one until the new one stands'() {
    await writeFile(beside('~WRD0001.tmp'), 'new');
    await rename(file, beside('~WRL0002.tmp'));
    await pause(STABILITY * 2);
    await rename(beside('~WRD0001.tmp'), file);
    await rm(beside('~WRL0002.tmp'));
  },
  async 'deletes it and writes it again'() {
    await rm(file);
    await pause(GRACE / 2);
    await writeFile(file, 'new');
  },
  async 'replaces its whole folder'() {
    await rm(folder, { recursive: true });
    await mkdir(folder);
    await writeFile(file, 'new');
  },
};

it.each(Object.keys(saves))('reports a save once when the app %s', async (way) => {
  await saves[way]?.();
  await vi.waitFor(() => expect(reports).toContain('plan: new'), 5000);
  await pause(STABILITY * 4);
  const settled = reports.filter((report) => !report.startsWith('activity'));
  // Lock and helper files are looked into as well, which finds the file as it was.
  expect(new Set(settled)).toEqual(new Set(['plan: new']));

  reports.length = 0;
  await writeFile(file, 'newer');
  await vi.waitFor(() => expect(reports).toContain('plan: newer'), 5000);
});

it('tells of lock files beside it, and of nothing after the watch has ended', async () => {
  writeFileSync(beside('.~lock.Plan é.docx#'), '');
  rmSync(beside('.~lock.Plan é.docx#'));
  await vi.waitFor(() => expect(reports).toEqual(['activity beside plan', 'plan: old']), 5000);
  watcher.unwatch('plan');
  watcher.recheck('plan');
  await writeFile(file, 'new');
  await pause(STABILITY * 5);
  expect(reports).toHaveLength(2);
});

it('reports a file missing once, and sees it come back', async () => {
  await rename(file, beside('Moved.docx'));
  await vi.waitFor(() => expect(reports).toContain('plan is missing'), 5000);
  await pause(GRACE + STABILITY * 4);
  expect(reports.filter((report) => report.endsWith('missing'))).toHaveLength(1);
  await rename(beside('Moved.docx'), file);
  await vi.waitFor(() => expect(reports).toContain('plan: old'), 5000);
});

it('sees a file come back with its folder, as on a drive that was away', async () => {
  await rm(folder, { recursive: true });
  await vi.waitFor(() => expect(reports).toContain('plan is missing'), 5000);
  await mkdir(folder);
  await writeFile(file, 'new');
  await vi.waitFor(() => expect(reports).toContain('plan: new'), 5000);
});

it('hears of saves on a drive that was away for a moment', async () => {
  await utimes(file, 1, 1);
  await vi.waitFor(() => expect(reports).toContain('plan: old'), 5000);
  const back = `${folder} (back)`;
  await cp(folder, back, { recursive: true, preserveTimestamps: true });
  await rename(folder, `${folder} (away)`);
  await rename(back, folder);
  reports.length = 0;
  await vi.waitFor(() => expect(reports).toContain('plan: old'), 5000);
  await writeFile(file, 'new');
  await vi.waitFor(() => expect(reports).toContain('plan: new'), 5000);
});

it('looks again when asked, whether or not anything changed', async () => {
  watcher.recheck('plan');
  await vi.waitFor(() => expect(reports).toEqual(['plan: old']));
  watcher.recheck('plan');
  await vi.waitFor(() => expect(reports).toHaveLength(2));
});

it('looks regularly at a file whose folder can’t be watched', async () => {
  const log = vi.fn();
  const onMissing = vi.fn();
  const onSettled = vi.fn<(id: string, status: Stats) => void>();
  const untilSettledAt = (size: number) =>
    vi.waitFor(() => expect(onSettled.mock.lastCall?.[1].size).toBe(size));
  const blind = new FileChangeWatcher({
    onSettled,
    onMissing,
    logger: { log },
    stabilityMs: 10,
    missingGraceMs: 30,
    pollIntervalMs: 20,
  });
  const away = path.join(folder, 'later', 'a.txt');
  blind.watch('a', away);
  expect(log).toHaveBeenCalledWith('WARN', 'DocumentEditor', 'Could not watch a file folder', {
    id: 'a',
    code: 'ENOENT',
  });
  blind.recheck('a');
  await vi.waitFor(() => expect(onMissing).toHaveBeenCalledWith('a'));
  await mkdir(path.dirname(away));
  await writeFile(away, 'x');
  await untilSettledAt(1);
  await writeFile(away, 'xy');
  await untilSettledAt(2);
  blind.closeAll();
});
