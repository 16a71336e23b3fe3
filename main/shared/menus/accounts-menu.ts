import { log } from '../logger';
import {
  accountsForMenu,
  buildAccountItems,
  openAddAccountWindow,
  type AccountSource,
} from './account-items';
import type { MenuItems } from './menu-groups';

/** Follows the account that is chosen. */
interface TabWindow {
  isValid(): boolean;
  readonly accountUuid: string | null;
  switchAccount(account: { accountUuid: string; accountName: string }): void;
}

/** The Accounts submenu of the tabbed window's menu and of the dock. */
export class AccountsMenu {
  constructor(
    private readonly accounts: AccountSource,
    private readonly getTabWindow: () => TabWindow | null,
  ) {}

  async buildAccountsSubmenu(): Promise<MenuItems> {
    return buildAccountItems({
      accounts: await accountsForMenu(this.accounts, 'AccountsMenu'),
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
