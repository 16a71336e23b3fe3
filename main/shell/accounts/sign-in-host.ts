import type { SignInHost } from '@main/accounts/sign-in/sign-in-host';
import { bringForward } from '@main/shared/windows/stand';
import type { AppActions } from '../lifecycle/app-actions';
import { anyMainWindow, documentEditorWindowOf } from '../lifecycle/main-windows';
import type { RunningApp } from '../lifecycle/running-app';

export function createSignInHost(
  running: RunningApp,
  { getWindowBackgroundColor }: Pick<AppActions, 'getWindowBackgroundColor'>,
): SignInHost {
  const { dataManager, sessionManager } = running;
  return {
    dataManager,
    sessionManager,
    opensDocuments: () => running.capabilities.documentEditor,
    getWindowBackgroundColor,
    mainWindow: () => anyMainWindow(running),
    showMainWindow(window) {
      if (window === documentEditorWindowOf(running)) running.documentEditorWindowManager?.show();
      else bringForward(window);
    },
    loadAccountTabs(window, accountUuid, installationUrl) {
      if (window !== running.tabWindowManager?.window) return;
      running.tabWindowManager.loadAccountTabsAfterSignIn(accountUuid, installationUrl);
    },
  };
}
