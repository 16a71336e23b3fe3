import type { AppPromptOptions } from '@common/prompt/records';
import {
  leftBehindQuestion,
  type EndOfEditing,
} from '@main/document-editor/service/finishing/left-behind-question';
import type { QuitSummary } from '@main/document-editor/service/finishing/quit-summary';
import { app, BrowserWindow } from 'electron';
import { bringForward, isAlive, visibleParentWindow } from '@main/shared/windows/stand';
import { focusAppPrompt, showAppPrompt } from '@main/shared/prompt';
import { holdsTypedInput, mayLoseTyped } from '@main/shared/typed-input';
import { whenAttentive } from '@main/shared/typing-rest';
import { documentEditorWindowOf, openDocumentCount, primaryWindow } from '../main-windows';
import type { RunningApp } from '../running-app';

const UNSAVED_TEXT = {
  icon: 'warning',
  body: "Quitting now loses what isn't saved yet. Go back and look, or copy the text, and try again.",
  buttons: [
    { label: 'Quit', kind: 'danger' },
    { label: 'Cancel', kind: 'secondary' },
  ],
  defaultId: 1,
  cancelId: 1,
} satisfies Partial<AppPromptOptions>;

interface UserQuitOptions {
  saveTexts: () => Promise<void>;
  /** What the disk refuses, by its name, with the window that still has it. */
  unsavedTexts: () => (readonly [name: string, window: BrowserWindow | null | false])[];
  /** Those whose forms nobody keeps. */
  formWindows: () => (readonly [place: string, window: BrowserWindow | null])[];
}

/**
 * The one way to end the app, or to start it again, when a person wants that: they are told first of what
 * would be left behind.
 */
export function createUserQuit(
  running: RunningApp,
  { saveTexts, unsavedTexts, formWindows }: UserQuitOptions,
) {
  let underWay: Promise<boolean> | undefined;
  /** Of what was asked for last. */
  let prepareEnd = (): void => {};
  let wentOnWithOpenDocuments = false;

  async function mayLoseTexts(): Promise<boolean> {
    // The last words may not have met the disk yet.
    await saveTexts();
    for (const [name, parent] of unsavedTexts()) {
      if (!parent) continue;
      const title = `Your ${name} couldn't be saved`;
      const answer = await showAppPrompt({ ...UNSAVED_TEXT, title, urgent: true, parent });
      if (answer !== 0) return false;
    }
    return true;
  }

  async function mayLeaveDocuments(): Promise<boolean> {
    const summary = await summaryOf(running);
    const question = leftBehindQuestion(summary, summary.isLeftToPerson ? KEEPING_QUIT : QUIT);
    if (!question) return true;
    const parent = visibleParentWindow(documentEditorWindowOf(running), primaryWindow(running));
    return (await showAppPrompt({ ...question, urgent: true, parent })) === 0;
  }

  async function mayEnd(): Promise<boolean> {
    const pressedAt = performance.now();
    if (!(await mayLoseTexts())) return false;
    if ((await running.tabWindowManager?.mayLeavePages(pressedAt)) === false) return false;
    for (const [place, window] of formWindows()) {
      // It can be closed while they answer the question before, or type on.
      if (!isAlive(window) || !(await holdsTypedInput(window.webContents))) continue;
      if (!(await whenAttentive(pressedAt))) return false;
      if (!isAlive(window)) continue;
      // Whoever is asked sees what about.
      if (window.isVisible()) bringForward(window);
      if (!(await mayLoseTyped(place, window))) return false;
    }
    if (openDocumentCount(running) === 0) return true;
    wentOnWithOpenDocuments = await mayLeaveDocuments();
    return wentOnWithOpenDocuments;
  }

  function end(): true {
    prepareEnd();
    app.mustQuit = true;
    app.quit();
    return true;
  }

  return {
    /** The user quit all the same: uploads that wait get more time. */
    get wentOnWithOpenDocuments(): boolean {
      return wentOnWithOpenDocuments;
    },

    /**
     * Answers whether the app ends now. `prepare` runs only then: a restart that Electron knows of can't be
     * taken back. Whoever asks for another end before they have answered gets that one.
     */
    request(prepare: () => void = () => {}): Promise<boolean> {
      prepareEnd = prepare;
      // A quit takes a while. Nothing calls it off any more, so there is nothing to ask about again.
      if (app.mustQuit) return Promise.resolve(end());
      const isInFront = BrowserWindow.getFocusedWindow() !== null;
      if (underWay && !focusAppPrompt() && !isInFront) app.focus({ steal: true });
      underWay ??= mayEnd()
        .then((ends) => ends && end())
        .finally(() => (underWay = undefined));
      return underWay;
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

const QUIT: EndOfEditing = {
  action: 'Quit',
  unsentFate:
    'Your changes are kept on this computer, and Lumivane Desktop tries again the next time it starts.',
  openFate: 'Anything you save after quitting is uploaded the next time Lumivane Desktop starts.',
};

/** The next start uploads nothing that the person has to choose about, or to upload by hand. */
const KEEPING_QUIT: EndOfEditing = {
  action: 'Quit',
  unsentFate: 'Your changes are kept on this computer.',
  openFate: 'Anything you save after quitting stays on this computer until you upload it.',
};
