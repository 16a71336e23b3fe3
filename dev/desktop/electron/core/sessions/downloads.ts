import { mkdirSync } from 'node:fs';
import { join } from 'node:path';
import { getPath } from '../app/app-folders';
import { DownloadItem } from './download-item';
import type { DownloadProgress } from './download-item';
import type { Engine } from '../engine';
import { refusableEvent } from '../events';
import { allPages, pageByTarget } from '../pages/page-registry';
import type { Session } from './session';

interface DownloadBegin {
  frameId: string;
  guid: string;
  url: string;
  suggestedFilename: string;
}

const running = new Map<string, DownloadItem>();

export const runningDownloads = (): DownloadItem[] => [...running.values()];

/**
 * Hands the downloads of a session to the app. The browser writes them into a folder of its own;
 * a finished one moves to the place that the app chose.
 */
export function receiveDownloads(
  engine: Engine,
  session: Session,
  context: Promise<string> | undefined,
): void {
  const folder = join(getPath('userData'), 'Downloads in progress');
  const { browser } = engine;
  const begin = async (): Promise<void> => {
    const browserContextId = await context;
    mkdirSync(folder, { recursive: true });
    await browser.send('Browser.setDownloadBehavior', {
      behavior: 'allowAndName',
      browserContextId,
      downloadPath: folder,
      eventsEnabled: true,
    });
  };
  begin().catch(() => undefined);
  browser.on('Browser.downloadWillBegin', (download: DownloadBegin) => {
    const page =
      pageByTarget(download.frameId) ?? allPages().find((one) => one.hasFrame(download.frameId));
    if (page?.session !== session) return;
    const item = new DownloadItem({
      url: download.url,
      filename: download.suggestedFilename,
      source: join(folder, download.guid),
      stop: () => {
        browser
          .send('Browser.cancelDownload', { guid: download.guid, browserContextId: undefined })
          .catch(() => undefined);
      },
    });
    running.set(download.guid, item);
    item.once('done', () => running.delete(download.guid));
    page.channel.inOrder(() => {
      const event = refusableEvent({});
      session.emit('will-download', event, item, page);
      if (event.defaultPrevented) item.cancel();
      else item.begin();
    });
  });
  browser.on('Browser.downloadProgress', (progress: DownloadProgress & { guid: string }) => {
    running.get(progress.guid)?.progress(progress);
  });
}
