import { freeFileName } from '@common/files/free-file-name';
import type { ArrivingCopy, DocumentEditorEntry } from '@common/document-editor/records';
import type { Outcome } from '@common/shell/records';
import { errorCode, isBusy, renameWithRetry, retryWhileBusy } from '@main/shared/files/busy-files';
import { flushFile } from '@main/shared/files/flush';
import { randomUUID } from 'node:crypto';
import { existsSync, renameSync } from 'node:fs';
import { mkdir, rm, stat } from 'node:fs/promises';
import path from 'node:path';

import { installationHostOf } from '../../files/account-site';
import { markFromInternet } from '../../files/download-mark';
import { download } from '../../files/file-download';
import { editability, extensionOf } from '../../files/file-names';
import type { FileRecord } from '../../files/file-record';
import { signatureOf } from '../../files/file-signature';
import { DISCARDED, failed, failureCode, failureSentence } from '../failures';
import { digestOf, isOnService, isSameFile, isStill, lookAt, type Look } from '../local-copy';
import type { EditorParts } from '../parts';
import { accountIds } from '../state/account-ids';
import { newEntry } from '../state/new-entry';
import { watchAgain } from '../watch-again';
import { copyPath } from './copy-path';
import type { LinkProblem } from './link-problem';
import type { OpenFileRequest } from './requests';

interface Job {
  request: OpenFileRequest;
  file: FileRecord;
  /** Of the entry that the file has, or will have. */
  entryId: string;
  /** The copy as it was when the person gave it up for the service's version. */
  givenUp: Look | null;
  lockedByOtherName: string | null;
}

export interface Downloaded {
  outcome: Outcome<{ entryId: string }>;
  /** What now wants to be opened: the new copy, or the person's own that was kept. */
  toOpen?: 'new' | 'kept';
}

/** Waits in milliseconds while a virus scanner looks at the new file. */
const BUSY_PAUSES = [50, 150, 400];

/** A copy that was saved after it was last looked at is nobody's to replace. */
class SavedMeanwhile extends Error {}

/** With these codes the editing folder refuses what is made there: no other app holds it yet. */
function makingFailure(copyFolder: string, error: unknown): unknown {
  if (!['EACCES', 'EPERM'].includes(errorCode(error) ?? '')) return error;
  const folder = path.basename(path.dirname(copyFolder));
  return new Error(
    `Files can't be saved in the folder "${folder}". Check its permissions, or choose another folder in Settings → Document Editor.`,
    { cause: error },
  );
}

/** Puts a file of the service into the editing folder, in place of no bytes but those it may replace. */
export class CopyDownload {
  constructor(
    private readonly parts: EditorParts,
    private readonly problem: LinkProblem,
  ) {}

  run(job: Job): Promise<Downloaded> {
    const { state, queues } = this.parts;
    return queues.run(job.entryId, async () => {
      const entry = state.entries.get(job.entryId) ?? this.newEntry(job);
      const { signal } = state.runOf(entry.id).givingUp;
      state.setProgress(entry.id, { status: 'downloading', share: 0 });
      try {
        await this.replaceCopy(entry, job);
        if (signal.aborted) return { outcome: DISCARDED };
        return { outcome: { success: true, entryId: entry.id }, toOpen: 'new' };
      } catch (error) {
        if (signal.aborted) {
          if (!entry.localPath) state.remove(entry.id);
          return { outcome: DISCARDED };
        }
        if (error instanceof SavedMeanwhile && entry.localPath) return this.keepCopy(entry);
        return { outcome: await this.fail(entry, job, error) };
      } finally {
        state.setProgress(entry.id, null);
      }
    });
  }

  private newEntry({ entryId, request, file, lockedByOtherName }: Job): DocumentEditorEntry {
    const { name, projectId, projectName, version, latestVersion, fileId } = file;
    const entry: DocumentEditorEntry = {
      ...newEntry(entryId),
      ...accountIds(request.account),
      fileId,
      name,
      projectId,
      projectName,
      version,
      latestVersion,
      lockedByOtherName,
    };
    this.parts.state.add(entry);
    return entry;
  }

  private async replaceCopy(entry: DocumentEditorEntry, job: Job): Promise<void> {
    const { file } = job;
    const { state, tools } = this.parts;
    const target = copyPath(state.settings, entry, file.name);
    const folder = path.dirname(target);
    await mkdir(folder, { recursive: true }).catch((error: unknown) => {
      throw makingFailure(folder, error);
    });
    if (!editability(path.basename(target)).ok) {
      throw new Error(
        `${file.name} can't be opened: its file type can run programs on your computer.`,
      );
    }
    const part = path.join(folder, `.download-${randomUUID()}.part`);
    try {
      const { bytes, contentType } = await this.fetch(entry, job, part);
      // A power cut must not leave a name without its bytes, which would go up as a save.
      await flushFile(part);
      const hash = await digestOf(part);
      const { projectId, projectName, version, latestVersion } = file;
      const arriving: ArrivingCopy = {
        name: file.name,
        projectId,
        projectName,
        version,
        latestVersion,
        localPath: target,
        baseHash: hash,
        seenHash: hash,
        mayBeCutShort: false,
        contentType,
      };
      if (state.settings.markDownloads) await this.mark(part, job);
      const seenSignature = signatureOf(await stat(part));
      await this.place(entry, { part, arriving, seenSignature, job });
      const data = { entryId: entry.id, fileId: entry.fileId, version, bytes };
      tools.log('INFO', 'File downloaded for editing', data);
    } finally {
      await rm(part, { force: true }).catch(() => undefined);
      if (entry.arriving) state.patch(entry.id, { arriving: null });
      if (entry.localPath) watchAgain(this.parts, entry);
    }
  }

