import type { AttachmentItem } from '@common/attachments/records';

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

/** Names the uploaded files of a subtask or of the task in the request that creates it. */
export function pendingFileRefs(
  items: Items,
  accountUuid: string,
  owner: string | null = null,
): string {
  return attachmentsOf(items, owner)
    .flatMap((item) =>
      item.status === 'done' && item.accountUuid === accountUuid && item.ref ? item.ref : [],
    )
    .join();
}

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
