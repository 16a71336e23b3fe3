import type { DocumentEditorEntry } from '@common/document-editor/records';
import { errorCode } from '@main/shared/files/busy-files';
import { stat } from 'node:fs/promises';
import path from 'node:path';
import { setTimeout as pause } from 'node:timers/promises';

import { KeyedQueues } from '@main/shared/queues/keyed-queues';
import { withinTime } from '@main/shared/time-limit';
import { askDrive, DRIVE_LIMIT_MS, isThere } from '../../files/drives';
import { signatureOf } from '../../files/file-signature';
import { isDiskFull } from '../../files/free-space';
import { digestOf, isOnService } from '../local-copy';
import type { EditorParts } from '../parts';
import { BUSY_TRIES } from '../timing';
import type { UploadSchedule } from './upload-schedule';

/** Notices what apps do to the local copies. */
export class Saves {
  /** A look at a large copy takes its time, and must not undo what a later one found. */
  private readonly looks = new KeyedQueues();

  constructor(
    private readonly parts: EditorParts,
    private readonly schedule: UploadSchedule,
  ) {}

  /** A copy has come to rest, or was looked at again. */
  onSettled(entryId: string): Promise<void> {
    return this.looks.run(entryId, () => this.lookWhenReadable(entryId));
  }

  private async lookWhenReadable(entryId: string): Promise<void> {
    const { state, timing } = this.parts;
    const run = state.runOf(entryId);
    const isLive = !run.isCatchingUp;
    run.isCatchingUp = false;
    for (let tries = 0; tries <= BUSY_TRIES; tries += 1) {
      const entry = state.entries.get(entryId);
      if (!entry || this.leaveToQueue(entryId)) return;
      try {
        await this.look(entry, isLive);
        return;
      } catch (error) {
        if (errorCode(error) === 'ENOENT') {
          await this.onMissing(entryId);
          return;
        }
        // Its app holds it, or a network drive has a bad moment. Nothing else would tell of the save.
        await pause(timing.busyPauseMs);
      }
    }
  }

  async onMissing(entryId: string): Promise<void> {
    const { state } = this.parts;
    const entry = state.entries.get(entryId);
    if (!entry || this.leaveToQueue(entryId) || (await isThere(entry.localPath))) return;
    if (this.leaveToQueue(entryId)) return;
    state.patch(entryId, { status: 'missing' });
  }

  /** Takes up what was saved a moment ago and hasn't come to rest yet, by its size and time alone. */
  async noticeRecent(): Promise<void> {
    const entries = [...this.parts.state.entries.values()];
    await Promise.all(entries.map((entry) => this.noticeRecentSave(entry)));
  }

  private async noticeRecentSave(entry: DocumentEditorEntry): Promise<void> {
    const { state, queues } = this.parts;
    const { id, localPath, seenSignature } = entry;
    const run = state.runOf(id);
    let found: string | null = null;
    const look = askDrive(localPath, () => stat(localPath)).then((status) => {
      if (status.isFile()) found = signatureOf(status);
    });
    await withinTime(look, DRIVE_LIMIT_MS).catch(() => undefined);
    // The first look after a start compares the bytes, and is on its way.
    const isNew = found && seenSignature && found !== seenSignature && found !== run.recentSave;
    if (!isNew || queues.isBusy(id) || !state.entries.has(id)) return;
    run.recentSave = found;
    this.noteSave(entry, true);
  }

  /** What a download or an upload does to the file isn't a save; it is looked at again afterwards. */
  private leaveToQueue(entryId: string): boolean {
    const { state, queues } = this.parts;
    if (!queues.isBusy(entryId)) return false;
    state.runOf(entryId).needsLook = true;
    return true;
  }

  private async look(entry: DocumentEditorEntry, isLive: boolean): Promise<void> {
    const { state, watcher } = this.parts;
    const { id, name } = entry;
    const run = state.runOf(id);
    const status = await stat(entry.localPath);
    if (status.isDirectory()) {
      const message = `${name} was saved as a folder (a package). Save it as a single file, then click Upload.`;
      state.patch(id, { status: 'error', error: { message, retryable: true } });
      return;
    }
    const isFull = watcher.metFullDisk(id) || (await isDiskFull(path.dirname(entry.localPath)));
    const signature = signatureOf(status);
    const looksSeen = (): boolean => signature === entry.seenSignature && entry.seenHash !== '';
    // Some programs give the file its old time back after a save.
    const isUntouched = run.seenChangeMs === null || run.seenChangeMs === status.ctimeMs;
    const hash = looksSeen() && isUntouched ? entry.seenHash : await digestOf(entry.localPath);
    if (signatureOf(await stat(entry.localPath)) !== signature) {
      // Saved while it was looked at: taken up now, it would count again once the file rests.
      watcher.recheck(id);
      return;
    }
    if (!state.entries.has(id) || this.leaveToQueue(id)) return;
    run.seenChangeMs = status.ctimeMs;
    // Another look may have come to its end first.
    const wasSeen = looksSeen() && hash === entry.seenHash;
    if (!wasSeen) {
      // The first look after a start finds the save that was seen before.
      const isNewSave = hash !== entry.seenHash || Boolean(entry.seenSignature);
      const mayBeCutShort = isNewSave ? isFull && hash !== entry.baseHash : entry.mayBeCutShort;
      state.patch(id, { seenSignature: signature, seenHash: hash, mayBeCutShort });
    }

    const isBack = entry.status === 'missing';
    if (wasSeen && !isBack && (run.scheduledUpload || entry.status === 'error')) return;
    if (isOnService(entry, hash)) this.noteUnchanged(entry);
    else this.noteSave(entry, isLive);
  }

  private noteUnchanged({ id, status, error }: DocumentEditorEntry): void {
    this.schedule.cancel(id);
    // What could not be uploaded was undone.
    const isUndone = status === 'error' && error?.retryable;
    if (status !== 'changed' && status !== 'missing' && !isUndone) return;
    this.parts.state.patch(id, { status: 'synced', error: null });
  }

  private noteSave({ id, status }: DocumentEditorEntry, isLive: boolean): void {
    // The person has to choose first.
    if (status === 'conflict') return;
    const { state } = this.parts;
    // The retry of an older save gives way to this one.
    if (status === 'error' || status === 'missing') this.schedule.cancel(id);
    if (status !== 'changed') state.patch(id, { status: 'changed', error: null });
    state.runOf(id).retries = 0;
    if (state.settings.uploadMode === 'auto') this.schedule.afterSave(id, { isLive });
  }
}
