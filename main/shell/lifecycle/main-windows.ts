import { app, type BrowserWindow } from 'electron';
import type { CloseAction } from '../contexts';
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

/** The first that can carry a prompt; without one the app comes to the front for it. */
export function visibleParentWindow(
  ...windows: (BrowserWindow | null | undefined)[]
): BrowserWindow | null {
  const parent = windows.find(
    (window) => isAlive(window) && window.isVisible() && !window.isMinimized(),
  );
  if (!parent) app.focus({ steal: true });
  return parent ?? null;
}

/** Shows a window that was minimised, or hidden and out of the taskbar. */
export function bringForward(window: BrowserWindow): void {
  if (window.isMinimized()) window.restore();
  if (!window.isVisible()) {
    if (process.platform !== 'linux') window.setSkipTaskbar(false);
    window.show();
  }
  window.focus();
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
