import { messageOf } from '@common/errors/message-of';
import { DOWNLOADS_OVERLAY, rowsThatFit } from '@common/tabs/overlay-limits';
import { shell, type DownloadItem } from 'electron';
import type { TabWindowParts } from '../parts';
import { createBubblePlace } from './bubble-place';
import { createOverlayView, type OverlayView } from './overlay-view';
import {
  canOpen,
  canRetry,
  isVisible,
  measureFromNow,
  overallProgress,
  readDownload,
  toDownloadRow,
  trackDownload,
  type TrackedDownload,
} from './tracked-download';

export interface DownloadsOverlayManager {
  readonly overlay: OverlayView;
  /** Gives the download a card, and answers its id. */
  track(item: DownloadItem, fileName: string): number;
  /** The card can be seen as far as the window can. */
  isShowing(id: number): boolean;
  /** What the toasts leave free for the bubble in its corner. */
  dockedHeight(): number;
  destroy(): void;
}

export function createDownloadsOverlayManager(parts: TabWindowParts): DownloadsOverlayManager {
  /** By id, and so the oldest first. */
  const downloads = new Map<number, TrackedDownload>();
  let lastId = 0;
  const place = createBubblePlace(() => parts.overlays.contentArea());
  let update: NodeJS.Timeout | undefined;
  let sentRoom = 0;
  let shownProgress = -1;

  const overlay = createOverlayView(parts, {
    name: 'downloads-overlay',
    takesFocus: false,
    clearsBeforeDetach: true,
    idleDestroyMs: DOWNLOADS_OVERLAY.IDLE_DESTROY_MS,
    computeBounds() {
      if (room() !== sentRoom) syncSoon();
      return place.bounds();
    },
    onCreated: () => place.resetSize(),
    onReady: sendRows,
    messages: {
      'downloads-overlay-size': (size) => thenReposition(() => place.resize(size)),
      'downloads-overlay-cancel': ({ id }) => thenFocus(() => void cancel(downloads.get(id))),
      'downloads-overlay-retry': ({ id }) => thenFocus(() => retry(downloads.get(id))),
      'downloads-overlay-dismiss': ({ id }) => thenFocus(() => dismiss(downloads.get(id))),
      'downloads-overlay-open': ({ id }) => reveal(downloads.get(id), 'open'),
      'downloads-overlay-show': ({ id }) => reveal(downloads.get(id), 'folder'),
      'downloads-overlay-drag-start': () => place.beginDrag(),
      'downloads-overlay-drag-move': ({ dx, dy }) => thenReposition(() => place.dragBy(dx, dy)),
      'downloads-overlay-drag-end': () => thenFocus(() => place.endDrag()),
    },
  });

  function thenFocus(act: () => void): void {
    act();
    parts.focus.focusActiveTab();
  }

  /** The toasts stand on the bubble. */
  function thenReposition(act: () => void): void {
    act();
    overlay.reposition();
    parts.toasts.overlay.reposition();
  }

  /** For how many cards. */
  function room(): number {
    const area = parts.overlays.contentArea();
    return area ? rowsThatFit(area.height - area.top) : DOWNLOADS_OVERLAY.MAX_ROWS;
  }

  function sendRows(): void {
    const visible = [...downloads.values()].filter(isVisible);
    sentRoom = room();
    overlay.send('downloads-overlay-update', {
      rows: visible.slice(-sentRoom).map(toDownloadRow),
      more: Math.max(visible.length - sentRoom, 0),
      theme: parts.overlays.overlayTheme(),
      now: Date.now(),
    });
  }

  function sync(): void {
    clearTimeout(update);
    update = undefined;
    const { window } = parts;
    if (!window) return;
    const progress = overallProgress([...downloads.values()]);
    // Others show their progress there too.
    if (progress !== shownProgress) window.setProgressBar(progress);
    shownProgress = progress;

    const wasOpen = overlay.isOpen;
    if ([...downloads.values()].some(isVisible)) {
      if (!wasOpen && overlay.attach()) parts.overlays.raiseOverlays();
      sendRows();
    } else overlay.detach();
    if (overlay.isOpen !== wasOpen) parts.toasts.overlay.reposition();
  }

  function syncSoon(): void {
    update ??= setTimeout(sync, DOWNLOADS_OVERLAY.UPDATE_MS);
  }

  function follow(download: TrackedDownload, item: DownloadItem): void {
    item.on('updated', (_event, state) => {
      readDownload(download);
      const isFailed = state === 'interrupted';
      if (isFailed === (download.phase === 'failed')) return syncSoon();
      if (isFailed) {
        download.phase = 'failed';
        download.canResume = item.canResume();
        download.isDismissed = false;
      } else measureFromNow(download);
      sync();
    });
    item.once('done', (_event, state) => {
      readDownload(download);
      download.item = null;
      end(download, state);
    });
  }

  function end(download: TrackedDownload, state: 'completed' | 'cancelled' | 'interrupted'): void {
    if (state === 'cancelled' || !isVisible(download)) return remove(download);
    const isComplete = state === 'completed';
    download.phase = isComplete ? 'completed' : 'failed';
    if (isComplete && download.total > 0) download.received = download.total;
    const { DONE_MS, FAILED_MS } = DOWNLOADS_OVERLAY;
    download.timer = setTimeout(() => remove(download), isComplete ? DONE_MS : FAILED_MS);
    sync();
  }

  function remove(download: TrackedDownload): void {
    clearTimeout(download.timer);
    downloads.delete(download.id);
    sync();
  }

  function cancel(download: TrackedDownload | undefined): boolean {
    return attempt('cancel', () => download?.item?.cancel());
  }

  function retry(download: TrackedDownload | undefined): void {
    if (!download || !canRetry(download)) return;
    if (!attempt('resume', () => download.item?.resume())) return;
    measureFromNow(download);
    sync();
  }

  function dismiss(download: TrackedDownload | undefined): void {
    if (!download) return;
    download.isDismissed = true;
    const goesOn = download.phase === 'downloading' || (download.item && cancel(download));
    if (goesOn) sync();
    else remove(download);
  }

  function reveal(download: TrackedDownload | undefined, how: 'open' | 'folder'): void {
    parts.focus.focusActiveTab();
    if (download?.phase !== 'completed') return;
    const { savedPath } = download;
    attempt('reveal', () => {
      if (how === 'open' && canOpen(download)) openFile(savedPath);
      else shell.showItemInFolder(savedPath);
    });
    remove(download);
  }

  /** Not every system answers, so nobody waits. */
  function openFile(savedPath: string): void {
    const warn = (error: unknown): void =>
      parts.log('WARN', 'Could not open a download', { error: messageOf(error) });
    shell.openPath(savedPath).then((error) => error && warn(error), warn);
  }

  function attempt(what: 'cancel' | 'resume' | 'reveal', act: () => void): boolean {
    try {
      act();
      return true;
    } catch (error) {
      const data = { error: messageOf(error) };
      parts.log('WARN', `downloads-overlay: ${what} failed`, data);
      return false;
    }
  }

  return {
    overlay,

    track(item, fileName) {
      const download = trackDownload(++lastId, item, fileName);
      downloads.set(download.id, download);
      follow(download, item);
      if (isVisible(download)) sync();
      return download.id;
    },

    isShowing(id) {
      const download = downloads.get(id);
      return overlay.isOpen && download !== undefined && isVisible(download);
    },

    dockedHeight: () => (overlay.isOpen ? place.dockedHeight() : 0),

    /** Running downloads go on without a card. */
    destroy() {
      for (const download of downloads.values()) {
        clearTimeout(download.timer);
        download.isDismissed = true;
        const isRunning = download.phase === 'downloading';
        if (!isRunning && !(download.item && cancel(download))) downloads.delete(download.id);
      }
      clearTimeout(update);
      update = undefined;
      place.dock();
      shownProgress = -1;
      overlay.destroy();
    },
  };
}