  private async fetch({ id }: DocumentEditorEntry, job: Job, part: string) {
    const { request, file } = job;
    const { state } = this.parts;
    const isNewest = request.version === null || request.version === file.latestVersion;
    const result = await download(request.account, file.downloadURL ?? '', part, {
      expectedSize: isNewest ? file.size : 0,
      sizeHint: file.size,
      isWebPage: /^(?:x?html?|shtml)$/.test(extensionOf(file.name)),
      onProgress: (share) => state.setProgress(id, { status: 'downloading', share }),
      signal: state.runOf(id).givingUp.signal,
    });
    if (!result.ok) {
      throw makingFailure(path.dirname(part), result.diskError) ?? new Error(result.error);
    }
    return result;
  }

  /**
   * The step that can lose work. What the copy is about to become is stored first, so that after a
   * crash either copy is known for what it is; and between the last look at the file and its
   * replacement nothing else runs here.
   */
  private async place(
    entry: DocumentEditorEntry,
    arrival: { part: string; arriving: ArrivingCopy; seenSignature: string; job: Job },
  ): Promise<void> {
    const { state, stateFile, watcher } = this.parts;
    const { part, arriving, seenSignature, job } = arrival;
    const { givenUp, lockedByOtherName, request } = job;
    const target = arriving.localPath;
    const own = entry.localPath ? await lookAt(entry.localPath) : null;
    // A save may have gone up after the service named its newest version.
    const isPassed = request.version === null && (entry.version ?? 0) > (arriving.version ?? 0);
    const isReplaceable = ({ hash }: Look): boolean =>
      givenUp ? hash === givenUp.hash : isOnService(entry, hash) && !isPassed;
    if (own && !isReplaceable(own)) throw new SavedMeanwhile();
    const isOwnPlace =
      target === entry.localPath || (own !== null && (await isSameFile(own.path, target)));
    watcher.unwatch(entry.id);
    if (!isOwnPlace) await this.clearTheWay(entry, target);

    if (entry.localPath) {
      state.patch(entry.id, { arriving });
      await stateFile.writeNow();
    }
    await retryWhileBusy(async () => {
      const isUntouched = entry.localPath === '' || isStill(entry.localPath, own);
      if (!isUntouched || (!isOwnPlace && existsSync(target))) throw new SavedMeanwhile();
      renameSync(part, target);
    }, BUSY_PAUSES).catch((error: unknown) => {
      if (!isBusy(error)) throw error;
      const advice = 'Close it there, then click Edit File again.';
      throw new Error(`${arriving.name} is open in another app. ${advice}`);
    });
    if (own && !isOwnPlace && isStill(own.path, own)) {
      await rm(own.path, { force: true }).catch(() => undefined);
    }
    state.patch(entry.id, {
      ...arriving,
      seenSignature,
      status: 'synced',
      // What the person uploaded was another version.
      lastUploadedAt: null,
      pendingUpload: null,
      arriving: null,
      error: null,
      conflict: null,
      lockedByOtherName,
    });
    // The file's app may save at once, and after a crash nobody would know whose save it is.
    await stateFile.writeNow().catch(() => undefined);
  }

  /** A file of that name was left by an earlier edit, or put there by the person. */
  private async clearTheWay({ id, name }: DocumentEditorEntry, target: string): Promise<void> {
    if (!existsSync(target)) return;
    const { dir, name: stem, ext } = path.parse(target);
    const stamp = new Date().toISOString().slice(0, 16).replace(/[:T]/g, '-');
    const free = freeFileName(`${stem} (kept ${stamp})${ext}`, (taken) =>
      existsSync(path.join(dir, taken)),
    );
    try {
      await renameWithRetry(target, path.join(dir, free));
    } catch (error) {
      const message = 'A kept copy is in the way and could not be moved aside';
      this.parts.tools.log('WARN', message, { entryId: id, error: failureCode(error) });
      throw new Error(
        `A copy of ${name} kept from an earlier edit is in the way. Move or rename it in the Document Editor folder, then click Edit File again.`,
        { cause: error },
      );
    }
  }

  private async mark(part: string, { request, entryId }: Job): Promise<void> {
    const host = installationHostOf(request.account);
    const marked = await markFromInternet(part, { hostUrl: host ? `https://${host}/` : '' });
    if (marked.ok) return;
    const message = 'Could not mark the download as from the internet';
    this.parts.tools.log('WARN', message, { entryId, error: marked.error });
  }

  private keepCopy({ id, name }: DocumentEditorEntry): Downloaded {
    const { tools } = this.parts;
    tools.notify(
      `Opened your copy of ${name}`,
      "It was saved while the newer version downloaded, so it wasn't replaced.",
    );
    const message = 'Download not used: the local copy changed meanwhile';
    tools.log('INFO', message, { entryId: id });
    return { outcome: { success: true, entryId: id }, toOpen: 'kept' };
  }

  private async fail(
    entry: DocumentEditorEntry,
    { request }: Job,
    error: unknown,
  ): Promise<Outcome<{ entryId: string }>> {
    const { state, tools } = this.parts;
    const sentence = failureSentence(error);
    const title = `Couldn't open ${entry.name}`;
    tools.log('WARN', 'Download for editing failed', {
      fileId: entry.fileId,
      error: failureCode(error),
    });
    if (entry.localPath) {
      const isConflict = request.replaceLocal && entry.conflict;
      state.patch(
        entry.id,
        isConflict
          ? { status: 'conflict' }
          : { status: 'error', error: { message: sentence, retryable: false } },
      );
      tools.notify(title, sentence);
    } else {
      state.remove(entry.id);
      this.problem.show(title, sentence);
    }
    return failed(sentence);
  }
}
