import type {
  DocumentEditorEntry,
  DocumentEditorRow,
  DocumentEditorState,
} from '@common/document-editor/records';

import { accountLabel } from '../../files/account-site';
import { extensionOf, withoutDirectionMarks } from '../../files/file-names';
import { tellsWhoHasFilesOpen } from '../../files/open-files';
import { linkHandler } from '../../links/link-handler';
import { defaultFolder, editingFolder } from '../folders';
import type { EditorState } from './editor-state';

/** The editor as its windows show it. */
export function snapshotOf(state: EditorState): DocumentEditorState {
  const folder = editingFolder(state.settings);
  const entries = [...state.entries.values()]
    .toSorted((one, other) => other.openedAt.localeCompare(one.openedAt))
    .map((entry) => rowOf(state, entry));
  return {
    enabled: state.isEnabled,
    settings: { ...state.settings, folder, folderIsDefault: folder === defaultFolder() },
    protocol: { isDefault: linkHandler.isThisApp, supported: linkHandler.isClaimable() },
    accountCount: new Set(entries.map(({ accountUuid }) => accountUuid)).size,
    entries,
    problem: state.problem,
    openings: [...state.openings],
    choice: state.choice,
  };
}

function rowOf(state: EditorState, entry: DocumentEditorEntry): DocumentEditorRow {
  const account = state.accountFor(entry);
  const { id, accountUuid, fileId, name, version, localPath, openedAt, updatedAt } = entry;
  const { progress, scheduledUpload, inItsApp } = state.runOf(id);
  return {
    id,
    accountUuid,
    fileId,
    name: withoutDirectionMarks(name),
    version,
    localPath,
    openedAt,
    updatedAt,
    accountLabel: account ? accountLabel(account) : 'Signed-out account',
    projectName: state.tellingProject(entry),
    extension: extensionOf(name),
    latestVersion: entry.latestVersion,
    lastUploadedAt: entry.lastUploadedAt,
    lockedByOtherName: entry.lockedByOtherName,
    status: progress?.status ?? entry.status,
    progress: progress?.share ?? null,
    error: entry.status === 'error' ? entry.error : null,
    conflict: entry.status === 'conflict' ? entry.conflict : null,
    uploadDueAt: scheduledUpload?.dueAt ?? null,
    uploadWaitFrom: scheduledUpload?.since ?? null,
    letGoByItsApp: inItsApp === 'closed',
    closedInItsApp: tellsWhoHasFilesOpen && inItsApp === 'closed',
  };
}
