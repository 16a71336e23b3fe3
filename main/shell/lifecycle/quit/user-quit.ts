import type { AppPromptOptions } from '@common/prompt/records';
import type { QuitSummary } from '@main/document-editor/service/finishing/quit-summary';
import { app, type BrowserWindow } from 'electron';
import { visibleParentWindow } from '@main/shared/windows/stand';
import { focusAppPrompt, showAppPrompt } from '@main/shared/prompt';
import { documentEditorWindowOf, openDocumentCount, primaryWindow } from '../main-windows';
import type { RunningApp } from '../running-app';

const UNSAVED_TEXT = {
  icon: 'warning',
  body: 'Quitting now loses what you typed since it was last saved. Make room on the disk, or copy the text, and try again.',
  buttons: [
    { label: 'Quit', kind: 'danger' },
    { label: 'Cancel', kind: 'secondary' },
  ],
  defaultId: 1,
  cancelId: 1,
} satisfies Partial<AppPromptOptions>;

/** Quitting as the user asks for it, who is told first of what would be left behind. */
export function createUserQuit(
  running: RunningApp,
  /** What the disk refuses, by its name: the window that still has it. */
  unsavedTexts: () => Record<string, BrowserWindow | null | false>,
) {
  let isAsking = false;
  let wentOnWithOpenDocuments = false;

  async function mayLoseTexts(): Promise<boolean> {
    for (const [name, parent] of Object.entries(unsavedTexts())) {
      if (!parent) continue;
      const title = `Your ${name} couldn't be saved`;
      const answer = await showAppPrompt({ ...UNSAVED_TEXT, title, urgent: true, parent });
      if (answer !== 0) return false;
    }
    return true;
  }

  async function mayLeaveDocuments(): Promise<boolean> {
    const question = quitQuestion(await summaryOf(running));
    if (!question) return true;
    const parent = visibleParentWindow(documentEditorWindowOf(running), primaryWindow(running));
    return (await showAppPrompt({ ...question, urgent: true, parent })) === 0;
  }

  return {
    /** The user quit all the same: uploads that wait get more time. */
    get wentOnWithOpenDocuments(): boolean {
      return wentOnWithOpenDocuments;
    },

    async request(): Promise<void> {
      if (isAsking) {
        if (!focusAppPrompt()) app.focus({ steal: true });
        return;
      }
      isAsking = true;
      try {
        if (!(await mayLoseTexts())) return;
        if (openDocumentCount(running) > 0) {
          if (!(await mayLeaveDocuments())) return;
          wentOnWithOpenDocuments = true;
        }
      } finally {
        isAsking = false;
      }
      app.mustQuit = true;
      app.quit();
    },
  };
}

async function summaryOf({ documentEditorService }: RunningApp): Promise<QuitSummary> {
  try {
    if (documentEditorService) return await documentEditorService.quitSummary();
  } catch {
    // Without the names there is nothing to ask about.
  }
  return { notUploaded: [], openInApp: [] };
}

const KEPT_FILES =
  'Your changes are kept on this computer, and Lumivane Desktop tries again the next time it starts.';

/** What to ask before the app quits; null when nothing would be left behind. */
export function quitQuestion({ notUploaded, openInApp }: QuitSummary): AppPromptOptions | null {
  const answers = {
    buttons: [
      { label: 'Quit', kind: 'primary' },
      { label: 'Cancel', kind: 'secondary' },
    ],
    defaultId: 1,
    cancelId: 1,
  } satisfies Partial<AppPromptOptions>;

  const [unsent, ...moreUnsent] = notUploaded;
  if (unsent && moreUnsent.length === 0) {
    const title = `${unsent.name} hasn't been uploaded`;
    return { ...answers, icon: 'warning', title, body: unsent.reason, detail: KEPT_FILES };
  }
  if (unsent) {
    return {
      ...answers,
      icon: 'warning',
      title: `${notUploaded.length} files haven't been uploaded`,
      body: KEPT_FILES,
      items: notUploaded.map(({ name, reason }) => ({ title: name, subtitle: reason })),
    };
  }

  const [open, ...moreOpen] = openInApp;
  if (!open) return null;
  const isOne = moreOpen.length === 0;
  return {
    ...answers,
    icon: 'document',
    title: isOne ? `${open.name} is still open` : `${openInApp.length} files are still open`,
    body: 'Anything you save after quitting is uploaded the next time Lumivane Desktop starts.',
    ...(isOne ? {} : { items: openInApp.map(({ name }) => ({ title: name })) }),
  };
}
