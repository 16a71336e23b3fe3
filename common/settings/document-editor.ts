import type { DocumentEditorSettings } from '../document-editor/records';
import type { SettingsRecord } from './records';

export const UPLOAD_DELAYS_SECONDS = [0, 30, 120, 300, 600] as const;
export const DEFAULT_UPLOAD_DELAY_SECONDS = 120;

/** The document editor's settings as the settings document holds them. */
export function documentEditorSettingsOf(
  settings: Partial<SettingsRecord> | null | undefined,
): DocumentEditorSettings {
  const folder: unknown = settings?.documentEditorFolder;
  return {
    uploadMode: settings?.documentEditorUploadMode === 'manual' ? 'manual' : 'auto',
    uploadDelaySeconds: uploadDelayOf(settings?.documentEditorUploadDelay),
    keepCopies: settings?.documentEditorKeepCopies === true,
    markDownloads: settings?.documentEditorMarkDownloads === true,
    notifications: settings?.documentEditorNotifications !== false,
    folder: typeof folder === 'string' ? folder.trim() : '',
  };
}

/** Some versions stored the number as text. */
function uploadDelayOf(value: unknown): number {
  const isNumeric = typeof value === 'number' || (typeof value === 'string' && value.trim());
  const seconds = isNumeric ? Number(value) : NaN;
  return UPLOAD_DELAYS_SECONDS.find((delay) => delay === seconds) ?? DEFAULT_UPLOAD_DELAY_SECONDS;
}
