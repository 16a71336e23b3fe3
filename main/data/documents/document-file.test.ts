import type * as Files from 'node:fs/promises';
import { mkdtemp, readdir, readFile, rm } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';

import { afterEach, beforeEach, expect, it, vi } from 'vitest';

import { DocumentFile } from './document-file';

const disk = vi.hoisted(() => ({ isFull: false, canCut: true, isThere: true }));
vi.mock('node:fs/promises', async (importOriginal) => {
  const files = await importOriginal<typeof Files>();
  return {
    ...files,
    async appendFile(path: string, text: string) {
      await files.appendFile(path, disk.isFull ? text.slice(0, text.length / 2) : text);
      if (disk.isFull) throw new Error('ENOSPC');
    },
    async access(path: string) {
      if (!disk.isThere) throw new Error('EIO');
      await files.access(path);
    },
    async truncate(path: string, length: number) {
      if (!disk.canCut) throw new Error('EIO');
      await files.truncate(path, length);
    },
  };
});

let folder: string;
let file: DocumentFile;

beforeEach(async () => {
  disk.isThere = true;
  folder = await mkdtemp(join(tmpdir(), 'document-file-'));
  file = new DocumentFile(join(folder, 'timer.db'));
  await file.read(() => true);
});
afterEach(() => rm(folder, { recursive: true, force: true }));

async function appendToFullDisk(...lines: string[]): Promise<void> {
  disk.isFull = true;
  await expect(file.append(lines)).rejects.toThrow('ENOSPC');
  disk.isFull = false;
}

it('leaves nothing of a change that met a full disk', async () => {
  await file.append(['{"_id":"é"}']);
  await appendToFullDisk('{"_id":"b"}', '{"_id":"c"}');
  await file.append(['{"_id":"d"}']);
  expect(await readFile(file.path, 'utf8')).toBe('{"_id":"é"}\n{"_id":"d"}\n');
});

it('takes no further change before half a one could be cut off', async () => {
  await file.append(['{"_id":"a"}']);
  disk.canCut = false;
  await appendToFullDisk('{"_id":"half","text":"long enough to count"}');
  await expect(file.append(['{"_id":"b"}'])).rejects.toThrow('EIO');
  disk.canCut = true;
  await file.append(['{"_id":"c"}']);
  expect(await readFile(file.path, 'utf8')).toBe('{"_id":"a"}\n{"_id":"c"}\n');
});

it('begins no empty file while the disk does not say whether there is one', async () => {
  await file.append(['{"_id":"a"}']);
  disk.isThere = false;
  await expect(file.read(() => true)).rejects.toThrow('EIO');
  disk.isThere = true;
  expect(await readFile(file.path, 'utf8')).toBe('{"_id":"a"}\n');
});

it('reads lines longer than a piece, and characters that lie across two', async () => {
  const written = ['é'.repeat(300_000), 'a', `b${'é'.repeat(200_000)}`, 'c'];
  await file.append(written);
  const read: string[] = [];
  await file.read((line) => read.push(line) > 0);
  expect(read).toEqual(written);
});

it('leaves no half copy on the disk when it can not be written anew', async () => {
  await file.append(['{"_id":"a"}']);
  function* lines(): Iterable<string> {
    yield '{"_id":"a"}';
    throw new Error('ENOSPC');
  }
  await expect(file.rewrite(lines())).rejects.toThrow('ENOSPC');
  expect(await readdir(folder)).toEqual(['timer.db']);
});
