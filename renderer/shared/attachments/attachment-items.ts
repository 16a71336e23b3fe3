import type { AttachmentItem } from '@common/attachments/records';
import { counted } from '@common/values/counted';

type Items = readonly AttachmentItem[];

/** How much of a file is sent, from 0 to 100. */
export function uploadPercent({ status, loaded, size }: AttachmentItem): number {
  if (status === 'done') return 100;
  return size > 0 ? Math.min(100, Math.max(0, Math.round((loaded / size) * 100))) : 0;
}

/** The files of a subtask, or the task's own ones. */
export function attachmentsOf(items: Items, owner: string | null = null): AttachmentItem[] {
  return items.filter((item) => item.owner === owner);
}

/** What the site calls the uploaded files of a subtask or of the task. */
export function uploadedFileRefs(
  items: Items,
  accountUuid: string,
  owner: string | null = null,
): string[] {
  return attachmentsOf(items, owner).flatMap((item) =>
    item.status === 'done' && item.accountUuid === accountUuid && item.ref ? item.ref : [],
  );
}

/** As a request that creates the task names them. */
export const pendingFileRefs = (...files: Parameters<typeof uploadedFileRefs>): string =>
  uploadedFileRefs(...files).join();

interface AttachmentCounts {
  /** Waiting ones included. */
  uploading: number;
  failed: number;
  otherAccount: number;
}

export function attachmentCounts(items: Items, accountUuid: string | null): AttachmentCounts {
  const count = (fits: (item: AttachmentItem) => boolean) => items.filter(fits).length;
  return {
    uploading: count(({ status }) => status === 'queued' || status === 'uploading'),
    failed: count(({ status }) => status === 'failed'),
    otherAccount: count((item) => item.accountUuid !== accountUuid),
  };
}

/** What a form still waits for before it can be sent with these files; empty for nothing. */
export function uploadStatusText(items: Items): string {
  const { uploading, failed } = attachmentCounts(items, null);
  if (uploading) return `Uploading ${counted(uploading, 'file')}...`;
  return failed ? `${counted(failed, 'file')} failed: retry or remove` : '';
}
