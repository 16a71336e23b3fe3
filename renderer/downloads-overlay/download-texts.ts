import { formatFileSize } from '@common/files/format-file-size';
import type { DownloadRow } from '@common/tabs/records';

type Progress = Pick<DownloadRow, 'received' | 'total' | 'rateSince' | 'rateBytes'>;

/** A speed measured over less says little. */
const LEAST_MEASURE_MS = 2000;

/** Empty while nobody can tell. */
function timeLeft({ received, total, rateSince, rateBytes = 0 }: Progress, now: number): string {
  const elapsed = now - rateSince;
  const gained = received - rateBytes;
  if (total === 0 || gained <= 0 || !(elapsed >= LEAST_MEASURE_MS)) return '';
  const rate = gained / elapsed;
  const seconds = Math.ceil(Math.max(total - received, 0) / rate / 1000);
  if (seconds < 60) return `${seconds}s left`;
  const minutes = Math.ceil(seconds / 60);
  if (minutes < 60) return `${minutes} min left`;
  const rest = minutes % 60;
  return `${Math.floor(minutes / 60)} hr ${rest ? `${rest} min ` : ''}left`;
}

export function downloadStatus(row: DownloadRow, now = Date.now()): string {
  const { phase, received, total } = row;
  if (phase === 'failed') return "Couldn't download";
  if (phase === 'completed') return total > 0 ? formatFileSize(total) : 'Done';
  if (total === 0) return received > 0 ? `${formatFileSize(received)} so far` : 'Starting…';
  const left = timeLeft(row, now);
  const progress = `${formatFileSize(received)} of ${formatFileSize(total)}`;
  return left ? `${progress}, ${left}` : progress;
}

/** Whole percent; null while the size is unknown. */
export function downloadPercent({ phase, received, total }: DownloadRow): number | null {
  if (phase === 'completed') return 100;
  return total > 0 ? Math.round(Math.min(Math.max(received / total, 0), 1) * 100) : null;
}
