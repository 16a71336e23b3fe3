import { log } from '@main/shared/logger';
import { isRelaunchDue } from '@main/shared/relaunch';
import {
  CancellationToken,
  MacUpdater,
  NsisUpdater,
  type AppUpdater,
  type UpdateInfo,
} from 'electron-updater';
import { SafeAppImageUpdater } from './app-image';
import type { FeedListeners, OpenFeed, UpdateFeed } from './update-feed';

/**
 * The installer ends whatever runs of the app, also what has only just started again: then the update
 * waits for another quit.
 */
class PatientNsisUpdater extends NsisUpdater {
  protected override doInstall(options: Parameters<NsisUpdater['doInstall']>[0]): boolean {
    if (isRelaunchDue()) return false;
    return super.doInstall(options);
  }
}

function createUpdater(): AppUpdater {
  if (process.platform === 'win32') return new PatientNsisUpdater();
  return process.platform === 'darwin' ? new MacUpdater() : new SafeAppImageUpdater();
}

function listen(updater: AppUpdater, listeners: FeedListeners): void {
  updater.on('checking-for-update', () => listeners.checking());
  updater.on('update-available', (update) => listeners.available(update));
  updater.on('update-not-available', ({ version }) => listeners.notAvailable(version));
  updater.on('download-progress', (progress) => listeners.progress(progress));
  updater.on('update-cancelled', ({ version }: UpdateInfo) => listeners.cancelled(version));
  updater.on('update-downloaded', (update) => listeners.downloaded(update));
  updater.on('error', (error: Error | null) => listeners.error(error));
}

/** The feed of the app's channel. Loading this module costs more than a first window may wait. */
export const openElectronFeed: OpenFeed = async ({ channel, listeners }): Promise<UpdateFeed> => {
  const updater = createUpdater();
  updater.logger = {
    info: (message) => log('DEBUG', 'Updater', firstLine(message)),
    warn: (message) => log('WARN', 'Updater', firstLine(message)),
    error: (message) => log('DEBUG', 'Updater', firstLine(message)),
  };
  updater.channel = channel;
  // Naming a channel allows older versions too.
  updater.allowDowngrade = false;
  updater.autoDownload = false;
  // The installers hold the whole app.
  updater.disableWebInstaller = true;
  listen(updater, listeners);

  return {
    async check() {
      const result = await updater.checkForUpdates();
      return result && { version: result.updateInfo.version, isNewer: result.isUpdateAvailable };
    },
    download() {
      const token = new CancellationToken();
      updater.autoInstallOnAppQuit = true;
      return {
        finished: updater.downloadUpdate(token),
        cancel() {
          // At its very end a download can't be cancelled any more.
          updater.autoInstallOnAppQuit = false;
          token.cancel();
        },
      };
    },
    quitAndInstall: () => updater.quitAndInstall(true, true),
  };
};

/** The rest can be a whole answer of the server. */
function firstLine(message: unknown): string {
  return String(message).split('\n', 1)[0] ?? '';
}
