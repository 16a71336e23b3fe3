import type { DocumentEditorEntry } from '@common/document-editor/records';
import type { Outcome } from '@common/shell/records';
import { randomUUID } from 'node:crypto';

import { otherLockHolder, type FileRecord } from '../../files/file-record';
import { getFile, lockFile } from '../../files/files-api';
import type { EditorDependencies } from '../dependencies';
import { failed } from '../failures';
import type { LeftOpen } from '../finishing/left-open';
import type { Unlocks } from '../finishing/unlocks';
import { isOnService, lookAt, type Look } from '../local-copy';
import type { EditorParts } from '../parts';
import { accountIds } from '../state/account-ids';
import type { Consent } from './consent';
import type { CopyDownload } from './copy-download';
import type { LinkProblem } from './link-problem';
import type { LocalOpening } from './local-opening';
import { isJustLocked } from './locked-files';
import { refusalOf } from './refused-file';
import type { OpenFileRequest } from './requests';
import { COULD_NOT_OPEN, unreadableSentence } from './unreadable-file';

type Opened = Outcome<{ entryId: string }>;

type FileOfPerson = Pick<DocumentEditorEntry, 'installationId' | 'userId' | 'fileId'>;

const keyOf = ({ installationId, userId, fileId }: FileOfPerson): string =>
  `${installationId}:${userId}:${fileId}`;

/** Brings a file of the service to this computer and opens it there. */
export class FileOpening {
  private readonly attempts = new Map<string, Promise<Opened>>();

  constructor(
    private readonly parts: EditorParts,
    private readonly options: {
      local: LocalOpening;
      download: CopyDownload;
      problem: LinkProblem;
      unlocks: Unlocks;
      leftOpen: LeftOpen;
      consent: Consent;
      showWindow: EditorDependencies['showWindow'];
    },
  ) {}

  /** Clicks that follow each other open a file once. */
  openFile(request: OpenFileRequest): Promise<Opened> {
    const key = keyOf({ ...accountIds(request.account), fileId: request.fileId });
    const running = this.attempts.get(key);
    if (running) {
      request.showSearch?.(false);
      void this.parts.tools.showOpenQuestion();
      return running;
    }
    const attempt = this.attempt(request).finally(() => this.attempts.delete(key));
    this.attempts.set(key, attempt);
    return attempt;
  }

  isOpening(file: FileOfPerson): boolean {
    return this.attempts.has(keyOf(file));
  }

  /**
   * The app quits, and half a file is of no use to the next start. Completes when the locks are given
   * back.
   */
  async dropDownloads(): Promise<void> {
    const { state } = this.parts;
    const dropped = [...state.entries.values()].filter(
      ({ id }) => state.runOf(id).progress?.status === 'downloading',
    );
    for (const { id } of dropped) {
      const run = state.runOf(id);
      run.givingUp.abort();
      // What was saved in the copy that is there goes up all the same.
      run.givingUp = new AbortController();
    }
    await Promise.allSettled(dropped.map((entry) => this.attempts.get(keyOf(entry))));
  }

