import { statfs } from 'node:fs/promises';
import { expect, it, vi } from 'vitest';
import { isDiskFull } from './free-space';

vi.mock('node:fs/promises', () => ({ statfs: vi.fn() }));

const MIB = 1_048_576;

it.each([
  ['that has just refused a piece of 2 MiB', { blocks: 64, bavail: 2 }, true],
  ['with room', { blocks: 64, bavail: 8 }, false],
  ['that doesn’t tell its size', { blocks: 0, bavail: 0 }, false],
])('knows whether a disk is full: one %s', async (_what, disk, isFull) => {
  vi.mocked(statfs).mockResolvedValue({ ...disk, bsize: MIB } as never);
  expect(await isDiskFull('folder')).toBe(isFull);
});
