import { describe, expect, it, vi } from 'vitest';
import { migrateLegacyLogLevels, resolveDefaultLogLevels } from './levels';

it.each([
  { isPackaged: true, variable: undefined, levels: ['INFO', 'WARN', 'ERROR'] },
  { isPackaged: false, variable: undefined, levels: ['DEBUG', 'INFO', 'WARN', 'ERROR'] },
  { isPackaged: true, variable: 'debug', levels: ['DEBUG', 'INFO', 'WARN', 'ERROR'] },
  { isPackaged: false, variable: 'warn', levels: ['WARN', 'ERROR'] },
  { isPackaged: true, variable: 'loud', levels: ['INFO', 'WARN', 'ERROR'] },
])('starts with $levels (packaged: $isPackaged, variable: $variable)', (given) => {
  const environment = { LVDESK_LOG_LEVEL: given.variable };
  expect(resolveDefaultLogLevels({ isPackaged: given.isPackaged, environment })).toEqual(
    given.levels,
  );
});

describe('the stored levels of early builds', () => {
  const everything = ['ERROR', 'DEBUG', 'INFO', 'WARN'];
  const migrate = (settings: Record<string, unknown>, save = vi.fn(() => Promise.resolve())) =>
    migrateLegacyLogLevels({ settings, isPackaged: true, environment: {}, save });

  it.each([
    { stored: everything, after: ['INFO', 'WARN', 'ERROR'] },
    { stored: ['DEBUG', 'ERROR'], after: ['DEBUG', 'ERROR'] },
    { stored: undefined, after: undefined },
  ])('turn from $stored to $after, once', async ({ stored, after }) => {
    const save = vi.fn(() => Promise.resolve());
    const migrated = await migrate({ logLevels: stored }, save);
    expect(migrated).toEqual({ logLevels: after, logLevelsMigratedToInfo: true });
    await migrate({ ...migrated, logLevels: everything }, save);
    expect(save).toHaveBeenCalledTimes(1);
  });

  it('stay for the next start when the save fails', async () => {
    const save = vi.fn(() => Promise.reject(new Error('disk full')));
    expect(await migrate({ logLevels: everything }, save)).toEqual({ logLevels: everything });
  });
});
