import type { PendingUnlock } from '@common/document-editor/records';

import { getFile, lockFile, unlockFile } from '../../files/files-api';
import type { EditorParts } from '../parts';

/** Gives the files' locks back, later when the service can't be reached now. */
export class Unlocks {
  private isRetrying = false;
  private retries = 0;
  private nextRetry: NodeJS.Timeout | undefined;

  constructor(
    private readonly parts: EditorParts,
    private readonly isOpening: (file: PendingUnlock) => boolean,
  ) {}

  /**
   * Keeps in mind that nobody edits a file yet whose lock the app is about to take: should it die then, its
   * next start gives the lock back. Answers how to forget it.
   */
  async foresee(file: PendingUnlock): Promise<() => void> {
    const { state, stateFile } = this.parts;
    const unlock = { ...file };
    state.pendingUnlocks.push(unlock);
    // Who can't write now can still open the file.
    await stateFile.writeNow().catch(() => undefined);
    return () => {
      state.pendingUnlocks = state.pendingUnlocks.filter((one) => one !== unlock);
      state.storedChange();
    };
  }

  /** Answers false when the lock still has to be given back. */
  async release(entry: PendingUnlock & { id?: string }): Promise<boolean> {
    const { fileId, name, accountUuid, installationId, userId } = entry;
    const unlock: PendingUnlock = { fileId, name, accountUuid, installationId, userId };
    if ((await this.unlockIfOwn(unlock)) !== 'failed') return true;
    this.parts.state.pendingUnlocks.push(unlock);
    this.parts.state.storedChange();
    this.parts.tools.log('WARN', 'Unlock deferred', { entryId: entry.id, fileId });
    this.retryLater();
    return false;
  }

  async retry(): Promise<void> {
    const { state } = this.parts;
    if (this.isRetrying || state.pendingUnlocks.length === 0) return;
    this.isRetrying = true;
    try {
      const done = new Set<PendingUnlock>();
      for (const unlock of [...state.pendingUnlocks]) {
        if (await this.retryOne(unlock)) done.add(unlock);
      }
      if (done.size > 0) {
        state.pendingUnlocks = state.pendingUnlocks.filter((unlock) => !done.has(unlock));
        state.storedChange();
      }
    } finally {
      this.isRetrying = false;
    }
    this.retryLater();
  }

  stop(): void {
    clearTimeout(this.nextRetry);
  }

  /** Nothing tells when the service is there again, and colleagues may wait for the file. */
  private retryLater(): void {
    const { state, timing } = this.parts;
    clearTimeout(this.nextRetry);
    if (state.pendingUnlocks.length === 0) {
      this.retries = 0;
      return;
    }
    const wait = timing.retryMs[this.retries];
    if (wait === undefined) return;
    this.retries += 1;
    this.nextRetry = setTimeout(() => void this.retry(), wait);
  }

  /** Answers whether nothing is left to do. */
  private async retryOne(unlock: PendingUnlock): Promise<boolean> {
    if (this.isOpening(unlock)) return false;
    // It needs its lock again, and gives it back when it is done.
    if (this.isEdited(unlock)) return true;
    const result = await this.unlockIfOwn(unlock);
    if (result === 'failed') return false;
    const { fileId } = unlock;
    this.parts.tools.log('INFO', 'Deferred unlock made', { fileId });
    const isWanted = this.isEdited(unlock) || this.isOpening(unlock);
    if (result === 'not-held' || !isWanted) return true;
    // The person opened the file while its unlock was on the way.
    const account = this.parts.state.accountFor(unlock);
    if (account) await lockFile(account, fileId);
    return false;
  }

  private isEdited(unlock: PendingUnlock): boolean {
    const { state } = this.parts;
    const account = state.accountFor(unlock);
    return account !== null && state.findEntry(account, unlock.fileId) !== null;
  }

  /** A colleague's lock is never touched. */
  private async unlockIfOwn(unlock: PendingUnlock): Promise<'unlocked' | 'not-held' | 'failed'> {
    const account = this.parts.state.accountFor(unlock);
    if (!account) return 'failed';
    const { fileId, userId } = unlock;
    const found = await getFile(account, fileId);
    if (!found.ok) return found.status === 404 ? 'not-held' : 'failed';
    if (!found.file.isLocked || found.file.lockedBy !== userId) return 'not-held';
    const { ok, status } = await unlockFile(account, fileId);
    if (ok) return 'unlocked';
    if (status === 404 || status === 409) return 'not-held';
    this.parts.tools.log('WARN', 'Unlock failed', { fileId, status });
    return 'failed';
  }
}
