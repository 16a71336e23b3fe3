import type { DocumentEditorEntry, DocumentEditorSettings } from '@common/document-editor/records';
import path from 'node:path';

import { fileNameWithinPathLimit, safeFileName } from '../../files/file-names';
import { editingFolder } from '../folders';

type Place = Pick<DocumentEditorEntry, 'localPath' | 'installationId' | 'userId' | 'fileId'>;

/** Where the copy of a file with this name belongs: in the folder that the file has, or will have. */
export function copyPath(
  settings: DocumentEditorSettings,
  { localPath, installationId, userId, fileId }: Place,
  name: string,
): string {
  const folder = localPath
    ? path.dirname(localPath)
    : path.join(editingFolder(settings), safeFileName(`${installationId}-${userId}-${fileId}`));
  return path.join(folder, fileNameWithinPathLimit(folder, name, path.sep));
}
