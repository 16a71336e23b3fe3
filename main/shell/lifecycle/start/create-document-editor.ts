import { signInOffer } from '@main/document-editor/links/sign-in-offer';
import { DocumentEditorService } from '@main/document-editor/service/document-editor-service';
import { DocumentEditorUploadToast } from '@main/document-editor/toast/upload-toast';
import { DocumentEditorWindowManager } from '@main/document-editor/window/document-editor-window-manager';
import { createStateBroadcast } from '@main/document-editor/window/state-broadcast';
import { getWindowIconPath } from '@main/shared/app-icon';
import { showAppPrompt } from '@main/shared/prompt';
import { isScreenLocked } from '@main/shared/screen-lock';
import { attachEditMenu } from '@main/shared/windows/edit-menu';
import { powerMonitor, type BrowserWindow } from 'electron';
import type { IpcContext } from '../../contexts';
import { openAddAccountWindow } from '@main/shared/menus/account-items';
import { visibleParentWindow } from '@main/shared/windows/stand';
import { setupWindowCSP } from '@main/accounts/content-policy';
import { documentEditorWindowOf, primaryWindow } from '../main-windows';
import type { Shell } from './compose-shell';

/** Creates the document editor, its window and its panel, joined to each other; nothing shows yet. */
export function createDocumentEditor(shell: Shell, ipcContext: IpcContext): void {
  const { running, actions, smallWindows } = shell;
  const windowManager = new DocumentEditorWindowManager({
    isPrimary: () => running.capabilities.documentEditorIsPrimary,
    closeActionFor: ipcContext.closeActionFor,
    requestQuit: ipcContext.requestUserQuit,
    getBackgroundColor: actions.getWindowBackgroundColor,
    getWindowIconPath,
    prepareWindow(window) {
      setupWindowCSP(window);
      attachEditMenu(window);
    },
    onShown: () => running.documentEditorService?.recheckAll(),
  });
  const uploadToast = new DocumentEditorUploadToast({
    prepareWindow: setupWindowCSP,
    isEnabled: () => running.documentEditorService?.settings.notifications ?? false,
    isDocumentEditorFocused: () => windowManager.isFocused(),
    isScreenLocked: () => isScreenLocked(powerMonitor),
    onClick: actions.showDocumentEditorWindow,
    onUploadNow(entryId) {
      // A failure shows in the Document Editor window.
      running.documentEditorService?.upload(entryId).catch(() => undefined);
    },
  });
  const dialogParent = (): BrowserWindow | null =>
    visibleParentWindow(documentEditorWindowOf(running), primaryWindow(running));

  async function offerSignIn(host: string | null): Promise<void> {
    const answer = await showAppPrompt({
      ...signInOffer(host),
      parent: dialogParent,
      unasked: true,
      mayTakeFront: true,
    });
    if (answer === 0) openAddAccountWindow();
  }

  running.documentEditorWindowManager = windowManager;
  running.uploadToast = uploadToast;
  running.documentEditorService = new DocumentEditorService({
    logger: running.logger,
    getDialogParent: dialogParent,
    showWindow: actions.showDocumentEditorWindow,
    onNeedsAccount: (host) => void offerSignIn(host),
    broadcast: createStateBroadcast({
      documentEditor: windowManager,
      settingsWindow: () => smallWindows.settingsWindow,
      primaryWindow: () => primaryWindow(running),
      updateToast: (state) => uploadToast.update(state),
    }),
    isUploadOnToast: (entryId) => uploadToast.willAnnounce(entryId),
    prompt: showAppPrompt,
  });
}
