import type * as FileSystem from 'node:fs';
import { mkdir, mkdtemp, readdir, readFile, rm, stat, writeFile } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';

import { afterEach, beforeEach, expect, it, vi } from 'vitest';

import { writeStateFile, writeStateFileSync } from './state-file';

const busy = vi.hoisted(() => ({ times: 0 }));
/** As a virus scanner holds a file on Windows. */
const refuse = (): void => {
  if (busy.times === 0) return;
  busy.times--;
  throw Object.assign(new Error('busy'), { code: 'EBUSY' });
};
vi.mock('node:fs', async (original) => {
  const fs = await original<typeof FileSystem>();
  const renameSync: typeof fs.renameSync = (from, to) => (refuse(), fs.renameSync(from, to));
  return { ...fs, renameSync };
});

let folder: string;
let path: string;

beforeEach(async () => {
  folder = await mkdtemp(join(tmpdir(), 'state-file-'));
  path = join(folder, 'state.json');
  await writeFile(path, 'former', { mode: 0o644 });
});
afterEach(() => rm(folder, { recursive: true, force: true }));

const text = (name = 'state.json'): Promise<string> => readFile(join(folder, name), 'utf8');

it('replaces the file and gives it the mode, leaving nothing beside it', async () => {
  await writeStateFile(path, 'new', { mode: 0o600 });
  expect(await text()).toBe('new');
  expect(await readdir(folder)).toEqual(['state.json']);
  if (process.platform !== 'win32') expect((await stat(path)).mode & 0o777).toBe(0o600);
});

it('keeps the former text when the new one can not be written, unless it may write directly', async () => {
  const temporaryPath = join(folder, 'missing', 'state.json');
  await expect(writeStateFile(path, 'new', { temporaryPath })).rejects.toThrow('ENOENT');
  expect(await text()).toBe('former');
  await writeStateFile(path, 'new', { temporaryPath, writeDirectlyOnFailure: true });
  expect(await text()).toBe('new');
});

it('keeps the former text as a backup when it writes at once', async () => {
  writeStateFileSync(path, 'new', { keepBackup: true });
  expect([await text(), await text('state.json.bak')]).toEqual(['new', 'former']);

  const onBackupFailure = vi.fn();
  await rm(`${path}.bak`);
  await mkdir(`${path}.bak`);
  writeStateFileSync(path, 'newer', { keepBackup: true, onBackupFailure });
  expect(onBackupFailure).toHaveBeenCalledOnce();
  expect(await text()).toBe('newer');
});

it('removes the half-made copy when a write at once fails', async () => {
  await rm(path);
  await mkdir(join(path, 'inside'), { recursive: true });
  expect(() => writeStateFileSync(path, 'new')).toThrow();
  expect(await readdir(folder)).toEqual(['state.json']);
});

it('waits for a busy file in its last write, and leaves it to the next one before', async () => {
  busy.times = 2;
  writeStateFileSync(path, 'last', { isLast: true });
  expect(await text()).toBe('last');
  busy.times = 1;
  expect(() => writeStateFileSync(path, 'newer')).toThrow('busy');
  expect(await text()).toBe('last');
});
