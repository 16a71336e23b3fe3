import type { DocumentEditorEntry } from '@common/document-editor/records';
import { withinTime } from '@main/shared/time-limit';

import { isOnService } from '../local-copy';
import type { EditorState } from '../state/editor-state';
import { isHeldByItsApp } from './lock-files';

/** What stays behind when the app quits now. */
export interface QuitSummary {
  /** Saves that aren't on the service, and why. */
  notUploaded: { name: string; reason: string }[];
  openInApp: { name: string }[];
}

/** A folder on a network that is gone must not hold the quit. */
const LOOK_LIMIT_MS = 1000;

export async function quitSummaryOf(state: EditorState): Promise<QuitSummary> {
  const entries = [...state.entries.values()].filter(({ status }) => status !== 'missing');
  const looks = await Promise.all(
    entries.map(async (entry) => {
      const { name } = entry;
      const reason = reasonNotUploaded(state, entry);
      const isWaiting = entry.status === 'error';
      const isOpen = reason === null && !isWaiting && (await isOpenInApp(entry));
      return { name, reason, isOpen };
    }),
  );
  return {
    notUploaded: looks.flatMap(({ name, reason }) => (reason === null ? [] : { name, reason })),
    openInApp: looks.flatMap(({ name, isOpen }) => (isOpen ? { name } : [])),
  };
}

function reasonNotUploaded(state: EditorState, entry: DocumentEditorEntry): string | null {
  switch (entry.status) {
    case 'error':
      // A download that failed leaves nothing to upload.
      if (!entry.error?.retryable && isOnService(entry, entry.seenHash)) return null;
      // A try that still waits is made while the app quits.
      return state.runOf(entry.id).scheduledUpload
        ? null
        : (entry.error?.message ?? 'The last upload failed.');
    case 'conflict':
      return 'Someone uploaded a newer version. Choose what to keep in the Document Editor.';
    case 'changed':
      return state.settings.uploadMode === 'manual'
        ? 'Saved, but not uploaded: uploads are set to manual. Click Upload in the Document Editor.'
        : null;
    default:
      return null;
  }
}

async function isOpenInApp({ localPath }: DocumentEditorEntry): Promise<boolean> {
  let isHeld = false;
  const look = isHeldByItsApp(localPath, { probe: false }).then((answer) => (isHeld = answer));
  await withinTime(look, LOOK_LIMIT_MS).catch(() => undefined);
  return isHeld;
}
