import type { DocumentEditorEntry } from '@common/document-editor/records';
import { stat } from 'node:fs/promises';
import path from 'node:path';

import { isThere } from '../../files/drives';
import { signatureOf } from '../../files/file-signature';
import { isDiskFull } from '../../files/free-space';
import { DISCARDED, failed, failureCode, failureSentence, UNKNOWN_FILE } from '../failures';
import { stagingFolder } from '../folders';
import { isOnService } from '../local-copy';
import { noteMissing } from '../missing-copy';
import type { EditorParts } from '../parts';
import type { NewVersions, UploadOutcome } from './new-versions';
import { discardStaged, stageCopy, type StagedCopy } from './staged-copy';
import type { UnansweredVersions } from './unanswered-versions';
import { UploadFailure } from './upload-failures';
import type { UploadSchedule } from './upload-schedule';

const SIGNED_OUT = {
  message: 'The Lumivane account for this file is no longer signed in.',
  retryable: false,
};

const CUT_SHORT =
  'This computer was out of disk space when the file was saved, so part of it may be missing. Save it again, or click Upload if it is complete.';
const cutShort = (): UploadFailure => new UploadFailure(CUT_SHORT, { needsUser: true });

/** Makes the local copies' saves new versions on the service. */
export class Uploads {
  constructor(
    private readonly parts: EditorParts,
    private readonly options: {
      schedule: UploadSchedule;
      versions: NewVersions;
      unanswered: UnansweredVersions;
    },
  ) {}

  upload(entryId: string): Promise<UploadOutcome> {
    this.options.schedule.cancel(entryId);
    if (!this.parts.state.entries.has(entryId)) return Promise.resolve(UNKNOWN_FILE);
    return this.parts.queues.run(entryId, () => this.run(entryId));
  }

  /** Who has read that the save may lack its end, and still wants it uploaded, knows better. */
  uploadAsAsked(entryId: string): Promise<UploadOutcome> {
    const { state } = this.parts;
    const isTold = state.entries.get(entryId)?.error?.message === CUT_SHORT;
    if (isTold) state.patch(entryId, { mayBeCutShort: false });
    return this.upload(entryId);
  }

  /** Files that waited for their account go up when it is signed in again. */
  takeUpReturnedAccounts(): void {
    const { state } = this.parts;
    for (const entry of state.entries.values()) {
      const { id, status, error } = entry;
      if (status !== 'error' || error?.message !== SIGNED_OUT.message) continue;
      if (!state.accountFor(entry)) continue;
      state.patch(id, { status: 'changed', error: null });
      if (state.settings.uploadMode === 'auto') void this.upload(id);
    }
  }

  private async run(entryId: string): Promise<UploadOutcome> {
    const { state, watcher } = this.parts;
    const entry = state.entries.get(entryId);
    // It may have ended while this waited for its turn.
    if (!entry) return UNKNOWN_FILE;
    const run = state.runOf(entryId);
    const isOfLiveSave = run.hasLiveSave;
    run.hasLiveSave = false;
    const account = state.accountFor(entry);
    if (!account) {
      state.patch(entryId, { status: 'error', error: SIGNED_OUT });
      return failed('no account');
    }

    let staged: StagedCopy | undefined;
    try {
      const isRecovered = await this.options.unanswered.settle(entry, account);
      // The staged copy would find no room, or take what is left of it.
      if (entry.mayBeCutShort && (await isAsSeen(entry))) throw cutShort();
      const isFull = await isDiskFull(path.dirname(entry.localPath));
      const source = { path: entry.localPath, restingAt: entry.seenSignature ?? null };
      staged = await stageCopy(stagingFolder(), source, this.parts.timing);
      if (isOnService(entry, staged.hash)) {
        const unchanged = this.options.versions.noteUnchanged(entry);
        if (!isRecovered) return unchanged;
        return { success: true, version: entry.version ?? 0, recovered: true };
      }
      const { hash: seenHash, signature: seenSignature } = staged;
      const metFullDisk = seenSignature !== entry.seenSignature && watcher.metFullDisk(entryId);
      if (seenHash !== entry.seenHash || metFullDisk) {
        state.patch(entryId, { seenHash, seenSignature, mayBeCutShort: isFull || metFullDisk });
      }
      if (entry.mayBeCutShort) throw cutShort();
      const startedAt = Date.now();
      state.setProgress(entryId, { status: 'uploading', share: 0 });
      const outcome = await this.options.versions.make({ entry, account, staged });
      if (outcome.success) {
        run.retries = 0;
        if (isOfLiveSave && !outcome.recovered) run.lastUploadStart = startedAt;
      }
      return outcome;
    } catch (error) {
      if (run.givingUp.signal.aborted) return DISCARDED;
      return await this.fail(entry, error);
    } finally {
      state.setProgress(entryId, null);
      if (staged) await discardStaged(staged.path);
    }
  }

  private async fail(entry: DocumentEditorEntry, reason: unknown): Promise<UploadOutcome> {
    const { state, tools } = this.parts;
    const { id, fileId, name } = entry;
    const sentence = failureSentence(reason);
    const needsUser = reason instanceof UploadFailure && reason.needsUser;
    const isGone = !(await isThere(entry.localPath));
    if (isGone) noteMissing(this.parts, entry);
    else state.patch(id, { status: 'error', error: { message: sentence, retryable: true } });
    const isFirst = state.runOf(id).retries === 0;
    // A file that comes back is noticed, and goes up then.
    const willRetry = !needsUser && !isGone && this.options.schedule.retry(id);
    // Who was told that it would try again hears when it doesn't any more.
    if (!isGone && (isFirst || !willRetry)) {
      const comfort = willRetry ? ' It will try again by itself.' : '';
      tools.notify(`${name} wasn't uploaded`, `${sentence}${comfort}`);
    }
    const data = { entryId: id, fileId, error: failureCode(reason) };
    tools.log('WARN', 'Upload failed', data);
    return failed(sentence);
  }
}

async function isAsSeen({ localPath, seenSignature }: DocumentEditorEntry): Promise<boolean> {
  const status = await stat(localPath).catch(() => null);
  return status !== null && signatureOf(status) === seenSignature;
}
