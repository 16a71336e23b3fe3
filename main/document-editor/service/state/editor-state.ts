import type { AccountRecord } from '@common/accounts/records';
import type {
  DocumentEditorEntry,
  DocumentEditorSettings,
  DocumentEditorState,
  PendingUnlock,
} from '@common/document-editor/records';
import { documentEditorSettingsOf } from '@common/settings/document-editor';

import { accountIds, type OfAccount } from './account-ids';
import { newEntryRun, type EntryRun } from './entry-run';

interface Followers {
  /** Something shows differently. */
  onChange(): void;
  /** Something that outlives the app is different. */
  onStoredChange(): void;
}

/** What opening, uploading and finishing share. */
export class EditorState {
  isEnabled = false;
  accounts: readonly AccountRecord[] = [];
  settings: DocumentEditorSettings = documentEditorSettingsOf(null);
  readonly entries = new Map<string, DocumentEditorEntry>();
  /** Done, but still open in their apps. */
  readonly leftOpen = new Map<string, DocumentEditorEntry>();
  pendingUnlocks: PendingUnlock[] = [];
  problem: DocumentEditorState['problem'] = null;
  openings: DocumentEditorState['openings'] = [];
  choice: DocumentEditorState['choice'] = null;
  private readonly runs = new Map<string, EntryRun>();

  constructor(private readonly followers: Followers) {}

  add(entry: DocumentEditorEntry): void {
    this.entries.set(entry.id, entry);
    this.storedChange();
  }

  /** Nothing happens to an entry that has ended. */
  patch(id: string, fields: Partial<DocumentEditorEntry>): void {
    const entry = this.entries.get(id);
    if (!entry) return;
    Object.assign(entry, fields, { updatedAt: new Date().toISOString() });
    this.storedChange();
  }

  remove(id: string): void {
    clearTimeout(this.runs.get(id)?.scheduledUpload?.timer);
    this.runs.delete(id);
    this.entries.delete(id);
    this.storedChange();
  }

  runOf(id: string): EntryRun {
    const known = this.runs.get(id);
    if (known) return known;
    const run = newEntryRun();
    // Late news of an entry that has ended leaves nothing behind.
    if (this.entries.has(id)) this.runs.set(id, run);
    return run;
  }

  setProgress(id: string, progress: EntryRun['progress']): void {
    const run = this.runOf(id);
    if (run.progress === progress) return;
    run.progress = progress;
    this.change();
  }

  change(): void {
    this.followers.onChange();
  }

  storedChange(): void {
    this.followers.onStoredChange();
    this.followers.onChange();
  }

  /** The account, also after the same person came back to the same site under another id. */
  accountFor(record: OfAccount): AccountRecord | null {
    const known = this.accounts.find(({ uuid }) => uuid === record.accountUuid);
    if (known) return known;
    const successor = this.accounts.find(({ account }) => {
      const { installation, user } = account ?? {};
      return (
        String(installation?.id) === record.installationId && String(user?.id) === record.userId
      );
    });
    if (!successor) return null;
    record.accountUuid = successor.uuid;
    this.followers.onStoredChange();
    return successor;
  }

  /** By the person and their site: the account may have been signed out since, or have another id. */
  findEntry(
    account: AccountRecord,
    fileId: string,
    among: ReadonlyMap<string, DocumentEditorEntry> = this.entries,
  ): DocumentEditorEntry | null {
    const { installationId, userId } = accountIds(account);
    const isMeant = (entry: DocumentEditorEntry): boolean =>
      entry.fileId === fileId && entry.installationId === installationId && entry.userId === userId;
    return [...among.values()].find(isMeant) ?? null;
  }

  /** The project's name, where the file's own doesn't tell it from another one here. */
  tellingProject({ id, name, projectName }: DocumentEditorEntry): string | null {
    const entries = [...this.entries.values()];
    const hasNamesake = entries.some((other) => other.id !== id && other.name === name);
    return (hasNamesake && projectName) || null;
  }
}
