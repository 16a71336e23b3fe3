import type { AccountDeletion } from '@common/accounts/records';
import { log } from '@main/shared/logger';
import { sendToPage } from '@main/shared/registration';
import { BrowserWindow, webContents, type WebContents } from 'electron';
import type { IpcContext } from '../contexts';
import { untilGone } from '@main/shared/windows/until-gone';
import { updateTrayAccounts } from './tray-accounts';

const PAGES_LIMIT_MS = 1000;

export type AccountDeletionContext = Pick<
  IpcContext,
  | 'dataManager'
  | 'logger'
  | 'refreshDocumentEditorAccounts'
  | 'sessionManager'
  | 'setupMenu'
  | 'tabStateManager'
  | 'tabWindowManager'
  | 'timeTrackingPipeline'
  | 'trayHandler'
>;

/** Removes what the app holds of an account that a page took out of the store. */
export async function forgetAccount(
  context: AccountDeletionContext,
  { deletedAccountUuid, remainingAccountUuid }: AccountDeletion,
  currentAccount: () => string | null,
): Promise<void> {
  void context.refreshDocumentEditorAccounts();
  context.logger.log('INFO', 'AccountDelete', 'Account deleted', {
    deletedAccountUuid,
    remainingAccountUuid,
  });
  if (deletedAccountUuid) {
    for (const step of removalSteps(context, deletedAccountUuid)) {
      try {
        await step();
      } catch (error) {
        const data = { deletedAccountUuid, error: String(error) };
        log('ERROR', 'Accounts', 'A deleted account could not be removed completely', data);
      }
    }
  }
  await context.setupMenu();
  // All that takes a while, in which the person may have gone on to another one.
  const current = currentAccount();
  const isGone = current === null || current === deletedAccountUuid;
  await updateTrayAccounts(context, isGone ? remainingAccountUuid : current);
  for (const window of BrowserWindow.getAllWindows()) {
    sendToPage(window.webContents, 'accounts-updated');
  }
}

/** In this order: a page that still runs in the account's session would fill it again. */
function removalSteps(context: AccountDeletionContext, accountUuid: string): (() => unknown)[] {
  const { sessionManager, tabStateManager, dataManager, tabWindowManager: tabs } = context;
  const accountSession = sessionManager.getAccountSession(accountUuid);
  const isOfAccount = (page: WebContents): boolean => page.session === accountSession;
  return [
    () => tabs?.closeTabsOfDeletedAccount(accountUuid),
    () => {
      for (const window of BrowserWindow.getAllWindows()) {
        if (isOfAccount(window.webContents)) window.destroy();
      }
    },
    () => {
      const pages = webContents.getAllWebContents().filter(isOfAccount);
      const leaving = pages.filter((page) => !tabs?.isTabPage(page));
      return untilGone(leaving, PAGES_LIMIT_MS);
    },
    () => sessionManager.destroyAccountSession(accountUuid),
    () => tabStateManager.clearAccountTabState(accountUuid),
    () => dataManager.deleteAccountTimeAssistantData(accountUuid),
    () => context.timeTrackingPipeline?.clearCache(),
  ];
}
