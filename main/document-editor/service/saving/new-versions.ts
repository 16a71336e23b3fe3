import type { AccountRecord } from '@common/accounts/records';
import type { AttachmentUploadResult } from '@common/attachments/records';
import type { DocumentEditorEntry, PendingUpload } from '@common/document-editor/records';
import { isWithoutAnswer } from '@common/requests/without-answer';
import type { Outcome } from '@common/shell/records';
import { attachmentUpload } from '@main/accounts/uploads/attachment-upload';
import { Slots } from '@main/shared/queues/slots';
import { stat } from 'node:fs/promises';

import { accountLabel } from '../../files/account-site';
import type { FileRecord } from '../../files/file-record';
import { signatureOf } from '../../files/file-signature';
import { createVersion, getFile, presignUpload } from '../../files/files-api';
import { failed, UNREACHED } from '../failures';
import { digestOf } from '../local-copy';
import type { EditorParts } from '../parts';
import type { EditorTools } from '../tools';
import type { StagedCopy } from './staged-copy';
import {
  isNewer,
  knownVersion,
  ownVersionIn,
  tellOfOneBetween,
  type UnansweredVersions,
} from './unanswered-versions';
import { refusalOf, UploadFailure } from './upload-failures';

/** Under which staged copies are registered; windows have numbers. */
const OWNER = 'document-editor';
/** A start may find changes in every file; one owner can register only so many. */
const MOST_TRANSFERS = 10;
const MOST_LOGGED = 200;
/** The new version is there; only its number may differ from the one that was to be expected. */
const NUMBER_LIMIT_MS = 5000;

export type UploadOutcome = Outcome<{ version?: number; unchanged?: true; recovered?: true }>;

interface Job {
  entry: DocumentEditorEntry;
  account: AccountRecord;
  staged: StagedCopy;
}

/** Makes staged saves new versions of their files, over none that the person doesn't know of. */
export class NewVersions {
  private readonly transfers = new Slots(MOST_TRANSFERS);

  constructor(
    private readonly parts: EditorParts,
    private readonly options: {
      unanswered: UnansweredVersions;
      isOnToast(entryId: string): boolean;
    },
  ) {}

  /** Rejects with an `UploadFailure` when the service or the storage refuses. */
  async make(job: Job): Promise<UploadOutcome> {
    const { entry, account, staged } = job;
    const { state, stateFile } = this.parts;
    const found = await getFile(account, entry.fileId);
    if (!found.ok) throw refusalOf('check', found.status, accountLabel(account));
    const { file } = found;
    const known = knownVersion(entry);
    if (isNewer(file, known)) return this.noteConflict(entry, file);

    const ref = await this.transfers.run(() => this.sendBytes(job));
    // Large files take minutes, and colleagues don't wait for them.
    const meanwhile = await getFile(account, entry.fileId);
    state.runOf(entry.id).givingUp.signal.throwIfAborted();
    if (meanwhile.ok && isNewer(meanwhile.file, known)) {
      return this.noteConflict(entry, meanwhile.file);
    }
    const { hash, size } = staged;
    const startedAt = new Date().toISOString();
    const fromVersion = (meanwhile.ok ? meanwhile.file : file).latestVersion ?? known;
    const pendingUpload: PendingUpload = { hash, fromVersion, startedAt, size };
    state.patch(entry.id, { pendingUpload });
    // Only what is on the disk can be recognised after a crash.
    await stateFile.writeNow();
    const version = await this.makeVersion(job, { ref, file, pendingUpload });
    return this.finish(entry, staged, version);
  }

  noteUnchanged({ id }: DocumentEditorEntry): UploadOutcome {
    this.parts.state.patch(id, { status: 'synced', error: null, conflict: null });
    return { success: true, unchanged: true };
  }

  private noteConflict(
    { id, name }: DocumentEditorEntry,
    { latestVersion, uploadedByName }: FileRecord,
  ): UploadOutcome {
    const { state, tools } = this.parts;
    const conflict = { latestVersion: latestVersion ?? 0, uploadedByName };
    state.patch(id, { status: 'conflict', conflict });
    tellOfConflict(tools, name);
    return failed('conflict');
  }

