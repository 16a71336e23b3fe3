import type { DocumentEditorEntry } from '@common/document-editor/records';
import type { Outcome } from '@common/shell/records';
import { shell } from 'electron';

import { isThere } from '../../files/drives';
import { extensionOf } from '../../files/file-names';
import { otherLockHolder } from '../../files/file-record';
import { getFile, lockFile } from '../../files/files-api';
import { failed, UNKNOWN_FILE } from '../failures';
import type { Unlocks } from '../finishing/unlocks';
import { noteMissing } from '../missing-copy';
import type { EditorParts } from '../parts';
import { openInApp } from './open-in-app';

const GONE = failed('The file is no longer on this computer.');

/** Opens local copies in their apps, and shows them in their folders. */
export class LocalOpening {
  constructor(
    private readonly parts: EditorParts,
    private readonly unlocks: Unlocks,
  ) {}

  async openLocal(entryId: string): Promise<Outcome<{ entryId: string }>> {
    const { state } = this.parts;
    const entry = state.entries.get(entryId);
    if (!entry) return UNKNOWN_FILE;
    if (!(await isThere(entry.localPath))) {
      // A new file has no copy before its download ends.
      if (entry.localPath) noteMissing(this.parts, entry);
      return GONE;
    }
    void this.renewLock(entry);
    return this.open(entry);
  }

  async reveal(entryId: string): Promise<Outcome> {
    const entry = this.parts.state.entries.get(entryId);
    if (!entry || !(await isThere(entry.localPath))) return GONE;
    shell.showItemInFolder(entry.localPath);
    return { success: true };
  }

  async open({ id, name, localPath }: DocumentEditorEntry): Promise<Outcome<{ entryId: string }>> {
    const { tools } = this.parts;
    const opened = await openInApp(localPath);
    const extension = extensionOf(name) || null;
    if (opened.ok) {
      if (opened.offeredChooser) {
        const message = 'No default app; offered the Open with chooser';
        tools.log('INFO', message, { entryId: id, extension });
      }
      return { success: true, entryId: id };
    }
    tools.log('WARN', 'No app opened a file', { entryId: id, extension, error: opened.message });
    const kind = extension ? `.${extension}` : 'this kind of';
    const message = `Nothing on this computer opens ${kind} files. The file is in your Document Editor folder.`;
    tools.notify(`No app opened ${name}`, message);
    shell.showItemInFolder(localPath);
    return failed(message);
  }

  /** Somebody may have taken the lock, or given it back, since the file was opened last. */
  async renewLock(entry: DocumentEditorEntry): Promise<void> {
    const { state } = this.parts;
    const account = state.accountFor(entry);
    if (!account) return;
    const found = await getFile(account, entry.fileId);
    if (!found.ok || !state.entries.has(entry.id)) return;
    if (found.file.isLocked) {
      state.patch(entry.id, { lockedByOtherName: otherLockHolder(found.file, entry.userId) });
      return;
    }
    const locked = await lockFile(account, entry.fileId);
    if (!locked.ok) return;
    if (state.entries.has(entry.id)) state.patch(entry.id, { lockedByOtherName: null });
    // The person was done before the lock came.
    else await this.unlocks.release(entry);
  }
}
