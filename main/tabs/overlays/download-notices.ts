import { showNotification } from '@main/shared/notifications';
import { shell } from 'electron';

/** For a download that ends while the user isn't looking. A click shows the file in its folder. */
export function notifyDownloadComplete(fileName: string, savedPath: string): void {
  const body = `${fileName} has been downloaded`;
  const showFile = (): void => shell.showItemInFolder(savedPath);
  showNotification({ title: 'Download complete', body, silent: false }, showFile);
}

export function notifyDownloadFailed(fileName: string): void {
  const body = `${fileName} couldn't be downloaded. Try again.`;
  showNotification({ title: 'Download failed', body, silent: false });
}
