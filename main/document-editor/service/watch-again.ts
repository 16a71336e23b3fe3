import type { DocumentEditorEntry } from '@common/document-editor/records';

import type { EditorParts } from './parts';

/** Takes up the watch on a copy within its queue. Saves while nobody watched are looked for after it. */
export function watchAgain(
  { watcher, state }: EditorParts,
  { id, localPath }: DocumentEditorEntry,
): void {
  watcher.watch(id, localPath);
  state.runOf(id).needsLook = true;
}
