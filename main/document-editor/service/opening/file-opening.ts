import type { DocumentEditorEntry } from '@common/document-editor/records';
import type { Outcome } from '@common/shell/records';
import { randomUUID } from 'node:crypto';

import { editability, safeFileName } from '../../files/file-names';
import type { FileRecord } from '../../files/file-record';
import { getFile, lockFile } from '../../files/files-api';
import { failed } from '../failures';
import { isOnService, lookAt, type Look } from '../local-copy';
import type { EditorParts } from '../parts';
import { accountIds, accountLabel } from '../state/editor-state';
import type { CopyDownload } from './copy-download';
import type { LinkProblem } from './link-problem';
import type { LocalOpening } from './local-opening';
import type { OpenFileRequest } from './requests';
import { unreadableSentence } from './unreadable-file';

const LARGEST_BYTES = 262_144_000;

type Opened = Outcome<{ entryId: string }>;

/** Brings a file of the service to this computer and opens it there. */
export class FileOpening {
  private readonly attempts = new Map<string, Promise<Opened>>();

  constructor(
    private readonly parts: EditorParts,
    private readonly options: {
      local: LocalOpening;
      download: CopyDownload;
      problem: LinkProblem;
    },
  ) {}

  /** Clicks that follow each other open a file once. */
  openFile(request: OpenFileRequest): Promise<Opened> {
    const { installationId, userId } = accountIds(request.account);
    const key = `${installationId}:${userId}:${request.fileId}`;
    const running = this.attempts.get(key);
    if (running) return running;
    const attempt = this.attempt(request).finally(() => this.attempts.delete(key));
    this.attempts.set(key, attempt);
    return attempt;
  }

  private async attempt(request: OpenFileRequest): Promise<Opened> {
    const { state, tools } = this.parts;
    const { account, fileId, version, replaceLocal = false } = request;
    const entry = state.findEntry(account, fileId);
    const copy = entry && (await this.lookAtCopy(entry));
    if (entry && copy && !replaceLocal) {
      const hasChanges = holdsChanges(entry, copy);
      if (hasChanges || version === null || version === entry.version) {
        if (!(await this.isWanted(request, entry.name))) return failed('cancelled');
        if (hasChanges && version !== null && version !== entry.version) {
          tools.notify(
            `Opened your copy of ${entry.name}`,
            "It has changes that haven't been uploaded yet, so it wasn't replaced.",
          );
        }
        return this.options.local.openLocal(entry.id);
      }
    }

    const found = await this.findOnService(request);
    if (!found.success) return found;
    const { file } = found;
    const refusal = await this.askBeforeOpening(request, file, entry !== null);
    if (refusal) return refusal;

    const isForeign = isLockedByOther(request, file);
    const lock =
      !file.isLocked && request.lockIfUnlocked ? lockFile(account, file.fileId) : undefined;
    const { outcome, toOpen } = await this.options.download.run({
      request,
      file,
      entryId: entry?.id ?? randomUUID(),
      givenUp: replaceLocal ? copy : null,
      lockedByOtherName: isForeign ? (file.lockedByName ?? 'Someone else') : null,
      lock,
    });
    // Outside the file's queue: some systems take their time over it.
    if (toOpen === 'new') return this.openNew(outcome);
    return toOpen === 'kept' && outcome.success
      ? this.options.local.openLocal(outcome.entryId)
      : outcome;
  }

  private openNew(outcome: Opened): Promise<Opened> | Opened {
    const entry = outcome.success && this.parts.state.entries.get(outcome.entryId);
    return entry ? this.options.local.open(entry) : outcome;
  }

  /** A copy that can't be read counts as changed: nobody may replace it. */
  private lookAtCopy({ localPath }: DocumentEditorEntry): Promise<Look | null> {
    return lookAt(localPath).catch(() => ({ path: localPath, signature: '', hash: '' }));
  }

  private async findOnService(request: OpenFileRequest): Promise<Outcome<{ file: FileRecord }>> {
    const { account, fileId, version } = request;
    const { problem } = this.options;
    const found = await getFile(account, fileId, { version });
    if (!found.ok) {
      const sentence = unreadableSentence(found.status, account);
      problem.show("Couldn't open the file", sentence);
      return failed(sentence);
    }
    const { file, virusFound } = found;
    const refuse = (title: string, message: string, error: string) => {
      problem.show(title, message);
      return failed(error);
    };
    if (virusFound) {
      const message = 'Lumivane flagged it as containing a virus.';
      return refuse(`${file.name} wasn't opened`, message, 'virus');
    }
    const refusedType = [file.name, safeFileName(file.name)].map(editability).find(isRefused);
    if (refusedType) {
      const { reason, extension } = refusedType;
      const data = { fileId, extension, reason };
      this.parts.tools.log('WARN', 'Refused to open a file type', data);
      const message =
        reason === 'archive'
          ? "Archives can't be edited. Download it from Lumivane instead."
          : `.${extension} files can run programs on your computer, so the Document Editor never opens them.`;
      return refuse(`${file.name} wasn't opened`, message, reason);
    }
    if (!file.downloadURL) {
      const message = 'It may be stored outside Lumivane.';
      return refuse(`${file.name} can't be downloaded`, message, 'no download url');
    }
    if (file.size > LARGEST_BYTES) {
      const message =
        "Files over 250 MB can't be uploaded from this app. Download it from Lumivane instead.";
      return refuse(`${file.name} is too big to edit here`, message, 'too large');
    }
    return { success: true, file };
  }

  /** Anybody can write a link, but only the person's click opens a file. */
  private async isWanted(
    { account, intentProven, askedBy }: OpenFileRequest,
    name: string,
  ): Promise<boolean> {
    if (intentProven) return true;
    return this.parts.tools.confirm({
      title: `Edit "${name}"?`,
      body: `A link asked to open this file from ${accountLabel(account)}. It will download and open in its app, and changes you save will upload to Lumivane.`,
      confirmLabel: 'Open',
      askedBy,
    });
  }

  private async askBeforeOpening(
    request: OpenFileRequest,
    file: FileRecord,
    isKnown: boolean,
  ): Promise<Opened | null> {
    if (!(await this.isWanted(request, file.name))) return failed('cancelled');
    const quoted = `"${file.name}"`;
    const { askedBy } = request;
    const questions = [
      file.canEdit === false &&
        !isKnown && {
          icon: 'warning' as const,
          title: `You may not be able to upload changes to ${quoted}`,
          body: 'Your Lumivane account can view this file but may not be allowed to add new versions of it.',
          confirmLabel: 'Open anyway',
        },
      isLockedByOther(request, file) &&
        !request.replaceLocal && {
          icon: 'warning' as const,
          title: `${quoted} is locked by someone else`,
          body: "You can open it, but your changes can't be uploaded until it is unlocked.",
          confirmLabel: 'Open anyway',
        },
    ];
    for (const question of questions) {
      if (question && !(await this.parts.tools.confirm({ ...question, askedBy }))) {
        return failed('cancelled');
      }
    }
    return null;
  }
}

const holdsChanges = (entry: DocumentEditorEntry, copy: Look): boolean =>
  entry.status === 'conflict' || entry.status === 'changed' || !isOnService(entry, copy.hash);

type Refused = Extract<ReturnType<typeof editability>, { ok: false }>;
const isRefused = (answer: ReturnType<typeof editability>): answer is Refused => !answer.ok;

function isLockedByOther(
  { account }: OpenFileRequest,
  { isLocked, lockedBy }: FileRecord,
): boolean {
  return isLocked && lockedBy !== accountIds(account).userId;
}
