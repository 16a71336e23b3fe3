import { DOWNLOADS_OVERLAY } from '@common/tabs/overlay-limits';
import type { DownloadRow } from '@common/tabs/records';
import type { DownloadItem } from 'electron';
import path from 'node:path';
import { canOpenSafely } from './openable-files';

/** A download with a card in the bubble, or without one while nobody knows where it is saved. */
export interface TrackedDownload extends Omit<DownloadRow, 'canOpen' | 'canRetry'> {
  /** Empty until it is known. */
  savedPath: string;
  canResume: boolean;
  /** The user has closed its card. */
  isDismissed: boolean;
  /** Until the download has ended. */
  item: DownloadItem | null;
  /** Removes the card of an ended one. */
  timer?: NodeJS.Timeout;
}

const { MAX_NAME_LENGTH } = DOWNLOADS_OVERLAY;

export function trackDownload(id: number, item: DownloadItem, fileName: string): TrackedDownload {
  const download: TrackedDownload = {
    id,
    name: fileName.slice(0, MAX_NAME_LENGTH) || 'Download',
    phase: 'downloading',
    received: 0,
    total: 0,
    rateSince: Date.now(),
    rateBytes: 0,
    savedPath: '',
    canResume: false,
    isDismissed: false,
    item,
  };
  readDownload(download);
  return download;
}

/** Brings the record up to date with the platform's download. */
export function readDownload(download: TrackedDownload): void {
  const { item } = download;
  if (!item) return;
  download.received = Math.max(item.getReceivedBytes(), 0);
  download.total = Math.max(item.getTotalBytes(), 0);
  download.savedPath = item.getSavePath() || download.savedPath;
  const savedName = path.basename(download.savedPath);
  download.name = savedName.slice(0, MAX_NAME_LENGTH) || download.name;
}

/** Runs, perhaps again: the time left is worked out from here on. */
export function measureFromNow(download: TrackedDownload): void {
  download.phase = 'downloading';
  download.canResume = false;
  download.rateSince = Date.now();
  download.rateBytes = download.received;
}

export const isVisible = ({ savedPath, isDismissed }: TrackedDownload): boolean =>
  savedPath !== '' && !isDismissed;

export const canOpen = ({ phase, savedPath }: TrackedDownload): boolean =>
  phase === 'completed' && canOpenSafely(path.basename(savedPath));

export const canRetry = ({ phase, item, canResume }: TrackedDownload): boolean =>
  phase === 'failed' && item !== null && canResume;

export function toDownloadRow(download: TrackedDownload): DownloadRow {
  const { id, name, phase, received, total, rateSince, rateBytes } = download;
  return {
    ...{ id, name, phase, received, total, rateSince, rateBytes },
    canOpen: canOpen(download),
    canRetry: canRetry(download),
  };
}

/** Electron's values for a progress bar without a known share, and for none. */
const UNKNOWN = 2;
const NONE = -1;

/** What the window's button in the taskbar shows of all running downloads. */
export function overallProgress(downloads: readonly TrackedDownload[]): number {
  const running = downloads.filter(({ phase, savedPath }) => phase === 'downloading' && savedPath);
  if (running.length === 0) return NONE;
  const measured = running.filter(({ total }) => total > 0);
  const total = measured.reduce((sum, download) => sum + download.total, 0);
  const received = measured.reduce((sum, download) => sum + download.received, 0);
  return total > 0 ? Math.min(received / total, 1) : UNKNOWN;
}
