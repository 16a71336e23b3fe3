import { log } from '@main/shared/logger';
import { beforeEach, expect, it, vi } from 'vitest';

import { MemoryBackfill } from './memory-backfill';
import type { PipelineData } from './pipeline-data';

vi.mock('@main/shared/logger', () => ({ log: vi.fn() }));
vi.mock('node:timers/promises', () => ({ setTimeout: () => Promise.resolve() }));

const dayOf = (day: number): string => `2026-03-${String(day).padStart(2, '0')}`;
const dates = Array.from({ length: 30 }, (_, index) => dayOf(index + 1));

const backfilled = new Set<string>();
const data = {
  getSuggestedLogs: () =>
    Promise.resolve([
      ...dates.map((date) => ({ date, projectId: 1 })),
      { date: dayOf(31), projectId: null },
    ]),
  projectGuess: {
    isBackfilled: (account: string) => backfilled.has(account),
    markBackfilled: (account: string) => void backfilled.add(account),
  },
  // What the backfill uses of it.
} as unknown as PipelineData;

beforeEach(() => backfilled.clear());

it('looks once through the newest days with projects, but not the one just built', async () => {
  const rememberDay = vi.fn((_date: string) => Promise.resolve());
  const backfill = new MemoryBackfill({ data, rememberDay });
  backfill.start('account-1', dayOf(30));
  backfill.start('account-1', dayOf(30));
  await vi.waitFor(() => expect(backfilled.has('account-1')).toBe(true));
  backfill.start('account-1', dayOf(30));
  const looked = rememberDay.mock.calls.map(([date]) => date);
  expect(looked).toEqual(dates.slice(8, 29).reverse());
});

it('begins again after a failure', async () => {
  const rememberDay = vi.fn(() => Promise.resolve());
  rememberDay.mockRejectedValueOnce(new Error('The disk is away'));
  const backfill = new MemoryBackfill({ data, rememberDay });
  backfill.start('account-1', dayOf(30));
  await vi.waitFor(() => expect(log).toHaveBeenCalled());
  expect(backfilled.size).toBe(0);
  await vi.waitFor(() => {
    backfill.start('account-1', dayOf(30));
    expect(backfilled.has('account-1')).toBe(true);
  });
});
