import type { DocumentEditorEntry } from '@common/document-editor/records';
import path from 'node:path';
import { setTimeout as pause } from 'node:timers/promises';

import { isOpenForWriting, tellsWhoHasFilesOpen } from '../../files/open-files';
import { hasLock, whenLetGo } from '../finishing/lock-files';
import { othersIn } from '../finishing/remove-copy';
import type { EditorParts } from '../parts';
import type { Saves } from './saves';
import type { Uploads } from './uploads';

/** Follows whether files are open in their apps. */
export class AppUse {
  private readonly looks = new Map<string, { again: boolean }>();
  /** Files whose apps have dropped the lock, and have them open all the same. */
  private readonly held = new Set<string>();
  private readonly ending = new AbortController();

  constructor(
    private readonly parts: EditorParts,
    private readonly options: { saves: Saves; uploads: Uploads },
  ) {}

  /** Something changed beside the file, where apps keep their lock files. One look at a time. */
  async onFolderActivity(entryId: string): Promise<void> {
    const running = this.looks.get(entryId);
    if (running) {
      running.again = true;
      return;
    }
    const look = { again: true };
    this.looks.set(entryId, look);
    let wasClosed = false;
    while (look.again) {
      look.again = false;
      wasClosed = (await this.look(entryId)) || wasClosed;
    }
    this.looks.delete(entryId);
    if (wasClosed) await this.onClosed(entryId);
  }

  stop(): void {
    this.ending.abort();
  }

  /** Answers whether the app has just let the file go. */
  private async look(entryId: string): Promise<boolean> {
    const { state } = this.parts;
    const entry = state.entries.get(entryId);
    if (!entry) return false;
    const run = state.runOf(entryId);
    const isLocked = await hasLock(entry.localPath, { probe: false });
    const isHeld =
      isLocked || (run.inItsApp === 'open' && (await isOpenForWriting(entry.localPath)));
    if (isHeld && !isLocked) void this.followHold(entry);
    const before = run.inItsApp;
    const now = isHeld ? 'open' : 'closed';
    if (now === before || (before === null && !isHeld)) return false;
    run.inItsApp = now;
    state.change();
    return before === 'open';
  }

  private async followHold({ id, localPath }: DocumentEditorEntry): Promise<void> {
    if (this.held.has(id)) return;
    this.held.add(id);
    const { holdPauseMs: everyMs } = this.parts.timing;
    await whenLetGo(localPath, { everyMs, signal: this.ending.signal }).catch(() => undefined);
    this.held.delete(id);
    if (!this.ending.signal.aborted) await this.onFolderActivity(id);
  }

  /** The last save is there, as far as anybody can tell, so it doesn't have to wait. */
  private async onClosed(entryId: string): Promise<void> {
    const { state, queues, tools, timing } = this.parts;
    const { saves, uploads } = this.options;
    const isStillClosed = (): boolean => state.runOf(entryId).inItsApp === 'closed';
    await pause(timing.stabilityMs + timing.activityDelayMs);
    const entry = state.entries.get(entryId);
    if (!entry || !isStillClosed()) return;
    // Many apps save as they close, and nobody may have seen that yet.
    while (queues.isBusy(entryId)) await queues.idle(entryId);
    await saves.onSettled(entryId);
    const isWaiting = state.runOf(entryId).scheduledUpload !== null;
    const isUnsent = entry.status === 'changed' && state.settings.uploadMode === 'auto';
    if (isWaiting || isUnsent) await uploads.upload(entryId);
    await queues.idle(entryId);

    if (!state.entries.has(entryId) || !isStillClosed()) return;
    const { name } = entry;
    if (entry.status === 'synced') {
      const next = await savedUnderNewName(entry.localPath);
      const advice = next
        ? `What you now save in ${next} isn't: only ${name} is uploaded.`
        : 'Click Done in the Document Editor to unlock it and finish.';
      // Elsewhere the app may have lost its lock file, and the person may still be writing.
      if (tellsWhoHasFilesOpen) {
        tools.notify(`${name} is closed`, `Its changes are on Lumivane. ${advice}`);
      } else tools.notify(`Finished with ${name}?`, `Its last save is on Lumivane. ${advice}`);
    } else if (entry.status === 'changed') {
      tools.notify(
        tellsWhoHasFilesOpen ? `${name} is closed` : `${name} isn't uploaded yet`,
        'It has changes that are not uploaded yet. Open the Document Editor to upload them and finish.',
      );
    }
  }
}

/** "Save as" in an app goes on with another file, though the person still works on the same plan. */
async function savedUnderNewName(document: string): Promise<string | undefined> {
  const { dir, base } = path.parse(document);
  for (const other of await othersIn(dir)) {
    if (other !== base && (await hasLock(path.join(dir, other)))) return other;
  }
  return undefined;
}
