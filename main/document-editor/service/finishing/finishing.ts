import type { DocumentEditorEntry } from '@common/document-editor/records';
import type { Outcome } from '@common/shell/records';
import { setTimeout as pause } from 'node:timers/promises';

import { isThere } from '../../files/drives';
import { isOpenForWriting } from '../../files/open-files';
import { failed, failureCode, UNKNOWN_FILE } from '../failures';
import { isOnService, isStill, lookAt, type Look } from '../local-copy';
import type { EditorParts } from '../parts';
import type { UploadSchedule } from '../saving/upload-schedule';
import type { Uploads } from '../saving/uploads';
import { watchAgain } from '../watch-again';
import type { LeftOpen } from './left-open';
import { isHeldByItsApp } from './lock-files';
import { removeCopy } from './remove-copy';
import type { Unlocks } from './unlocks';

/** For so long after a refused Done the next one goes on without looking. */
const BLOCKED_MS = 120_000;

type Finished = Outcome<{ warning: string | null }>;

const stillOpen = ({ name }: DocumentEditorEntry): string =>
  `${name} looks like it is still open in its app. Save and close it there, then click Done. If it is already closed, click Done again.`;

/** Ends the editing of files: with their last save on the service, or with the changes in the trash. */
export class Finishing {
  private readonly running = new Map<string, Promise<Finished>>();

  constructor(
    private readonly parts: EditorParts,
    private readonly options: {
      schedule: UploadSchedule;
      uploads: Uploads;
      unlocks: Unlocks;
      leftOpen: LeftOpen;
    },
  ) {}

  /** A second click while the first is at work gets its answer. */
  finish(entryId: string): Promise<Finished> {
    const running = this.running.get(entryId);
    if (running) return running;
    const finishing = this.uploadAndRelease(entryId).finally(() => this.running.delete(entryId));
    this.running.set(entryId, finishing);
    return finishing;
  }

  private async uploadAndRelease(entryId: string): Promise<Finished> {
    const { state } = this.parts;
    const entry = state.entries.get(entryId);
    if (!entry) return UNKNOWN_FILE;
    if (entry.status === 'conflict') return failed('Choose which version to keep first.');
    if (!this.hasReadWarning(entry) && (await isHeldByItsApp(entry.localPath))) {
      state.patch(entryId, { doneBlockedAt: Date.now() });
      return failed(stillOpen(entry));
    }
    state.patch(entryId, { doneBlockedAt: null });

    // A save while the upload ran is still to go up. Whoever saves on and on isn't done.
    for (let tries = 0; tries < 2; tries += 1) {
      if (await this.hasCopy(entry)) {
        const uploaded = await this.options.uploads.upload(entryId);
        if (!uploaded.success) return uploaded;
      }
      const released = await this.parts.queues.run(entryId, () => this.releaseUploaded(entry));
      if (released) return released;
    }
    return failed(stillOpen(entry));
  }

  private hasReadWarning({ doneBlockedAt }: DocumentEditorEntry): boolean {
    if (doneBlockedAt === null) return false;
    const sinceMs = Math.abs(Date.now() - doneBlockedAt);
    return sinceMs >= this.parts.timing.readingMs && sinceMs < BLOCKED_MS;
  }

  /** Some apps save by deleting the file and writing it anew. */
  private async hasCopy({ localPath, status }: DocumentEditorEntry): Promise<boolean> {
    if (await isThere(localPath)) return true;
    if (status === 'missing') return false;
    await pause(this.parts.timing.stabilityMs);
    return isThere(localPath);
  }

  /** Null when the copy holds something that isn't on the service. */
  private async releaseUploaded(entry: DocumentEditorEntry): Promise<Finished | null> {
    const copy = await lookAt(entry.localPath).catch(() => 'unreadable' as const);
    if (copy === 'unreadable' || (copy && !isOnService(entry, copy.hash))) return null;
    return this.release(entry, copy, { isKept: this.parts.state.settings.keepCopies });
  }

  async discard(entryId: string): Promise<Finished> {
    const { state, queues } = this.parts;
    const entry = state.entries.get(entryId);
    if (!entry) return UNKNOWN_FILE;
    this.options.schedule.cancel(entryId);
    state.runOf(entryId).givingUp.abort();
    const discarded = await queues.run(entryId, () => {
      // What was on its way has ended.
      state.runOf(entryId).givingUp = new AbortController();
      return this.release(entry, 'to-trash');
    });
    return discarded ?? UNKNOWN_FILE;
  }

  /** Null when the copy was saved at the last moment. Then nothing has happened. */
  private async release(
    entry: DocumentEditorEntry,
    copy: Look | 'to-trash' | null,
    { isKept = false } = {},
  ): Promise<Finished | null> {
    const { state, watcher, tools } = this.parts;
    const { id, name, localPath } = entry;
    if (!state.entries.has(id)) return { success: true, warning: null };
    const isGivenUp = copy === 'to-trash';
    const isHeld = !isGivenUp && (await isHeldByItsApp(localPath));
    // What a program writes on into a file that was removed is gone with it.
    const isWritten = isHeld && !isKept && (await isOpenForWriting(localPath));
    watcher.unwatch(id);
    let warning: string | null = null;
    if (!isKept && !isWritten && localPath) {
      const removal = await removeCopy(localPath, copy, { isHeld, keepsFolder: !isGivenUp });
      if (removal.kind === 'changed' || removal.kind === 'busy') watchAgain(this.parts, entry);
      switch (removal.kind) {
        case 'changed':
          return null;
        case 'busy': {
          const message = `${name} is still open in another app. Close it there, then try again.`;
          state.patch(id, { error: { message, retryable: true } });
          return failed(message);
        }
        case 'failed':
          tools.log('WARN', 'Local copy not removed', {
            entryId: id,
            error: failureCode(removal.error),
          });
          warning = "Its copy on this computer couldn't be removed.";
          break;
        case 'removed':
          warning = leftOverWarning(removal.leftOver);
      }
    }
    if (!(await this.options.unlocks.release(entry))) {
      tools.notify(
        `${name} is still locked on Lumivane`,
        "Lumivane couldn't be reached to unlock it. The app tries again when it's back online, or you can unlock it on Lumivane.",
      );
    }
    state.remove(id);
    // Giving the lock back can take its time.
    const isInUse = isHeld || (isKept && !isGivenUp && !isStill(localPath, copy));
    if (localPath && !isGivenUp) {
      this.options.leftOpen.endFormer(entry);
      if (!isKept || isInUse) this.options.leftOpen.begin(entry, { hasCopy: isKept });
    }
    // If the app died now, its next start would miss the copy of a file that was done.
    await this.parts.stateFile.writeNow().catch(() => undefined);
    if (warning) tools.notify(`Finished editing ${name}`, warning);
    return { success: true, warning };
  }
}

function leftOverWarning(items: readonly string[]): string | null {
  if (items.length === 0) return null;
  const what = items.length === 1 ? items[0] : `${items.length} files`;
  return `Other files were left in its folder on this computer: ${what}.`;
}