  private async attempt(request: OpenFileRequest): Promise<Opened> {
    const { state, timing } = this.parts;
    const { consent, problem, unlocks } = this.options;
    const { account, fileId, version, replaceLocal = false } = request;
    const entry = state.findEntry(account, fileId);
    const copy = entry && (await this.lookAtCopy(entry));
    if (entry && copy && !replaceLocal) {
      const hasChanges = holdsChanges(entry, copy);
      const isAskedFor = version === null || version === entry.version;
      if (hasChanges || isAskedFor) return this.openOwnCopy(request, entry, { isAskedFor });
    }

    const found = await getFile(account, fileId, { version });
    request.showSearch?.(false);
    const foundAt = performance.now();
    if (!found.ok) {
      const sentence = unreadableSentence(found.status, account);
      problem.show(COULD_NOT_OPEN, sentence);
      return failed(sentence);
    }
    const { virusFound, serverNow } = found;
    let { file } = found;
    const clickedAt = (request.arrivedAt ?? Infinity) + serverNow - Date.now();
    const isOwnLock = file.isLocked && file.lockedBy === accountIds(account).userId;
    let isLockOfClick = isOwnLock && isJustLocked({ account, file }, clickedAt);

    const lockedFile = { fileId: file.fileId, name: file.name, ...accountIds(account) };
    let forgetLock: (() => void) | undefined;
    let opened: Opened | null =
      this.refuse(file, virusFound) ??
      ((await consent.isGiven(request, file, entry)) ? null : failed('cancelled'));
    if (!opened && performance.now() - foundAt > timing.readingMs) {
      // Colleagues went on while the person was asked.
      request.showSearch?.(true);
      const now = await getFile(account, fileId, { version });
      request.showSearch?.(false);
      if (now.ok) {
        ({ file } = now);
        opened = this.refuse(file, now.virusFound);
      }
    }
    if (!opened) {
      const takesLock = !file.isLocked && request.lockIfUnlocked;
      if (!entry && (takesLock || isLockOfClick)) forgetLock = await unlocks.foresee(lockedFile);
      const lock = takesLock && lockFile(account, file.fileId);
      opened = await this.download(request, file, { entry, givenUp: replaceLocal ? copy : null });
      if (lock && !opened.success) isLockOfClick = (await lock).ok;
    }
    // Nobody edits the file now, so colleagues may.
    if (!opened.success && isLockOfClick && !state.findEntry(account, file.fileId)) {
      await unlocks.release(lockedFile);
    }
    forgetLock?.();
    return opened;
  }

  private async openOwnCopy(
    request: OpenFileRequest,
    { id, name, status }: DocumentEditorEntry,
    { isAskedFor }: { isAskedFor: boolean },
  ): Promise<Opened> {
    request.showSearch?.(false);
    if (!(await this.options.consent.isWanted(request, name))) return failed('cancelled');
    if (!isAskedFor) {
      this.parts.tools.notify(
        `Opened your copy of ${name}`,
        "It has changes that haven't been uploaded yet, so it wasn't replaced.",
      );
    }
    // There they choose what to keep; until then no save goes up.
    if (status === 'conflict') this.options.showWindow({ unasked: true });
    return this.options.local.openLocal(id);
  }

  private async download(
    request: OpenFileRequest,
    file: FileRecord,
    { entry, givenUp }: { entry: DocumentEditorEntry | null; givenUp: Look | null },
  ): Promise<Opened> {
    const { local, leftOpen, download } = this.options;
    await leftOpen.takeBackOpen(request);
    const former = this.parts.state.findEntry(request.account, request.fileId);
    const { outcome, toOpen } = await download.run({
      request,
      file,
      entryId: former?.id ?? randomUUID(),
      givenUp,
      lockedByOtherName: otherLockHolder(file, accountIds(request.account).userId),
    });
    // Outside the file's queue: some systems take their time over it.
    if (toOpen === 'kept' && outcome.success) return local.openLocal(outcome.entryId);
    const opened = outcome.success && this.parts.state.entries.get(outcome.entryId);
    if (toOpen !== 'new' || !opened) return outcome;
    // It was done while this waited, and has given its lock back.
    if (entry && opened !== entry) void local.renewLock(opened);
    return local.open(opened);
  }

  /** A copy that can't be read counts as changed: nobody may replace it. */
  private lookAtCopy({ localPath }: DocumentEditorEntry): Promise<Look | null> {
    return lookAt(localPath).catch(() => ({ path: localPath, signature: '', hash: '' }));
  }

  private refuse(file: FileRecord, virusFound: boolean): Opened | null {
    const refusal = refusalOf(file, virusFound);
    if (!refusal) return null;
    const { title, message, error, extension } = refusal;
    if (extension !== undefined) {
      const data = { fileId: file.fileId, extension, reason: error };
      this.parts.tools.log('WARN', 'Refused to open a file type', data);
    }
    this.options.problem.show(title, message);
    return failed(error);
  }
}

const holdsChanges = (entry: DocumentEditorEntry, copy: Look): boolean =>
  entry.status === 'conflict' || entry.status === 'changed' || !isOnService(entry, copy.hash);
