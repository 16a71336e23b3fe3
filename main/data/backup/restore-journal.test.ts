import { mkdir, mkdtemp, readdir, rm, writeFile } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';

import type * as BusyFiles from '@main/shared/files/busy-files';
import { afterEach, beforeEach, expect, it, vi } from 'vitest';

import { RestoreJournal } from './restore-journal';

/** Renames of data that fail, counted from 1. */
const disk = vi.hoisted(() => ({ renames: 0, failing: [] as number[] }));
vi.mock('@main/shared/files/busy-files', async (importOriginal) => {
  const files = await importOriginal<typeof BusyFiles>();
  return {
    ...files,
    renameBlocking(from: string, to: string) {
      const isJournal = from.endsWith('.tmp');
      if (isJournal) return files.renameBlocking(from, to);
      disk.renames += 1;
      if (disk.failing.includes(disk.renames)) throw new Error(`rename ${disk.renames}`);
      files.renameBlocking(from, to);
    },
  };
});

let root: string;

beforeEach(async () => {
  disk.renames = 0;
  root = await mkdtemp(join(tmpdir(), 'journal-'));
  await mkdir(join(root, 'staging'));
  for (const name of ['a', 'b', 'staging/a', 'staging/b']) await writeFile(join(root, name), name);
});
afterEach(() => rm(root, { recursive: true, force: true }));

// Four renames swap both files; the fifth is the first that puts something back.
it.each([
  { failing: [4], left: ['a', 'b'], rollbackFailures: [], why: 'all is as it was' },
  {
    failing: [4, 5],
    left: ['a'],
    rollbackFailures: [{ error: 'Error: rename 5' }],
    why: 'a file is missing, and the next restore may go on',
  },
])('after renames $failing failed $why', async ({ failing, left, rollbackFailures }) => {
  disk.failing = failing;
  const journal = new RestoreJournal(root);
  const units = ['a', 'b'].map((name) => ({ root, name, staged: join(root, 'staging', name) }));
  await expect(journal.swap(units)).rejects.toMatchObject({
    message: 'rename 4',
    rollbackFailures,
  });
  expect((await readdir(root)).filter((name) => /^[ab]$/.test(name))).toEqual(left);
  expect(journal.read()?.rollbackFailed).toBe(rollbackFailures.length > 0 ? true : undefined);
  // The next start leaves it to the user, who was told where the data is.
  expect(journal.finishSwap()).toBe(false);
});
