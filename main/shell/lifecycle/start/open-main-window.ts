import { app } from 'electron';
import { capabilitiesFor, DEFAULT_APP_MODE } from '../../app-mode/app-mode';
import type { AppActions } from '../app-actions';
import { settingsOf } from '@main/shared/settings';
import { initialAccountFor } from './initial-account';
import type { RunningApp } from '../running-app';
import type { StoredState } from './stored-state';
import { createIconBadge } from '../icon-badge';

/** Opens the tabbed window on the last account. */
export async function openTabWindow(
  running: RunningApp,
  { settings, accounts }: StoredState,
): Promise<void> {
  const { tabWindowManager: manager, logger } = running;
  if (!manager) return;
  manager.onBadgeCountChanged = createIconBadge(running);
  const account = initialAccountFor(accounts, settings, logger);
  await manager.create(account);

  const { askWhereToSaveDownloads, externalLinkTarget, enableDevTools, dockBadgeCount } =
    settingsOf(settings);
  manager.setAskWhereToSaveDownloads(askWhereToSaveDownloads);
  manager.setExternalLinkTarget(externalLinkTarget);
  if (settings) manager.setEnableDevTools(enableDevTools);
  manager.setBadgeSource(dockBadgeCount);

  const { accountName } = account;
  if (accountName)
    logger.log('INFO', 'TabWindow', 'TabWindow created with account', { accountName });
  else logger.log('INFO', 'TabWindow', 'TabWindow created (no accounts - will show blank slate)');
}

/** Opens the window that the app mode starts with. */
export async function openMainWindow(
  running: RunningApp,
  { ensureTimerWindow }: Pick<AppActions, 'ensureTimerWindow'>,
  stored: StoredState,
  { hasLinkWaiting }: { hasLinkWaiting: boolean },
): Promise<void> {
  const { tabs, timerIsPrimary, documentEditorIsPrimary } = running.capabilities;
  if (tabs) await openTabWindow(running, stored);
  if (timerIsPrimary) {
    try {
      await ensureTimerWindow();
    } catch (error) {
      if (!app.mustQuit) await fallBackToFullApp(running, stored, error);
    }
  }
  if (documentEditorIsPrimary) {
    // The link that waits shows the window itself when it needs it. Linux has no way back to it.
    const show = !hasLinkWaiting || process.platform === 'linux';
    await running.documentEditorWindowManager?.create({ show }).catch((error: unknown) => {
      // A quit takes the window away while its page still loads.
      if (!app.mustQuit) throw error;
    });
  }
}

async function fallBackToFullApp(
  running: RunningApp,
  stored: StoredState,
  error: unknown,
): Promise<void> {
  const message = 'Timer window failed to create, falling back to the full app';
  running.logger.log('ERROR', 'Init', message, { error: String(error) });
  const { documentEditor } = running.capabilities;
  running.appMode = DEFAULT_APP_MODE;
  running.capabilities = capabilitiesFor(DEFAULT_APP_MODE, { documentEditor });
  await openTabWindow(running, stored);
}
