import type { DocumentEditorEntry } from '@common/document-editor/records';
import { withinTime } from '@main/shared/time-limit';
import { net } from 'electron';

import { DRIVE_LIMIT_MS } from '../../files/drives';
import { nameWithProject, withoutDirectionMarks } from '../../files/file-names';
import { isOnService } from '../local-copy';
import type { EditorState } from '../state/editor-state';
import { isHeldByItsApp } from './lock-files';

/** What stays behind when the app quits now. */
export interface QuitSummary {
  /** Saves that aren't on the service, and why. */
  notUploaded: { name: string; reason: string }[];
  openInApp: { name: string }[];
  /** The next start uploads none of it by itself. */
  isLeftToPerson?: boolean;
}

/** Whoever can't reach the service for longer should know, though it is tried on and on. */
const QUIET_RETRIES = 3;

interface SummaryOptions {
  /** Nothing will be tried again. */
  isForGood?: boolean;
}

export async function quitSummaryOf(
  state: EditorState,
  { isForGood = false }: SummaryOptions = {},
): Promise<QuitSummary> {
  // The last try while the app quits can't get anywhere without a network.
  const canTryAgain = !isForGood && net.isOnline();
  const entries = [...state.entries.values()].filter(({ status }) => status !== 'missing');
  const looks = await Promise.all(
    entries.map(async (entry) => {
      const projectName = state.tellingProject(entry);
      const name = withoutDirectionMarks(nameWithProject({ name: entry.name, projectName }));
      const reason = reasonNotUploaded(state, entry, canTryAgain);
      const isWaiting = entry.status === 'error';
      const isOpen = reason === null && !isWaiting && (await isOpenInApp(entry));
      return { name, reason, isOpen };
    }),
  );
  return {
    notUploaded: looks.flatMap(({ name, reason }) => (reason === null ? [] : { name, reason })),
    openInApp: looks.flatMap(({ name, isOpen }) => (isOpen ? { name } : [])),
    isLeftToPerson:
      state.settings.uploadMode === 'manual' ||
      entries.some(({ status, mayBeCutShort }) => status === 'conflict' || mayBeCutShort),
  };
}

function reasonNotUploaded(
  state: EditorState,
  entry: DocumentEditorEntry,
  canTryAgain: boolean,
): string | null {
  const { scheduledUpload, progress, retries } = state.runOf(entry.id);
  switch (entry.status) {
    case 'error': {
      // A download that failed leaves nothing to upload.
      if (!entry.error?.retryable && isOnService(entry, entry.seenHash)) return null;
      // A try that still waits is made while the app quits, one under way is waited for.
      const isTried = scheduledUpload !== null || progress !== null;
      if (isTried && retries <= QUIET_RETRIES && canTryAgain) return null;
      return entry.error?.message ?? 'The last upload failed.';
    }
    case 'conflict':
      return 'Someone uploaded a newer version. Choose what to keep in the Document Editor.';
    case 'changed':
      if (state.settings.uploadMode === 'manual') {
        return 'Saved, but not uploaded: uploads are set to manual. Click Upload in the Document Editor.';
      }
      return canTryAgain ? null : 'Saved, but not uploaded yet.';
    default:
      return null;
  }
}

async function isOpenInApp({ localPath }: DocumentEditorEntry): Promise<boolean> {
  let isHeld = false;
  const look = isHeldByItsApp(localPath, { probe: false }).then((answer) => (isHeld = answer));
  await withinTime(look, DRIVE_LIMIT_MS).catch(() => undefined);
  return isHeld;
}
