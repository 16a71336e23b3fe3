import type { DocumentEditorSettings } from '@common/document-editor/records';
import { app } from 'electron';
import path from 'node:path';

export const defaultFolder = (): string => path.join(app.getPath('userData'), 'Document Editor');

/** Where the files being edited lie. */
export const editingFolder = ({ folder }: DocumentEditorSettings): string =>
  path.isAbsolute(folder) ? path.resolve(folder) : defaultFolder();

/** Where the bytes of an upload lie while it runs, whatever folder is set. */
export const stagingFolder = (): string => path.join(defaultFolder(), '.staging');
