import type { UpdateCheckResult, UpdateInfo, UpdateState } from '@common/updates/records';
import { getChannel, isManagedBuild } from '@main/shared/build-identity';
import { log } from '@main/shared/logger';
import { handle, listen } from '@main/shared/registration';
import { whenTypingRests } from '@main/shared/typing-rest';
import { app } from 'electron';
import { Updater } from './updater';

const updater = new Updater(async (options) => {
  const { openElectronFeed } = await import('./electron-feed');
  return openElectronFeed(options);
});
let isStarted = false;

/** A run from source never updates itself, and neither does a build that an organisation deploys. */
export function initUpdater({
  requestUserQuit,
}: {
  requestUserQuit: (prepare: () => void) => Promise<boolean>;
}): void {
  handle('updater-get-channel', getChannel);
  handle('updater-is-managed', isManagedBuild);
  if (!app.isPackaged) {
    log('INFO', 'Updater', 'Skipping update check (dev mode)');
    return;
  }
  const version = app.getVersion();
  if (isManagedBuild()) {
    const message = 'Skipping update check (managed build — updates are deployed by IT)';
    log('INFO', 'Updater', message, { version });
    refuseAll();
    return;
  }
  isStarted = true;
  log('INFO', 'Updater', 'Update channel resolved', { version, channel: getChannel() });
  handle('updater-check', () => updater.check());
  handle('updater-download', () => updater.download());
  handle('updater-cancel-download', () => updater.cancelDownload());
  handle('updater-install', async ({ sender }) => {
    // The download may have taken long, and they type elsewhere now.
    if (!(await whenTypingRests({ mayTakeFront: true }))) return false;
    // Whoever has closed the window meanwhile has put the restart off.
    if (sender.isDestroyed() || !(await updater.canInstall())) return false;
    return requestUserQuit(installAtQuit);
  });
  listen('updater-dismiss', (_event, version) => updater.dismiss(version));
  updater.start();
}

function refuseAll(): void {
  const refusal = { success: false, managed: true } as const;
  handle('updater-check', () => ({ ...refusal, status: 'managed' }));
  handle('updater-download', () => refusal);
  handle('updater-cancel-download', () => refusal);
}

export const destroyUpdater = (): void => updater.stop();

/** The one listener of the main process; pages have messages of their own. */
export function onUpdateAvailable(listener: (update: UpdateInfo) => void): void {
  updater.onOffer = listener;
}

export async function checkForUpdatesNow(): Promise<UpdateCheckResult | undefined> {
  return isStarted ? updater.check() : undefined;
}

export const isUpdateDownloading = (): boolean => updater.isDownloading;
export const installAtQuit = (): boolean => updater.installAtQuit();
export const getUpdateState = (): UpdateState => updater.state();
export const finishQuit = (): void => void updater.finishQuit();
