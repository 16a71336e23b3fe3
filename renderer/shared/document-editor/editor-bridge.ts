import type { PageBridge } from '@common/bridge/page-bridge';
import type { DocumentEditorRow, DocumentEditorState } from '@common/document-editor/records';
import { messageOf } from '@common/errors/message-of';
import { pageBridge } from '@shared/page/page-bridge';
import { onBeforeUnmount, shallowRef, type Ref } from 'vue';

type Editor = Partial<PageBridge['documentEditor']>;

const editor = (): Editor => pageBridge().documentEditor ?? {};

/**
 * Asks the document editor for something: `askEditor(({ upload }) => upload?.(id))`. Never rejects;
 * the `error` of a failure is a sentence for the user.
 */
export async function askEditor<Answer>(
  ask: (editor: Editor) => Promise<Answer> | undefined,
): Promise<NonNullable<Answer> | { success: false; error: string }> {
  try {
    return (await ask(editor())) ?? { success: false, error: 'This build cannot do that.' };
  } catch (error) {
    return { success: false, error: messageOf(error) };
  }
}

/** Rows that say the same stay the same objects: while a file moves, only its own row is drawn anew. */
function keepUnchanged(
  rows: DocumentEditorRow[],
  before: readonly DocumentEditorRow[],
): DocumentEditorRow[] {
  const known = new Map(before.map((row) => [JSON.stringify(row), row]));
  return rows.map((row) => known.get(JSON.stringify(row)) ?? row);
}

/** What the document editor is doing, for as long as the component lives; null until it has said so. */
export function useEditorState(): Readonly<Ref<DocumentEditorState | null>> {
  const state = shallowRef<DocumentEditorState | null>(null);

  function take(received: DocumentEditorState): void {
    if (!Array.isArray(received.entries)) return;
    const entries = keepUnchanged(received.entries, state.value?.entries ?? []);
    state.value = { ...received, entries };
  }

  const stopFollowing = editor().onStateChanged?.(take);
  onBeforeUnmount(() => stopFollowing?.());
  void askEditor(({ getState }) => getState?.()).then((answer) => {
    // What was announced in the meantime is newer.
    if (!state.value && 'entries' in answer) take(answer);
  });
  return state;
}
