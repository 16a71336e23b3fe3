import { expect, it, vi } from 'vitest';
import type { RunningApp } from '../running-app';
import { keepHouse } from './housekeeping';

vi.mock('./start-up-settles', () => ({ whenStartupSettles: async () => 'shown' }));
vi.mock('@main/data/backup', () => ({ removeRestoreLeftovers: async () => {} }));

it.each([
  ['all accounts are known', true],
  ['a damaged file may hold another one', false],
])('ends sessions without an account only when %s', async (_case, knowsAll) => {
  const accounts = [{ uuid: 'known' }];
  const removeOrphanedSessions = vi.fn(async () => {});
  const running = {
    logger: { log: vi.fn() },
    dataManager: {
      knowsAllAccounts: async () => knowsAll,
      getAccounts: async () => accounts,
      ensureRawEventsMigrated: async () => ({ status: 'done' }),
      compact: async () => {},
    },
    sessionManager: { removeOrphanedSessions },
  };
  await keepHouse(running as unknown as RunningApp, { cleansActivity: false });
  expect(removeOrphanedSessions.mock.calls).toEqual(knowsAll ? [[accounts]] : []);
});
