import { takePendingRestore } from '@main/data/backup';
import { finishQuit } from '@main/support/updater';
import { app } from 'electron';
import { tabWindowOf } from '../main-windows';
import type { RunningApp } from '../running-app';
import { writeAtSessionEnd } from '@main/shared/session-end';
import { withinTime } from '@main/shared/time-limit';

const COOKIES_LIMIT_MS = 1000;

/** Holds the first quit back until everything is saved; the one that follows passes. */
export function installQuitSequence(
  running: RunningApp,
  cleanupBeforeQuit: () => Promise<void>,
): { isUnderWay: () => boolean } {
  let state: 'running' | 'cleaning-up' | 'released' = 'running';

  /** Saves the tabs, which the clean-up takes away, and answers the accounts that have some. */
  function saveTabs(): string[] {
    const { logger, tabWindowManager, tabStateManager } = running;
    try {
      const hasTabs = tabWindowOf(running) !== null && tabWindowManager !== null;
      if (hasTabs) {
        logger.log('INFO', 'Main', 'Saving the tab state from the live tab views');
        tabWindowManager.saveTabStateFromBrowserViews();
      }
      tabStateManager.flushSync();
      return hasTabs ? tabWindowManager.accountsWithTabs() : [];
    } catch (error) {
      // The rest of the app still has to save.
      logger.log('ERROR', 'Main', 'The tabs could not be saved', { error: String(error) });
      return [];
    }
  }

  writeAtSessionEnd('tabs', saveTabs);

  async function quit(): Promise<void> {
    const { logger, sessionManager } = running;
    logger.log('INFO', 'App', 'Application quitting, running cleanup');
    const accounts = saveTabs();
    await cleanupBeforeQuit().catch((error: unknown) =>
      logger.log('ERROR', 'Cleanup', 'The clean-up failed', { error: String(error) }),
    );
    const flushed = Promise.all(accounts.map((accountUuid) => sessionManager.flush(accountUuid)));
    await withinTime(flushed, COOKIES_LIMIT_MS);

    const restore = takePendingRestore();
    // Starts the app again and ends this process.
    if (restore) return restore.commit();
    state = 'released';
    finishQuit();
  }

  app.on('before-quit', (event) => {
    if (state === 'released') return;
    event.preventDefault();
    if (state === 'cleaning-up') return;
    state = 'cleaning-up';
    quit().catch((error: unknown) => {
      // Held back for good, the app could neither be used nor started again.
      running.logger.log('ERROR', 'App', 'The quit failed', { error: String(error) });
      running.logger.flushSync();
      app.exit(1);
    });
  });
  return { isUnderWay: () => state !== 'running' };
}
