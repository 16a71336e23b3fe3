import type { AccountRecord } from '@common/accounts/records';
import type { DocumentEditorEntry, PendingUpload } from '@common/document-editor/records';
import { setTimeout as pause } from 'node:timers/promises';

import { accountLabel } from '../../files/account-site';
import type { FileRecord } from '../../files/file-record';
import { getFile } from '../../files/files-api';
import { UNREACHED } from '../failures';
import type { EditorParts } from '../parts';
import type { EditorTools } from '../tools';
import { refusalOf, UploadFailure } from './upload-failures';

/** Finds out what became of versions that the service was asked for and told nothing of. */
export class UnansweredVersions {
  constructor(private readonly parts: Pick<EditorParts, 'state' | 'tools' | 'timing'>) {}

  /**
   * Completes when the entry's pending upload is a version, or won't become one any more: the next
   * save must not go up before it, or it would be buried by the older one. Answers whether the local
   * copy is now based on it. Rejects while the service can't be asked.
   */
  async settle(
    entry: DocumentEditorEntry,
    account: AccountRecord,
    { mayStillCome = true } = {},
  ): Promise<boolean> {
    const { state, timing, tools } = this.parts;
    const { id, fileId } = entry;
    const { signal } = state.runOf(id).givingUp;
    const since = performance.now();
    if (entry.pendingUpload) state.setProgress(id, { status: 'uploading', share: null });
    while (entry.pendingUpload) {
      const { pendingUpload } = entry;
      const found = await getFile(account, fileId);
      signal.throwIfAborted();
      if (!found.ok) {
        const refusal = refusalOf('check', found.status, accountLabel(account));
        throw refusal.needsUser ? refusal : new UploadFailure(UNREACHED);
      }
      const version = ownVersionIn(found.file, entry, pendingUpload);
      if (version !== null) {
        tellOfOneBetween(tools, entry, version);
        state.patch(id, {
          version,
          latestVersion: version,
          baseHash: pendingUpload.hash,
          lastUploadedAt: pendingUpload.startedAt,
          pendingUpload: null,
        });
        tools.log('INFO', 'An earlier upload had landed', { entryId: id, fileId, version });
        return true;
      }
      // The person has to choose first, and it may still come after that.
      if (mayStillCome && isNewer(found.file, knownVersion(entry))) return false;

      // The clock may have been put back since.
      const waitedMs = Math.max(
        Date.now() - Date.parse(pendingUpload.startedAt),
        performance.now() - since,
      );
      if (!mayStillCome || !(waitedMs < timing.answerLimitMs)) {
        state.patch(id, { pendingUpload: null });
        return false;
      }
      await pause(timing.answerPauseMs, undefined, { signal, ref: false });
    }
    return false;
  }
}

/** The newest version that the entry knows of. */
export const knownVersion = ({ latestVersion, version }: DocumentEditorEntry): number =>
  Math.max(latestVersion ?? 0, version ?? 0);

export const isNewer = ({ latestVersion }: FileRecord, version: number): boolean =>
  (latestVersion ?? 0) > version;

/** To be called before the entry takes over its new version: another may lie below, unknown here. */
export function tellOfOneBetween(
  { notify }: Pick<EditorTools, 'notify'>,
  entry: DocumentEditorEntry,
  version: number,
): void {
  if (version <= knownVersion(entry) + 1) return;
  notify(
    `${entry.name} may lack changes`,
    `Version ${version - 1} was uploaded just before your last save, which is version ${version}. Compare them on Lumivane, and add what is missing.`,
  );
}

/** The number that an upload got, when the service's newest version is its; null otherwise. */
export function ownVersionIn(
  file: FileRecord,
  { userId }: DocumentEditorEntry,
  { fromVersion, size }: PendingUpload,
): number | null {
  const { latestVersion, uploadedById } = file;
  const next = (fromVersion ?? 0) + 1;
  if (latestVersion === null || latestVersion < next) return null;
  if (size && file.size && file.size !== size) return null;
  // With others before it, only its maker's name tells it from a colleague's.
  const isOwn = uploadedById === userId;
  const mayBeOwn = latestVersion === next && (!uploadedById || !userId);
  return isOwn || mayBeOwn ? latestVersion : null;
}
