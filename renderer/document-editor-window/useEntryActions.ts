import type { PageBridge } from '@common/bridge/page-bridge';
import type { DocumentEditorRow } from '@common/document-editor/records';
import type { Outcome } from '@common/shell/records';
import { askEditor } from '@shared/document-editor/editor-bridge';
import { useAlert } from '@shared/page/useAlert';
import { reactive } from 'vue';

export type EntryAction =
  'open' | 'upload' | 'finish' | 'reveal' | 'discard' | 'keep-mine' | 'use-theirs';

type Editor = Partial<PageBridge['documentEditor']>;

const CALLS: Record<EntryAction, (editor: Editor, id: string) => Promise<Outcome> | undefined> = {
  open: ({ openLocal }, id) => openLocal?.(id),
  upload: ({ upload }, id) => upload?.(id),
  finish: ({ finish }, id) => finish?.(id),
  reveal: ({ reveal }, id) => reveal?.(id),
  discard: ({ discard }, id) => discard?.(id),
  'keep-mine': ({ resolveConflict }, id) => resolveConflict?.(id, 'upload'),
  'use-theirs': ({ resolveConflict }, id) => resolveConflict?.(id, 'download'),
};

/** What loses work is asked first. */
const QUESTIONS: Partial<Record<EntryAction, [title: string, message: string, confirm: string]>> = {
  'use-theirs': [
    'Use their version?',
    'This replaces the copy on your computer with the version on Lumivane. The changes you made are lost.',
    'Use theirs',
  ],
  discard: [
    'Stop editing without uploading?',
    'Changes that have not been uploaded are not sent. The copy on your computer goes to the Recycle Bin or Trash.',
    'Stop editing',
  ],
};

/** These are no sentences: the entry's state, a notification or the banner tells what happened. */
const TOLD_ELSEWHERE = [
  'conflict',
  'no account',
  'cancelled',
  'virus',
  'blocked',
  'archive',
  'no download url',
  'too large',
];

/**
 * An error goes once the file's own state says the same, or another thing: that its app has let it go,
 * that it is no longer on this computer, or is there again.
 */
function isOver(
  error: string,
  before: DocumentEditorRow | undefined,
  now: DocumentEditorRow | undefined,
): boolean {
  if (!now || now.error?.message === error) return true;
  const hasClosed = now.letGoByItsApp && !before?.letGoByItsApp;
  return hasClosed || (now.status === 'missing') !== (before?.status === 'missing');
}

/** The actions on the files, side by side: each holds only its own file's buttons. */
export function useEntryActions() {
  const busy = reactive(new Set<string>());
  const errors = reactive(new Map<string, string>());
  let entries = new Map<string, DocumentEditorRow>();
  const { showConfirm } = useAlert();

  async function run(id: string, action: EntryAction): Promise<void> {
    const [title, message, confirmText] = QUESTIONS[action] ?? [];
    const isConfirmed =
      !message || (await showConfirm(message, { title, confirmText, isDanger: true }));
    if (!isConfirmed || busy.has(id)) return;
    const before = entries.get(id);
    busy.add(id);
    errors.delete(id);
    const outcome = await askEditor((editor) => CALLS[action](editor, id));
    // A file that is no longer edited needs no error any more.
    if (!busy.delete(id) || outcome.success) return;
    const error = outcome.error || 'That did not work. Try again.';
    if (!TOLD_ELSEWHERE.includes(error) && !isOver(error, before, entries.get(id))) {
      errors.set(id, error);
    }
  }

  function follow(rows: readonly DocumentEditorRow[]): void {
    const before = entries;
    entries = new Map(rows.map((row) => [row.id, row]));
    for (const id of busy) if (!entries.has(id)) busy.delete(id);
    for (const [id, error] of errors) {
      if (isOver(error, before.get(id), entries.get(id))) errors.delete(id);
    }
  }

  return { busy, errors, run, follow };
}
