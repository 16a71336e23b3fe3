import type { UploadToastRow } from '@common/document-editor/records';
import { percentOf } from '@shared/document-editor/percent';

const secondsLeft = ({ dueAt }: UploadToastRow, now: number): number =>
  Math.max(Math.ceil(((dueAt ?? 0) - now) / 1000), 0);

/** "45s", "2:05". */
function countdown(row: UploadToastRow, now: number): string {
  const left = secondsLeft(row, now);
  if (left < 60) return `${left}s`;
  return `${Math.floor(left / 60)}:${String(left % 60).padStart(2, '0')}`;
}

/** What stands beside the name. */
export function toastStatus(row: UploadToastRow, now: number): string {
  const { kind, phase, progress, version } = row;
  if (kind === 'find') return 'Edit File';
  const verb = kind === 'download' ? 'Downloading' : 'Uploading';
  if (phase === 'done') {
    if (kind === 'download') return 'Opened';
    return version === null ? 'Uploaded' : `Version ${version} uploaded`;
  }
  if (phase === 'waiting' && secondsLeft(row, now) > 0) return `Uploads in ${countdown(row, now)}`;
  return progress === null || phase === 'waiting' ? `${verb}…` : `${verb} ${percentOf(progress)}%`;
}

/** How far the row's bar is; null while nobody can tell. */
export function toastPercent(row: UploadToastRow, now: number): number | null {
  const { phase, progress, dueAt, waitFrom } = row;
  if (phase === 'done') return 100;
  if (phase !== 'waiting') return progress === null ? null : percentOf(progress);
  if (dueAt === null) return null;
  const span = waitFrom === null ? 0 : dueAt - waitFrom;
  return span > 0 ? percentOf((now - (waitFrom ?? 0)) / span) : 0;
}

/** What is read aloud with the bar. */
export function toastLabel(row: UploadToastRow, now: number): string {
  const { kind, phase, name } = row;
  if (kind === 'find') return name;
  if (phase === 'waiting') {
    return `${name} uploads in ${countdown(row, now)}. Click to upload now.`;
  }
  return `${kind === 'download' ? 'Download' : 'Upload'} progress for ${name}`;
}
