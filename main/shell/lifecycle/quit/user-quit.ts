import type { AppPromptOptions } from '@common/prompt/records';
import { app } from 'electron';
import { focusAppPrompt, showAppPrompt } from '@main/shared/prompt';
import type { DocumentEditorServiceFace } from '../../services';
import {
  documentEditorWindowOf,
  openDocumentCount,
  primaryWindow,
  visibleParentWindow,
} from '../main-windows';
import type { RunningApp } from '../running-app';

type QuitSummary = ReturnType<DocumentEditorServiceFace['quitSummary']>;

/** Quitting as the user asks for it, who is told of edited documents first. */
export function createUserQuit(running: RunningApp) {
  let isAsking = false;
  let wentOnWithOpenDocuments = false;

  async function mayQuit(): Promise<boolean> {
    const question = quitQuestion(summaryOf(running.documentEditorService));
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
      if (openDocumentCount(running) > 0) {
        isAsking = true;
        try {
          if (!(await mayQuit())) return;
        } finally {
          isAsking = false;
        }
        wentOnWithOpenDocuments = true;
      }
      app.mustQuit = true;
      app.quit();
    },
  };
}

function summaryOf(service: DocumentEditorServiceFace | null): QuitSummary {
  try {
    if (service) return service.quitSummary();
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