  /** Answers the reference under which the storage holds the bytes. */
  private async sendBytes({ entry, account, staged }: Job): Promise<string> {
    const { state } = this.parts;
    const address = await presignUpload(account, entry.name, staged.size);
    if (!address.ok) throw refusalOf('address', address.status, accountLabel(account));

    const registered = await attachmentUpload.registerPaths(OWNER, [staged.path], {
      allowEmpty: true,
    });
    const token = registered.files[0]?.token;
    if (!token) {
      const isTooLarge = registered.skipped[0]?.reason === 'too-large';
      throw isTooLarge
        ? new UploadFailure(
            "Files over 250 MB can't be uploaded from here. Upload it from Lumivane instead.",
            { needsUser: true },
          )
        : new UploadFailure("The file couldn't be read for uploading.");
    }
    const { signal } = state.runOf(entry.id).givingUp;
    const cancel = (): unknown => attachmentUpload.cancelUpload(OWNER, token);
    signal.addEventListener('abort', cancel);
    try {
      signal.throwIfAborted();
      const upload = { token, url: address.url, contentType: entry.contentType };
      const sent = await attachmentUpload.uploadToken(OWNER, upload, {
        onProgress({ loaded, total }) {
          const share = total > 0 ? loaded / total : null;
          state.setProgress(entry.id, { status: 'uploading', share });
        },
      });
      if (!sent.ok) throw this.storageFailure(entry, sent);
    } finally {
      signal.removeEventListener('abort', cancel);
      attachmentUpload.releaseTokens(OWNER, [token]);
    }
    return address.ref;
  }

  private storageFailure(
    { id, fileId }: DocumentEditorEntry,
    { code, error }: Extract<AttachmentUploadResult, { ok: false }>,
  ): UploadFailure {
    if (code !== 'network') return new UploadFailure(error);
    // What the network layer says isn't for people.
    this.parts.tools.log('WARN', 'File storage not reached', { entryId: id, fileId, error });
    return new UploadFailure(UNREACHED);
  }

  /** Answers the new version's number. */
  private async makeVersion(
    { entry, account }: Job,
    { ref, file, pendingUpload }: { ref: string; file: FileRecord; pendingUpload: PendingUpload },
  ): Promise<number> {
    const { fileId, id } = entry;
    const next = knownVersion(entry) + 1;
    const reply = await createVersion(account, fileId, ref, file);
    // Without a word of the service it may be somebody else's yes.
    if (reply.ok && reply.data !== null) {
      const found = await getFile(account, fileId, { timeoutMs: NUMBER_LIMIT_MS });
      const isMissing = found.ok && found.file.latestVersion === pendingUpload.fromVersion;
      // Another one may have come between.
      if (!isMissing) return (found.ok && ownVersionIn(found.file, entry, pendingUpload)) || next;
    }

    const { status, error, data } = reply;
    const refusal = refusalOf('version', status, accountLabel(account), data);
    this.parts.tools.log('WARN', 'New version refused', {
      entryId: id,
      fileId,
      status,
      server: refusal.server?.slice(0, MOST_LOGGED) ?? null,
      error,
    });
    // Without a network it never left.
    if (status === 0 && !reply.maybeSaved) this.parts.state.patch(id, { pendingUpload: null });
    // The service may have stored it all the same, or store it yet.
    const mayStillCome = reply.ok || reply.maybeSaved || isWithoutAnswer(status);
    try {
      const hasLanded = await this.options.unanswered.settle(entry, account, { mayStillCome });
      if (hasLanded) return entry.version ?? next;
    } catch (failure) {
      if (mayStillCome) throw failure;
    }
    throw refusal;
  }

  private async finish(
    entry: DocumentEditorEntry,
    staged: StagedCopy,
    version: number,
  ): Promise<UploadOutcome> {
    const { state, tools } = this.parts;
    const { id, fileId, name } = entry;
    tellOfOneBetween(tools, entry, version);
    state.patch(id, {
      version,
      latestVersion: version,
      baseHash: staged.hash,
      lastUploadedAt: new Date().toISOString(),
      pendingUpload: null,
      conflict: null,
      error: null,
    });
    const isUpToDate = await stillHolds(entry.localPath, staged);
    state.patch(id, { status: isUpToDate ? 'synced' : 'changed' });
    if (!isUpToDate) state.runOf(id).needsLook = true;
    const bytes = staged.size;
    tools.log('INFO', 'New version uploaded', { entryId: id, fileId, version, bytes });
    if (state.settings.notifications && !this.options.isOnToast(id)) {
      tools.notify(`${name} uploaded`, `Version ${version} is on Lumivane.`);
    }
    return { success: true, version };
  }
}

export function tellOfConflict({ notify }: Pick<EditorTools, 'notify'>, name: string): void {
  notify(
    `${name} wasn't uploaded`,
    'Someone uploaded a newer version while you were editing. Open the Document Editor to choose what to keep.',
  );
}

/** A file that can't be read now is looked at again with its next save. */
async function stillHolds(path: string, staged: StagedCopy): Promise<boolean> {
  try {
    if (signatureOf(await stat(path)) === staged.signature) return true;
    return (await digestOf(path)) === staged.hash;
  } catch {
    return true;
  }
}
