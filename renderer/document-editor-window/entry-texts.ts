import type { DocumentEditorRow, ShownEntryStatus } from '@common/document-editor/records';
import { percentOf } from '@shared/document-editor/percent';
import { uploadedWhen, uploadsWhen } from './when-texts';

/** The name with its extension, which it may have already. */
export function displayName({ name, extension }: { name: string; extension: string }): string {
  const ending = extension && `.${extension}`;
  return name.toLowerCase().endsWith(ending.toLowerCase()) ? name : name + ending;
}

type Progress = Pick<DocumentEditorRow, 'progress'>;

const percentText = ({ progress }: Progress): string =>
  progress === null ? '' : ` ${percentOf(progress)}%`;

const STATUS_TEXTS: Record<ShownEntryStatus, (entry: DocumentEditorRow, now: number) => string> = {
  downloading: (entry) => `Downloading…${percentText(entry)}`,
  uploading: (entry) => `Uploading…${percentText(entry)}`,
  synced({ closedInItsApp, lastUploadedAt }, now) {
    if (closedInItsApp) return 'Closed in its app. Click Done to finish.';
    const when = uploadedWhen(lastUploadedAt, now);
    return when ? `Uploaded ${when}` : 'Up to date';
  },
  changed: ({ uploadDueAt }, now) =>
    uploadDueAt === null ? 'Changes not uploaded' : `Saved. ${uploadsWhen(uploadDueAt, now)}`,
  conflict: () => 'A newer version exists on Lumivane',
  error({ error, uploadDueAt }, now) {
    const message = error?.message || 'Something went wrong';
    if (uploadDueAt === null) return message;
    return `${message} ${uploadsWhen(uploadDueAt, now).replace('Uploads', 'Trying again')}`;
  },
  missing: () => 'The file was moved or deleted on this computer',
};

/** What is happening to the file, in a line. The page's clock may be behind by its interval. */
export function statusText(entry: DocumentEditorRow, now: number): string {
  return STATUS_TEXTS[entry.status]?.(entry, Math.max(now, Date.now())) ?? '';
}

/** Who uploaded what, so that the user can choose. */
export function conflictText({ conflict, latestVersion }: DocumentEditorRow): string {
  const version = conflict?.latestVersion ?? latestVersion;
  const which = version ? `version ${version}` : 'a newer version';
  return `${conflict?.uploadedByName || 'Someone'} uploaded ${which} while you were editing.`;
}
