import type { DataManager } from '@main/data/data-manager';
import { log } from '@main/shared/logger';
import type { TabWindowManager } from '@main/tabs/tab-window-manager';
import { accountsForMenu, buildAccountItems, openAddAccountWindow } from './account-items';
import type { MenuItems } from '@main/shared/menu-groups';

type TabWindow = Pick<TabWindowManager, 'isValid' | 'accountUuid' | 'switchAccount'>;

/** The Accounts submenu of the tabbed window's menu and of the dock. */
export class AccountsMenu {
  constructor(
    private readonly dataManager: Pick<DataManager, 'getAccounts'>,
    private readonly getTabWindow: () => TabWindow | null,
  ) {}

  async buildAccountsSubmenu(): Promise<MenuItems> {
    return buildAccountItems({
      accounts: await accountsForMenu(this.dataManager, 'AccountsMenu'),
      currentAccountUuid: this.getTabWindow()?.accountUuid,
      labels: { add: 'Add New...', manage: 'Manage Accounts...' },
      choose: (accountUuid, accountName) => {
        const account = { accountUuid, accountName };
        log('INFO', 'AccountsMenu', 'Account selected from menu', account);
        const tabWindow = this.getTabWindow();
        if (tabWindow?.isValid()) tabWindow.switchAccount(account);
      },
      addAccount: () => {
        log('INFO', 'AccountsMenu', 'Add New Account clicked from menu');
        openAddAccountWindow();
      },
    });
  }
}
