import type { AttachmentItem } from '@common/attachments/records';
import { uploadStatusText } from '@shared/attachments/attachment-items';
import type { UploadGate } from './upload-gate';

/** What a project task with files still waits for before it can be created; empty for nothing. */
export function attachmentStatusText(items: readonly AttachmentItem[], gate: UploadGate): string {
  if (!items.length) return '';
  return uploadStatusText(items) || (gate === 'allowed' ? '' : 'Checking attachments…');
}
