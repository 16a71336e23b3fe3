import type { UpdateCheckResult, UpdateInfo, UpdateState } from '@common/updates/records';
import { getChannel, isManagedBuild } from '@main/shared/build-identity';
import { app } from 'electron';

/*
 * The app doesn't update itself: it looks for no updates, so none is ever offered, and a quit has
 * none to install.
 */

export function initUpdater(): void {}

export function destroyUpdater(): void {}

export function onUpdateAvailable(_listener: (update: UpdateInfo) => void): void {}

export function checkForUpdatesNow(): Promise<UpdateCheckResult | undefined> {
  return Promise.resolve(undefined);
}

export const isUpdateDownloading = (): boolean => false;

export function getUpdateState(): UpdateState {
  return {
    channel: getChannel(),
    selfUpdating: false,
    managedBuild: isManagedBuild(),
    lastEvent: null,
    downloading: false,
    downloadedVersion: null,
    dismissedVersions: [],
  };
}

/** Ends the app, at the end of every quit. */
export function finishQuit(): void {
  app.quit();
}
