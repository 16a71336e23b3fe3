import type { DocumentEditorEntry } from '@common/document-editor/records';
import { retryWhileBusy } from '@main/shared/files/busy-files';

import { isThere } from '../../files/drives';
import { FileChangeWatcher } from '../../files/file-change-watcher';
import { lookAt } from '../local-copy';
import type { OpenFileRequest } from '../opening/requests';
import type { EditorParts } from '../parts';
import { isHeldByItsApp, whenLetGo } from './lock-files';
import { removeCopy } from './remove-copy';

/**
 * Files that were done and may still be open in their apps. What is saved there yet is taken up again.
 * A copy that was removed is watched for as long as this app runs, because most apps never tell that
 * they have a file open, and one that couldn't go yet is removed once its program lets it go. One that
 * was kept is the person's own after that.
 */
export class LeftOpen {
  private readonly watcher: FileChangeWatcher;
  private readonly ending = new AbortController();

  constructor(
    private readonly parts: Pick<EditorParts, 'state' | 'timing' | 'tools'>,
    private readonly editAgain: (entry: DocumentEditorEntry) => void,
  ) {
    const { stabilityMs, missingGraceMs, activityDelayMs } = parts.timing;
    this.watcher = new FileChangeWatcher({
      onSettled: (id) => void this.look(id),
      onMissing: (id) => void this.look(id),
      stabilityMs,
      missingGraceMs,
      activityDelayMs,
    });
  }

  /** The file has been edited again since, perhaps in the same place: what lies there is of this editing. */
  endFormer(entry: DocumentEditorEntry): void {
    const { leftOpen } = this.parts.state;
    for (const former of leftOpen.values()) if (isSame(former, entry)) this.forget(former);
  }

  begin(entry: DocumentEditorEntry, { hasCopy }: { hasCopy: boolean }): void {
    const { state } = this.parts;
    const left: DocumentEditorEntry = { ...entry, status: hasCopy ? 'synced' : 'missing' };
    state.leftOpen.set(left.id, left);
    state.storedChange();
    this.watch(left);
  }

  /** The app starts. */
  async takeUp(entries: readonly DocumentEditorEntry[]): Promise<void> {
    await Promise.all(entries.map((entry) => this.takeUpOne(entry)));
  }

  private async takeUpOne(entry: DocumentEditorEntry): Promise<void> {
    const { localPath, status, baseHash } = entry;
    if (this.successorOf(entry)) return;
    if (!(await isHeldByItsApp(localPath))) {
      // Nobody knows when a kept copy was written that no app holds any more.
      if (status !== 'missing') return;
      const copy = await lookAt(localPath).catch(() => 'unreadable' as const);
      if (copy === null || (copy !== 'unreadable' && copy.hash === baseHash)) {
        await removeCopy(localPath, copy);
        return;
      }
    }
    this.parts.state.leftOpen.set(entry.id, entry);
    this.watch(entry);
  }

  /** The person opens a file again: what an app still writes to goes on as the same entry. */
  async takeBackOpen({ account, fileId }: Pick<OpenFileRequest, 'account' | 'fileId'>) {
    const { state } = this.parts;
    const entry = state.findEntry(account, fileId, state.leftOpen);
    if (!entry || !((await isThere(entry.localPath)) || (await isHeldByItsApp(entry.localPath))))
      return;
    if (state.leftOpen.get(entry.id) === entry && !this.successorOf(entry)) this.takeBack(entry);
  }

  private takeBack(entry: DocumentEditorEntry): void {
    this.forget(entry);
    this.editAgain(entry);
  }

  private successorOf(entry: DocumentEditorEntry): DocumentEditorEntry | undefined {
    return [...this.parts.state.entries.values()].find((other) => isSame(other, entry));
  }

  private forget({ id }: DocumentEditorEntry): void {
    this.watcher.unwatch(id);
    this.parts.state.leftOpen.delete(id);
    this.parts.state.storedChange();
  }

  stop(): void {
    this.ending.abort();
    this.watcher.closeAll();
  }

  private watch(entry: DocumentEditorEntry): void {
    const { id, localPath } = entry;
    this.watcher.watch(id, localPath);
    // It may have been saved meanwhile.
    this.watcher.recheck(id);
    void this.followHold(entry).catch(() => undefined);
  }

  private async followHold(entry: DocumentEditorEntry): Promise<void> {
    const { id, localPath, status, baseHash } = entry;
    const { leftOpen } = this.parts.state;
    if (status === 'missing' && !(await isThere(localPath))) return;
    const { signal } = this.ending;
    await whenLetGo(localPath, { everyMs: this.parts.timing.holdPauseMs, signal });
    this.watcher.recheck(id);
    if (status !== 'missing') return;
    const copy = await lookAt(localPath);
    if (copy?.hash !== baseHash || leftOpen.get(id) !== entry || this.successorOf(entry)) return;
    await removeCopy(localPath, copy, { keepsFolder: true });
  }

  private async look(id: string): Promise<void> {
    const { state, timing, tools } = this.parts;
    const entry = state.leftOpen.get(id);
    if (!entry) return;
    const successor = this.successorOf(entry);
    if (successor) {
      // One that is still on its way may fail to arrive.
      if (successor.localPath) this.forget(entry);
      return;
    }
    const { localPath, baseHash, fileId, status } = entry;
    const pauses = [timing.busyPauseMs, timing.busyPauseMs];
    const copy = await retryWhileBusy(() => lookAt(localPath), pauses).catch(
      () => 'unreadable' as const,
    );
    const isOwn = status !== 'missing' && !(await isHeldByItsApp(localPath, { probe: false }));
    // Where apps let nobody read, the file is looked at when they close it.
    if (state.leftOpen.get(id) !== entry || this.successorOf(entry)) return;
    if (copy === 'unreadable') return;
    if (copy && copy.hash !== baseHash) {
      tools.log('INFO', 'Saved after Done: edited again', { entryId: id, fileId });
      this.takeBack(entry);
    } else if (isOwn) this.forget(entry);
  }
}

const isSame = (one: DocumentEditorEntry, other: DocumentEditorEntry): boolean =>
  one.fileId === other.fileId &&
  one.installationId === other.installationId &&
  one.userId === other.userId;
