import type { PendingUnlock } from '@common/document-editor/records';

import { getFile, unlockFile } from '../../files/files-api';
import type { EditorParts } from '../parts';

/** Gives the files' locks back, later when the service can't be reached now. */
export class Unlocks {
  private isRetrying = false;

  constructor(private readonly parts: EditorParts) {}

  /** Answers false when the lock still has to be given back. */
  async release(entry: PendingUnlock & { id?: string }): Promise<boolean> {
    const { fileId, name, accountUuid, installationId, userId } = entry;
    const unlock: PendingUnlock = { fileId, name, accountUuid, installationId, userId };
    if (await this.unlockIfOwn(unlock)) return true;
    this.parts.state.pendingUnlocks.push(unlock);
    this.parts.state.storedChange();
    this.parts.tools.log('WARN', 'Unlock deferred', { entryId: entry.id, fileId });
    return false;
  }

  async retry(): Promise<void> {
    const { state, tools } = this.parts;
    if (this.isRetrying || state.pendingUnlocks.length === 0) return;
    this.isRetrying = true;
    try {
      const done = new Set<PendingUnlock>();
      for (const unlock of [...state.pendingUnlocks]) {
        if (this.isEdited(unlock)) {
          // It needs its lock again, and gives it back when it is done.
          done.add(unlock);
        } else if (await this.unlockIfOwn(unlock)) {
          done.add(unlock);
          tools.log('INFO', 'Deferred unlock made', { fileId: unlock.fileId });
        }
      }
      if (done.size === 0) return;
      state.pendingUnlocks = state.pendingUnlocks.filter((unlock) => !done.has(unlock));
      state.storedChange();
    } finally {
      this.isRetrying = false;
    }
  }

  private isEdited(unlock: PendingUnlock): boolean {
    const { state } = this.parts;
    const account = state.accountFor(unlock);
    return account !== null && state.findEntry(account, unlock.fileId) !== null;
  }

  /** A colleague's lock is never touched. */
  private async unlockIfOwn(unlock: PendingUnlock): Promise<boolean> {
    const account = this.parts.state.accountFor(unlock);
    if (!account) return false;
    const { fileId, userId } = unlock;
    const found = await getFile(account, fileId);
    if (!found.ok) return found.status === 404;
    if (!found.file.isLocked || found.file.lockedBy !== userId) return true;
    const { ok, status } = await unlockFile(account, fileId);
    if (ok || status === 404 || status === 409) return true;
    this.parts.tools.log('WARN', 'Unlock failed', { fileId, status });
    return false;
  }
}
