import type { DocumentEditorRow, DocumentEditorState } from '@common/document-editor/records';
import { sendToPage } from '@main/shared/registration';
import { isAlive } from '@main/shared/windows/stand';
import type { BrowserWindow } from 'electron';
import type { DocumentEditorWindowManager } from './document-editor-window-manager';

interface StateBroadcastOptions {
  documentEditor: Pick<DocumentEditorWindowManager, 'window' | 'send'>;
  settingsWindow: () => BrowserWindow | null;
  primaryWindow: () => BrowserWindow | null;
  updateToast: (state: DocumentEditorState) => void;
}

/** Tells every window of the document editor's state, and the taskbar of its transfers. */
export function createStateBroadcast(
  options: StateBroadcastOptions,
): (state: DocumentEditorState) => void {
  /** The taskbar shows progress on a window's own button. */
  let progressWindow: BrowserWindow | null = null;

  function showProgress(progress: number): void {
    const { window: own } = options.documentEditor;
    const window = isAlive(own) && own.isVisible() ? own : options.primaryWindow();
    if (progressWindow !== window && isAlive(progressWindow)) {
      progressWindow.setProgressBar(NO_PROGRESS);
    }
    progressWindow = window;
    window?.setProgressBar(progress);
  }

  return (state) => {
    options.documentEditor.send('document-editor:state', state);
    sendToPage(options.settingsWindow()?.webContents, 'document-editor:state', state);
    showProgress(progressOf(state.entries));
    options.updateToast(state);
  };
}

const NO_PROGRESS = -1;
/** Above 1 the system shows that something goes on, without a share. */
const BUSY = 2;

/** The mean of the transfers that know their share. */
export function progressOf(entries: readonly DocumentEditorRow[]): number {
  const transfers = entries.filter(
    ({ status }) => status === 'downloading' || status === 'uploading',
  );
  if (transfers.length === 0) return NO_PROGRESS;
  const shares = transfers.flatMap(({ progress }) => progress ?? []);
  if (shares.length === 0) return BUSY;
  return shares.reduce((sum, share) => sum + share, 0) / shares.length;
}
