import type { DocumentEditorEntry } from '@common/document-editor/records';

import type { EditorParts } from './parts';

/**
 * A copy isn't where it was. When its whole drive is away, the watch on its folder heard nothing, and
 * would hear nothing of its return; a look has it watched in another way.
 */
export function noteMissing(
  { state, watcher }: Pick<EditorParts, 'state' | 'watcher'>,
  { id }: DocumentEditorEntry,
): void {
  state.patch(id, { status: 'missing' });
  watcher.recheck(id);
}
