import { removeRestoreLeftovers } from '@main/data/backup';
import { primaryWindow } from '../main-windows';
import type { RunningApp } from '../running-app';
import { whenStartupSettles } from './start-up-settles';

/** Some people never quit, and each connection with the service writes every timer again. */
const INTERVAL_MS = 12 * 60 * 60 * 1000;

/** Work that can wait until the start is over. */
export async function keepHouse(
  running: RunningApp,
  { cleansActivity }: { cleansActivity: boolean },
): Promise<void> {
  const { logger, dataManager } = running;
  await whenStartupSettles(() => primaryWindow(running));

  const startedAt = Date.now();
  await removeRestoreLeftovers().catch((error: unknown) => {
    const data = { error: String(error) };
    logger.log('WARN', 'Backup', 'Could not remove restore leftovers', data);
  });

  await endSessionsWithoutAccount(running).catch((error: unknown) => {
    const data = { error: String(error) };
    logger.log('WARN', 'Accounts', 'Could not look for sessions without an account', data);
  });

  const outcome = await dataManager.ensureRawEventsMigrated();
  const hasFailed = outcome.status === 'failed';
  const level = !hasFailed ? 'INFO' : outcome.repeated ? 'WARN' : 'ERROR';
  logger.log(level, 'DataManager', 'Raw events store checked', {
    ...outcome,
    elapsedMs: Date.now() - startedAt,
  });

  const cleanUp = (): void => {
    dataManager.compact().catch((error: unknown) => {
      logger.log('ERROR', 'DataManager', 'Could not be compacted', { error: String(error) });
    });
    if (!cleansActivity) return;
    running.timeAssistantService?.cleanupOldData().catch((error: unknown) => {
      const data = { error: String(error) };
      logger.log('ERROR', 'TimeAssistant', 'Retention cleanup failed', data);
    });
  };
  cleanUp();
  setInterval(cleanUp, INTERVAL_MS).unref();
}

async function endSessionsWithoutAccount({
  dataManager,
  sessionManager,
}: RunningApp): Promise<void> {
  if (!(await dataManager.knowsAllAccounts())) return;
  await sessionManager.removeOrphanedSessions(await dataManager.getAccounts());
}
