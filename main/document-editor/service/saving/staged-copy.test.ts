import { tmpdir } from 'node:os';
import { expect, it, vi } from 'vitest';

import { failureSentence } from '../failures';
import { QUICK } from '../testing-account';
import { stageCopy } from './staged-copy';

vi.mock('node:fs/promises', async (original) => ({
  ...(await original<object>()),
  copyFile: () => Promise.reject(Object.assign(new Error(), { code: 'ENOSPC' })),
}));

it('blames a full disk, not the file', async () => {
  const source = { path: import.meta.filename, restingAt: null };
  const failure = await stageCopy(tmpdir(), source, QUICK).catch((error: unknown) => error);
  expect(failureSentence(failure)).toBe('This computer is out of disk space.');
});
