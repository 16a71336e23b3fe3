import type { DocumentEditorEntry } from '@common/document-editor/records';

import { accountLabel } from '../../files/account-site';
import { withoutDirectionMarks } from '../../files/file-names';
import { otherLockHolder, type FileRecord } from '../../files/file-record';
import { isHeldByItsApp } from '../finishing/lock-files';
import type { EditorParts } from '../parts';
import { accountIds } from '../state/account-ids';
import { copyPath } from './copy-path';
import type { OpenFileRequest } from './requests';

/** What the person has to agree to before a file opens. */
export class Consent {
  constructor(private readonly parts: Pick<EditorParts, 'state' | 'tools'>) {}

  /** Anybody can write a link, but only the person's click opens a file. */
  async isWanted(
    { account, intentProven, askedBy }: OpenFileRequest,
    name: string,
  ): Promise<boolean> {
    if (intentProven) return true;
    return this.parts.tools.confirm({
      title: `Edit ${quotedName(name)}?`,
      body: `A link asked to open this file from ${accountLabel(account)}. It will download and open in its app, and changes you save will upload to Lumivane.`,
      confirmLabel: 'Open',
      askedBy,
      unasked: true,
    });
  }

  /** Asks all that there is to ask before the file is downloaded. */
  async isGiven(
    request: OpenFileRequest,
    file: FileRecord,
    entry: DocumentEditorEntry | null,
  ): Promise<boolean> {
    if (!(await this.isWanted(request, file.name))) return false;
    const quoted = quotedName(file.name);
    const questions = [
      file.canEdit === false &&
        !entry && {
          title: `You may not be able to upload changes to ${quoted}`,
          body: 'Your Lumivane account can view this file but may not be allowed to add new versions of it.',
          confirmLabel: 'Open anyway',
        },
      otherLockHolder(file, accountIds(request.account).userId) &&
        !request.replaceLocal && {
          title: `${quoted} is locked by someone else`,
          body: "You can open it, but your changes can't be uploaded until it is unlocked.",
          confirmLabel: 'Open anyway',
        },
      (await this.isStillOpen(request, file, entry)) && {
        title: `${quoted} looks like it is still open in its app`,
        body: 'Close it there first, then continue. What is saved from there later would go over the version that opens now.',
        confirmLabel: 'Continue',
        isRisky: true,
      },
    ];
    const { askedBy } = request;
    let unasked = request.intentProven;
    for (const question of questions) {
      if (!question) continue;
      const text = { icon: 'warning', ...question } as const;
      if (!(await this.parts.tools.confirm({ ...text, askedBy, unasked }))) return false;
      unasked = false;
    }
    return true;
  }

  /** An app writes back what it has open, whatever has come to lie in that place. */
  private isStillOpen(
    request: OpenFileRequest,
    { fileId, name }: FileRecord,
    entry: DocumentEditorEntry | null,
  ): Promise<boolean> {
    const { state } = this.parts;
    const former = entry ?? state.findEntry(request.account, fileId, state.leftOpen);
    const place = { ...accountIds(request.account), fileId, localPath: '' };
    return isHeldByItsApp(former?.localPath || copyPath(state.settings, place, name));
  }
}

const quotedName = (name: string): string => `"${withoutDirectionMarks(name)}"`;
