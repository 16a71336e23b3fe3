import type { AccountChange } from '@common/accounts/records';
import { log } from '@main/shared/logger';
import { sendToPage } from '@main/shared/registration';
import type { BrowserWindow } from 'electron';
import { setTimeout as wait } from 'node:timers/promises';
import type { IpcContext } from '../contexts';
import { createLatestOnlyQueue, type IsStale } from '@main/shared/queues/latest-only-queue';
import type { TabWindowManager } from '@main/tabs/tab-window-manager';
import { updateTrayAccounts } from './tray-accounts';

/** What the old account's pages need to go before the new one's are created. */
const TABS_PAUSE_MS = 100;

export type AccountChangesContext = Pick<
  IpcContext,
  | 'dataManager'
  | 'logger'
  | 'platformString'
  | 'refreshDocumentEditorAccounts'
  | 'sessionManager'
  | 'setupMenu'
  | 'tabStateManager'
  | 'tabWindowManager'
  | 'timeAssistantService'
  | 'timerAppWindow'
  | 'trayHandler'
>;

/** Takes the whole app over to the account that a page made the current one. */
export class AccountChanges {
  /** Last announced; outlives the windows that could tell. */
  lastAccountUuid: string | null = null;

  /** An overtaken change closed a Time Assistant tab that the next one has to open again. */
  #keepTimeAssistantTab = false;
  readonly #queue = createLatestOnlyQueue({
    onError: (error) =>
      log('ERROR', 'Accounts', 'Error applying account change', { error: String(error) }),
  });

  constructor(
    private readonly context: AccountChangesContext,
    /** Small windows that show the current account. */
    private readonly followers: () => BrowserWindow[],
  ) {}

  apply(change: AccountChange): Promise<void> {
    void this.context.refreshDocumentEditorAccounts();
    return this.#queue.run((isStale) => this.#apply(change, isStale));
  }

  /** Nobody is signed in any more: the tabbed window shows its first-run screen. */
  async clear(): Promise<void> {
    const { tabWindowManager: tabs, tabStateManager, dataManager, logger } = this.context;
    // Overtakes a change that is under way, which would bring tabs back.
    void this.#queue.run(() => {});
    this.#keepTimeAssistantTab = false;
    this.lastAccountUuid = null;
    if (!tabs?.isValid()) {
      logger.log('WARN', 'TabWindow', 'TabWindow not valid when all accounts deleted');
      return;
    }
    tabs.setAccount(null);
    tabs.destroyAllBrowserViews();
    if ((await dataManager.getAccounts()).length === 0) tabStateManager.clearAllTabStates();
    const message = 'All accounts deleted - tabs cleared, showing blank slate';
    logger.log('INFO', 'TabWindow', message);
  }

  async #apply(change: AccountChange, isStale: IsStale): Promise<void> {
    const { context } = this;
    const { accountUuid } = change;
    const tabs = context.tabWindowManager;
    tabs?.setAccount(change);
    this.lastAccountUuid = accountUuid;
    context.timeAssistantService?.setAccountUuid(accountUuid);

    await context.setupMenu();
    if (isStale()) return;
    await updateTrayAccounts(context, accountUuid);
    if (isStale()) return;
    this.#announce(accountUuid);
    await context.sessionManager.signInStoredAccount(accountUuid);
    if (isStale() || !tabs?.isValid()) return;
    await this.#replaceTabs(tabs, change, isStale);
  }

  #announce(accountUuid: string): void {
    const windows = [this.context.timerAppWindow, ...this.followers()];
    for (const window of windows) sendToPage(window?.webContents, 'account-changed', accountUuid);
  }

  async #replaceTabs(
    tabs: TabWindowManager,
    { url, accountUuid, accountName, brandingColor }: AccountChange,
    isStale: IsStale,
  ): Promise<void> {
    const { platformString: platform, logger } = this.context;
    this.#keepTimeAssistantTab ||= tabs.hasTimeAssistantTab();
    tabs.destroyAllBrowserViews({ spare: (tabId) => tabs.isTabPinned(tabId) });
    await wait(TABS_PAUSE_MS);
    if (isStale()) return;
    const ensureTimeAssistantTab = this.#keepTimeAssistantTab;
    this.#keepTimeAssistantTab = false;

    const restored = tabs.restoredTabs();
    tabs.closeSparedTabsExcept(new Set(restored?.tabs.map(({ id }) => id)));

    const page = tabs.window?.webContents;
    const start = {
      platform,
      isDev: false,
      brandingColor,
      ensureTimeAssistantTab,
      accountEpoch: tabs.accountEpoch,
      accountUuid,
    };
    if (restored) sendToPage(page, 'restore-tabs', { ...start, ...restored, accountName });
    else {
      sendToPage(page, 'tab-init', { ...start, url, title: accountName, isHomeTab: true });
    }
    logger.log('INFO', 'TabWindow', 'Account changed - tabs reloaded', { accountName });
  }
}
