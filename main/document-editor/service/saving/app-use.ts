import path from 'node:path';
import { setTimeout as pause } from 'node:timers/promises';

import { isHeldByItsApp } from '../finishing/lock-files';
import { othersIn } from '../finishing/remove-copy';
import type { EditorParts } from '../parts';
import type { Saves } from './saves';
import type { Uploads } from './uploads';

/** Follows whether files are open in their apps. */
export class AppUse {
  private readonly looks = new Map<string, { again: boolean }>();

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

  /** Answers whether the app has just let the file go. */
  private async look(entryId: string): Promise<boolean> {
    const { state } = this.parts;
    const entry = state.entries.get(entryId);
    if (!entry) return false;
    const isHeld = await isHeldByItsApp(entry.localPath, { probe: false });
    const run = state.runOf(entryId);
    const before = run.inItsApp;
    const now = isHeld ? 'open' : 'closed';
    if (now === before || (before === null && !isHeld)) return false;
    run.inItsApp = now;
    state.change();
    return before === 'open';
  }

  /** Nothing more will be saved, so nothing has to wait. */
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
    if (entry.status === 'synced') {
      const next = await savedUnderNewName(entry.localPath);
      tools.notify(
        `${entry.name} is closed`,
        next
          ? `Its changes are on Lumivane. What you now save in ${next} isn't: only ${entry.name} is uploaded.`
          : 'Its changes are on Lumivane. Click Done in the Document Editor to unlock it and finish.',
      );
    } else if (entry.status === 'changed') {
      tools.notify(
        `${entry.name} is closed`,
        'It has changes that are not uploaded yet. Open the Document Editor to upload them and finish.',
      );
    }
  }
}

/** "Save as" in an app goes on with another file, though the person still works on the same plan. */
async function savedUnderNewName(document: string): Promise<string | undefined> {
  const { dir, base } = path.parse(document);
  for (const other of await othersIn(dir)) {
    if (other !== base && (await isHeldByItsApp(path.join(dir, other)))) return other;
  }
  return undefined;
}
