import type { AttachmentItem } from '@common/attachments/records';
import { attachmentCounts } from '@shared/attachments/attachment-items';
import type { UploadGate } from './upload-gate';

/** What a project task with files still waits for before it can be created; empty for nothing. */
export function attachmentStatusText(items: readonly AttachmentItem[], gate: UploadGate): string {
  if (!items.length) return '';
  const { uploading, failed } = attachmentCounts(items, null);
  const files = (count: number) => `${count} file${count === 1 ? '' : 's'}`;
  if (uploading) return `Uploading ${files(uploading)}...`;
  if (failed) return `${files(failed)} failed: retry or remove`;
  return gate === 'allowed' ? '' : 'Checking attachments…';
}
