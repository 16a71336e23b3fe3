import { app, BrowserWindow, globalShortcut, webContents } from 'electron';
import type { RunningApp } from '../running-app';
import type { PageSaving } from './save-pages';
import { withinTime } from '@main/shared/time-limit';
import { hideWindow } from '@main/shared/windows/closing';
import { endWindow } from '@main/shared/windows/stand';
import { untilGone } from '@main/shared/windows/until-gone';

const TIME_ASSISTANT_LIMIT_MS = 3000;
const GUESSES_LIMIT_MS = 1000;
const DOCUMENT_EDITOR_LIMIT_MS = 1000;
const UPLOADS_LIMIT_MS = 17_000;
const PAGES_LIMIT_MS = 1500;
const WRITES_LIMIT_MS = 2000;

interface CleanUpOptions {
  /** The user quit although documents were open. */
  wentOnWithOpenDocuments: () => boolean;
  savePages: PageSaving['savePages'];
}

/**
 * Lets every part of the app save and stop, then closes the windows. Each step has a time limit, so
 * that nothing that hangs can hold the quit.
 */
export function createCleanUp(
  running: RunningApp,
  { wentOnWithOpenDocuments, savePages }: CleanUpOptions,
) {
  const log = (level: 'INFO' | 'WARN' | 'ERROR', message: string, data?: object): void =>
    running.logger.log(level, 'Cleanup', message, data);

  async function stopTimeAssistant(): Promise<void> {
    const { timeAssistantService } = running;
    if (!timeAssistantService?.isRunning) return;
    try {
      const ending = await withinTime(timeAssistantService.stop(), TIME_ASSISTANT_LIMIT_MS);
      if (ending === 'timed-out') log('WARN', 'Time Assistant did not stop in time');
    } catch (error) {
      log('ERROR', 'Error stopping Time Assistant', { error: String(error) });
    }
  }

  async function stopDocumentEditor(): Promise<void> {
    const { documentEditorService } = running;
    if (!documentEditorService) return;
    const waitsForUploads = wentOnWithOpenDocuments() && documentEditorService.hasWaitingUploads();
    if (waitsForUploads) hideWindows();
    const limit = waitsForUploads ? UPLOADS_LIMIT_MS : DOCUMENT_EDITOR_LIMIT_MS;
    // What could not be saved stays on this computer and is taken up at the next start.
    await withinTime(documentEditorService.stop(), limit).catch(() => undefined);
  }

  /**
   * Somebody who sees them for that long works on, and a web page keeps nothing of it. The panel that tells of
   * the uploads stays.
   */
  function hideWindows(): void {
    for (const window of BrowserWindow.getAllWindows()) {
      if (window.isVisible() && window.isFocusable()) hideWindow(window);
    }
  }

  /** Pages embedded in windows, such as tabs, outlive their window unless they are closed. */
  async function closeEmbeddedPages(): Promise<void> {
    const ownPages = new Set(BrowserWindow.getAllWindows().map(({ webContents: page }) => page));
    const embedded = webContents
      .getAllWebContents()
      .filter((page) => !page.isDestroyed() && !ownPages.has(page));
    if (embedded.length === 0) return;
    const closed = untilGone(embedded, PAGES_LIMIT_MS);
    for (const page of embedded) page.close();
    const areClosed = (await closed) === 'finished';
    log(areClosed ? 'INFO' : 'WARN', 'Closed web contents views', {
      count: embedded.length,
      outcome: areClosed ? 'closed' : 'timed-out',
    });
  }

  async function destroyWindows(): Promise<void> {
    const open = BrowserWindow.getAllWindows();
    const pages = open.map(({ webContents: page }) => page);
    const gone = untilGone(pages, PAGES_LIMIT_MS);
    // A parent takes its children with it, which then could not be destroyed any more.
    const children = open.filter((window) => window.getParentWindow());
    for (const window of [...children, ...open]) endWindow(window);
    await gone;
  }

  /**
   * What the windows saved last is still on its way to the disk. Settings that a page left unsaved
   * are read again before they are written: only the second look finds that write.
   */
  async function finishWrites(): Promise<void> {
    await running.dataManager.quiesce();
    await running.dataManager.quiesce();
  }

  async function cleanUp(): Promise<void> {
    app.mustQuit = true;
    log('INFO', 'Starting cleanup process');
    // They would open windows that nobody closes any more.
    running.trayHandler?.hide();
    if (app.isReady()) globalShortcut.unregisterAll();
    await stopTimeAssistant();
    const { projectGuess } = running.dataManager;
    await withinTime(projectGuess.flush(), GUESSES_LIMIT_MS).catch(() => undefined);
    await stopDocumentEditor();
    running.uploadToast?.destroy();

    try {
      await savePages();
      await closeEmbeddedPages();
      await destroyWindows();
    } finally {
      // What the pages saved must reach the disk, whatever became of their windows.
      await withinTime(finishWrites(), WRITES_LIMIT_MS).catch(() => undefined);
    }
    log('INFO', 'Cleanup process completed');
  }

  // A signal or an error can come in the middle of a quit; they share its clean-up.
  let underWay: Promise<void> | undefined;
  return (): Promise<void> => (underWay ??= cleanUp());
}
