import { freeFileName } from '@common/files/free-file-name';
import { safeFileName } from '@main/document-editor/files/file-names';
import { mayStepOut, wasUsed } from '@main/shared/page-steps';
import { ASKS_BEFORE_REPLACING } from '@main/shared/save-dialog';
import { isInSight } from '@main/shared/windows/stand';
import { app, type DownloadItem, type Session, type WebContents } from 'electron';
import { existsSync } from 'node:fs';
import path from 'node:path';
import type { TabWindowParts } from '../parts';
import { isUrlFromSameDomain } from '../same-site';
import { notifyDownloadComplete, notifyDownloadFailed } from './download-notices';
import { createDownloadsOverlayManager } from './downloads-bubble';
import type { OverlayView } from './overlay-view';

/** Leaves time to see what became of the download. */
const CLOSE_TAB_MS = { completed: 1000, cancelled: 500, interrupted: 500 };

/** Systems take 255 for a name. A number may have to follow this one. */
const MOST_NAME_BYTES = 245;

/** Downloads of the tabs, and the bubble that shows them. */
export interface TabDownloads {
  readonly overlay: OverlayView;
  /** Takes over what pages of the session download; once is enough. */
  watchDownloads(session: Session): void;
  /** What the toasts leave free for the bubble in its corner. */
  dockedHeight(): number;
  destroy(): void;
}

export function createTabDownloads(parts: TabWindowParts): TabDownloads {
  const { state } = parts;
  const bubble = createDownloadsOverlayManager(parts);
  const watched = new WeakSet<Session>();
  /** Their files don't have their names yet. */
  const running = new Set<DownloadItem>();

  /**
   * Its own site gives people what they asked for; any other, also in a frame of its page, could fill their folder
   * by itself.
   */
  function mayDownload(item: DownloadItem, page: WebContents | null): boolean {
    if (!page || page.isDestroyed()) return true;
    const ofAccount = parts.liveViews().find(([, tab]) => tab.page.session === page.session);
    const site = ofAccount ? parts.links.navigationBaseOf(ofAccount[1]) : state.initialUrl;
    const isOwn = [page.getURL(), beginOf(item)].every((url) => isUrlFromSameDomain(url, site));
    return isOwn || mayStepOut(page);
  }

  /** The platform takes the place only at once, and replaces what is there. */
  function chooseSavePath(item: DownloadItem, page: WebContents | null): string {
    const isOfProbe = parts.fileLinkProbe.owns(page);
    const asks =
      state.askWhereToSaveDownloads || (state.forceSaveDialogForNextDownload && !isOfProbe);
    if (!isOfProbe) state.forceSaveDialogForNextDownload = false;

    const folder = app.getPath('downloads');
    const isTaken = (name: string): boolean => {
      const wanted = path.join(folder, name);
      return existsSync(wanted) || [...running].some((other) => isSamePath(other, wanted));
    };
    const savePath = path.join(folder, freeFileName(withinLimit(item.getFilename()), isTaken));
    if (asks) {
      const filters = [{ name: 'All Files', extensions: ['*'] }];
      item.setSaveDialogOptions({ ...ASKS_BEFORE_REPLACING, defaultPath: savePath, filters });
    } else item.setSavePath(savePath);
    running.add(item);
    item.once('done', () => running.delete(item));
    return savePath;
  }

  function onWillDownload(item: DownloadItem, page: WebContents | null): void {
    const fileName = item.getFilename();
    const chosenPath = chooseSavePath(item, page);
    const tabId = parts.registry.tabIdForContents(page);
    const showsPage = (): boolean => page !== null && !page.isDestroyed() && isForReading(page);
    const isOnlyForDownload = tabId !== null && !showsPage();
    const id = bubble.track(item, fileName);
    parts.fileLinkProbe.takeDownload(item, page);

    item.once('done', (_event, end) => {
      const { window } = parts;
      const isWatching = isInSight(window) && window.isFocused() && bubble.isShowing(id);
      if (!isWatching) {
        if (end === 'completed') notifyDownloadComplete(fileName, item.getSavePath() || chosenPath);
        if (end === 'interrupted') notifyDownloadFailed(fileName);
      }
      if (!isOnlyForDownload) return;
      const close = (): void => {
        // Whoever has gone on in the tab meanwhile needs it.
        if (!showsPage()) parts.sendToRenderer('tab-close-after-download', { tabId });
      };
      setTimeout(close, CLOSE_TAB_MS[end]);
    });
  }

  return {
    overlay: bubble.overlay,
    watchDownloads(session) {
      if (watched.has(session)) return;
      watched.add(session);
      session.on('will-download', (event, item, page) => {
        if (mayDownload(item, page)) onWillDownload(item, page);
        else event.preventDefault();
      });
    },
    dockedHeight: () => bubble.dockedHeight(),
    destroy: () => bubble.destroy(),
  };
}

/** Where the download was asked for: the site may hand it on to another host. */
function beginOf(item: DownloadItem): string {
  const [begin = item.getURL()] = item.getURLChain();
  // What a page has made itself holds that page's origin, where it has one.
  return begin.replace(/^blob:(?=https?:)/, '');
}

const withinLimit = (name: string): string =>
  Buffer.byteLength(name) > MOST_NAME_BYTES ? safeFileName(name) : name;

/** On some systems names that differ in case alone are the same. */
const isSamePath = (item: DownloadItem, savePath: string): boolean =>
  item.getSavePath().toLowerCase() === savePath.toLowerCase();

/** A tab at such an address was opened for its download alone, unless somebody has used its page. */
function isForReading(page: WebContents): boolean {
  const url = page.getURL();
  if (url === '' || url === 'about:blank') return false;
  return !/download|attachment/.test(url) || wasUsed(page);
}
