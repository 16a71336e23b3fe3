import type { BrowserWindow } from 'electron';
import type { CloseAction } from '@main/shared/windows/closing';
import { isAlive } from '@main/shared/windows/stand';
import type { RunningApp } from './running-app';

type Windows = Pick<
  RunningApp,
  'capabilities' | 'tabWindowManager' | 'timerAppWindowManager' | 'documentEditorWindowManager'
>;

const alive = (window: BrowserWindow | null | undefined): BrowserWindow | null =>
  isAlive(window) ? window : null;

export const tabWindowOf = ({ tabWindowManager }: Windows): BrowserWindow | null =>
  alive(tabWindowManager?.window);
export const timerWindowOf = ({ timerAppWindowManager }: Windows): BrowserWindow | null =>
  alive(timerAppWindowManager?.window);
export const documentEditorWindowOf = (running: Windows): BrowserWindow | null =>
  alive(running.documentEditorWindowManager?.window);

/** The window that stands for the app: it comes forward when the app is started again. */
export function primaryWindow(running: Windows): BrowserWindow | null {
  const { documentEditorIsPrimary, timerIsPrimary } = running.capabilities;
  if (documentEditorIsPrimary) return documentEditorWindowOf(running);
  return timerIsPrimary ? timerWindowOf(running) : tabWindowOf(running);
}

export function anyMainWindow(running: Windows): BrowserWindow | null {
  return tabWindowOf(running) ?? timerWindowOf(running) ?? documentEditorWindowOf(running);
}

export function openDocumentCount({
  capabilities,
  documentEditorService,
}: Pick<RunningApp, 'capabilities' | 'documentEditorService'>): number {
  if (!capabilities.documentEditor || !documentEditorService) return 0;
  const entries = [...documentEditorService.entries.values()];
  return entries.filter(({ status }) => status !== 'missing').length;
}

/**
 * What closing a window does. Linux has no tray to bring a hidden app back from, so there the
 * primary window is minimised or quits the app.
 */
export function closeActionFor(
  { isPrimary, tabsArePrimary, hasOpenDocuments }: ClosingWindow,
  platform: NodeJS.Platform = process.platform,
): CloseAction {
  if (!isPrimary) return 'hide';
  if (platform === 'linux') return hasOpenDocuments ? 'minimize' : 'quit';
  return tabsArePrimary && !hasOpenDocuments ? 'quit' : 'hide';
}

interface ClosingWindow {
  isPrimary: boolean;
  /** The tabbed window is the primary one. */
  tabsArePrimary: boolean;
  hasOpenDocuments: boolean;
}
