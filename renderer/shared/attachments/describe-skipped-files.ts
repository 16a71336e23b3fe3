import type { SkipReason } from '@common/attachments/records';

/** A file that didn't become an attachment: left out by the main process, or one too many. */
export interface RefusedFile {
  name: string;
  reason: SkipReason | 'limit';
}

const REASONS: Partial<Record<string, string>> = {
  folder: "folders can't be attached",
  'too-large': 'over 250 MB (attach it from the task in Lumivane)',
  'pasted-too-large': 'over 50 MB: save it as a file and attach that',
  empty: 'empty',
  unreadable: "couldn't be read",
  'not-a-file': 'not a file',
  'too-many': 'too many files',
  limit: 'at most 20 files per task',
} satisfies Record<RefusedFile['reason'], string>;

const NAMED = 3;

/** Tells what isn't attached and why; empty when there is nothing to tell. */
export function describeSkippedFiles(files: readonly RefusedFile[]): string {
  if (!files.length) return '';
  const named = files
    .slice(0, NAMED)
    .map(({ name, reason }) => `${name} (${REASONS[reason] ?? 'not added'})`)
    .join(', ');
  const more = files.length > NAMED ? ` and ${files.length - NAMED} more` : '';
  return `Not attached: ${named}${more}.`;
}
