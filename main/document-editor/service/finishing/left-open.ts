import type { DocumentEditorEntry } from '@common/document-editor/records';
import { retryWhileBusy } from '@main/shared/files/busy-files';
import path from 'node:path';

import { FileChangeWatcher } from '../../files/file-change-watcher';
import { lookAt } from '../local-copy';
import type { EditorParts } from '../parts';
import { isHeldByItsApp } from './lock-files';
import { tidyFolder } from './remove-copy';

/**
 * Files that were done while their apps still had them open. What is saved there yet is taken up
 * again; once the app has let a file go, a copy that was kept is the person's own.
 */
export class LeftOpen {
  private readonly watcher: FileChangeWatcher;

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

  begin(entry: DocumentEditorEntry, { hasCopy }: { hasCopy: boolean }): void {
    const { state } = this.parts;
    state.leftOpen.set(entry.id, { ...entry, status: hasCopy ? 'synced' : 'missing' });
    state.storedChange();
    this.watch(entry);
  }

  /** The app starts. Nobody knows when a kept copy was written that no app holds any more. */
  async takeUp(entries: readonly DocumentEditorEntry[]): Promise<void> {
    const { state } = this.parts;
    for (const entry of entries) {
      if (entry.status !== 'missing' && !(await isHeldByItsApp(entry.localPath))) continue;
      state.leftOpen.set(entry.id, entry);
      this.watch(entry);
    }
  }

  /** The file was saved, or the person opens it again. */
  takeBack(entry: DocumentEditorEntry): void {
    this.forget(entry);
    this.editAgain(entry);
  }

  closeAll(): void {
    this.watcher.closeAll();
  }

  private watch({ id, localPath }: DocumentEditorEntry): void {
    this.watcher.watch(id, localPath);
    // The app may have closed it meanwhile.
    this.watcher.recheck(id);
  }

  private async look(id: string): Promise<void> {
    const { state, timing, tools } = this.parts;
    const entry = state.leftOpen.get(id);
    if (!entry) return;
    const { localPath, baseHash, fileId } = entry;
    const pauses = [timing.busyPauseMs, timing.busyPauseMs];
    const copy = await retryWhileBusy(() => lookAt(localPath), pauses).catch(
      () => 'unreadable' as const,
    );
    const isHeld = await isHeldByItsApp(localPath, { probe: false });
    // Where apps let nobody read, the file is looked at when they close it.
    if (state.leftOpen.get(id) !== entry || copy === 'unreadable') return;
    if (copy && copy.hash !== baseHash) {
      tools.log('INFO', 'Saved after Done: edited again', { entryId: id, fileId });
      this.takeBack(entry);
    } else if (!isHeld) {
      this.forget(entry);
      if (entry.status === 'missing') await tidyFolder(path.dirname(localPath));
    }
  }

  private forget({ id }: DocumentEditorEntry): void {
    this.watcher.unwatch(id);
    this.parts.state.leftOpen.delete(id);
    this.parts.state.storedChange();
  }
}
