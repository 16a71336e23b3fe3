import type { AppPromptOptions } from '@common/prompt/records';

import type { QuitSummary } from './quit-summary';

/** What is about to end the editing, and what then becomes of the files. */
export interface EndOfEditing {
  /** The button that goes on. */
  action: string;
  /** Of saves that aren't on the service. */
  unsentFate: string;
  /** Of what is saved later in apps that still have files open. */
  openFate: string;
}

/** What to ask before the editing ends; null when nothing would be left behind. */
export function leftBehindQuestion(
  { notUploaded, openInApp }: QuitSummary,
  { action, unsentFate, openFate }: EndOfEditing,
): AppPromptOptions | null {
  const answers = {
    buttons: [
      { label: action, kind: 'primary' },
      { label: 'Cancel', kind: 'secondary' },
    ],
    defaultId: 1,
    cancelId: 1,
  } satisfies Partial<AppPromptOptions>;

  const [unsent, ...moreUnsent] = notUploaded;
  if (unsent && moreUnsent.length === 0) {
    const title = `${unsent.name} hasn't been uploaded`;
    return { ...answers, icon: 'warning', title, body: unsent.reason, detail: unsentFate };
  }
  if (unsent) {
    const title = `${notUploaded.length} files haven't been uploaded`;
    const items = notUploaded.map(({ name, reason }) => ({ title: name, subtitle: reason }));
    return { ...answers, icon: 'warning', title, body: unsentFate, items };
  }

  const [open, ...moreOpen] = openInApp;
  if (!open) return null;
  const isOne = moreOpen.length === 0;
  return {
    ...answers,
    icon: 'document',
    title: isOne ? `${open.name} is still open` : `${openInApp.length} files are still open`,
    body: openFate,
    ...(isOne ? {} : { items: openInApp.map(({ name }) => ({ title: name })) }),
  };
}
