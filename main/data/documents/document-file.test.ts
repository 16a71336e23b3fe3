import type * as Files from 'node:fs/promises';
import { mkdtemp, readFile, rm } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';

import { expect, it, vi } from 'vitest';

import { DocumentFile } from './document-file';

const disk = vi.hoisted(() => ({ isFull: false }));
vi.mock('node:fs/promises', async (importOriginal) => {
  const files = await importOriginal<typeof Files>();
  return {
    ...files,
    async appendFile(path: string, text: string) {
      await files.appendFile(path, disk.isFull ? text.slice(0, text.length / 2) : text);
      if (disk.isFull) throw new Error('ENOSPC');
    },
  };
});

it('leaves nothing of a change that met a full disk', async () => {
  const folder = await mkdtemp(join(tmpdir(), 'document-file-'));
  try {
    const file = new DocumentFile(join(folder, 'timer.db'));
    await file.read(() => undefined);
    await file.append(['{"_id":"é"}']);
    disk.isFull = true;
    await expect(file.append(['{"_id":"b"}', '{"_id":"c"}'])).rejects.toThrow('ENOSPC');
    disk.isFull = false;
    await file.append(['{"_id":"d"}']);
    expect(await readFile(file.path, 'utf8')).toBe('{"_id":"é"}\n{"_id":"d"}\n');
  } finally {
    await rm(folder, { recursive: true, force: true });
  }
});
