import type { AttachmentItem, RegisteredFile, UploadProgress } from '@common/attachments/records';
import { attachmentsOf } from './attachment-items';
import type { RefusedFile } from './describe-skipped-files';
import {
  uploadAttachmentItem,
  type AttachmentClient,
  type AttachmentTransport,
} from './upload-attachment-item';

interface QueueOptions {
  /** The window's own list, of which the queue keeps no copy; its items change in place. */
  getItems: () => AttachmentItem[];
  setItems: (items: AttachmentItem[]) => void;
  transport: AttachmentTransport;
  /** How many files are sent at a time. */
  concurrency?: number;
  /** The most that the task, and each of its subtasks, takes. */
  maxItems?: number;
  checkStorage?: boolean;
}

export type AttachmentQueue = ReturnType<typeof createAttachmentQueue>;

let lastKey = 0;

/** Uploads the files of a window's list, a few at a time and in the list's order. */
export function createAttachmentQueue({
  getItems,
  setItems,
  transport,
  concurrency = 2,
  maxItems = 20,
  checkStorage = true,
}: QueueOptions) {
  const clients = new Map<string, AttachmentClient>();
  const cancelled = new Set<string>();
  let running = 0;

  function newItem(
    { token, name, size, type }: RegisteredFile,
    accountUuid: string,
    owner: string | null,
  ): AttachmentItem {
    lastKey += 1;
    return {
      key: `attachment-${lastKey}`,
      owner,
      token,
      name: name || 'file',
      size: Number.isFinite(size) ? size : 0,
      type: type || '',
      accountUuid,
      status: 'queued',
      loaded: 0,
      ref: null,
      error: '',
    };
  }

  function pump(): void {
    for (const item of getItems()) {
      if (running >= concurrency) return;
      const client = clients.get(item.key);
      if (client && item.status === 'queued') void send(item, client);
    }
  }

  async function send(item: AttachmentItem, client: AttachmentClient): Promise<void> {
    const { key } = item;
    const isCancelled = () => cancelled.has(key);
    running += 1;
    try {
      await uploadAttachmentItem({ item, client, transport, isCancelled, checkStorage });
    } finally {
      running -= 1;
      cancelled.delete(key);
      pump();
    }
  }

  function release(tokens: string[]): void {
    if (tokens.length) void transport.release?.(tokens);
  }

  function removeWhere(fits: (item: AttachmentItem) => boolean): number {
    const removed = getItems().filter(fits);
    if (!removed.length) return 0;
    for (const { key, token, status } of removed) {
      clients.delete(key);
      if (status !== 'uploading') continue;
      cancelled.add(key);
      void transport.cancel?.(token);
    }
    const keys = new Set(removed.map(({ key }) => key));
    setItems(getItems().filter(({ key }) => !keys.has(key)));
    release(removed.map(({ token }) => token));
    return removed.length;
  }

  return {
    /** Adds files for a subtask, or for the task itself, as far as there is room. */
    add(
      files: readonly RegisteredFile[],
      client: AttachmentClient,
      owner: string | null = null,
    ): { added: number; refused: RefusedFile[] } {
      const room = Math.max(0, maxItems - attachmentsOf(getItems(), owner).length);
      const refused = files.slice(room);
      release(refused.map(({ token }) => token));
      const items = files.slice(0, room).map((file) => newItem(file, client.account.uuid, owner));
      for (const { key } of items) clients.set(key, client);
      if (items.length) setItems([...getItems(), ...items]);
      pump();
      return {
        added: items.length,
        refused: refused.map(({ name }) => ({ name, reason: 'limit' })),
      };
    },

    /** Sends a failed file again, the same one and to the same account. */
    retry(key: string): boolean {
      const item = getItems().find((one) => one.key === key);
      if (item?.status !== 'failed') return false;
      Object.assign(item, { status: 'queued', error: '', loaded: 0 });
      pump();
      return true;
    },

    remove: (key: string): boolean => removeWhere((item) => item.key === key) > 0,
    removeOwner: (owner: string | null): number => removeWhere((item) => item.owner === owner),
    clear: (): number => removeWhere(() => true),
    dropOtherAccounts: (accountUuid: string | null): number =>
      removeWhere((item) => item.accountUuid !== accountUuid),

    onProgress({ token, loaded }: Pick<UploadProgress, 'token' | 'loaded'>): void {
      const item = getItems().find((one) => one.token === token);
      if (item?.status === 'uploading') item.loaded = Number(loaded) || 0;
    },

    activeCount: (): number => running,
  };
}
