import { siteNameOf } from '@common/accounts/names';
import type { AccountRecord } from '@common/accounts/records';
import { BUILD_CONFIG } from '@common/build-config';
import { raiseInternally } from '../registration';
import { log } from '../logger';
import { joinGroups, type MenuItems } from './menu-groups';

/** Where a menu reads the accounts. */
export interface AccountSource {
  getAccounts(): Promise<AccountRecord[]>;
}

interface AccountItemsOptions {
  accounts: readonly AccountRecord[];
  currentAccountUuid: string | null | undefined;
  /** Menus differ in how they word these two. */
  labels: { add: string; manage: string };
  choose: (accountUuid: string, accountName: string) => void;
  addAccount: () => void;
}

/** The accounts, the current one checked, and what can be done about them. */
export function buildAccountItems({
  accounts,
  currentAccountUuid,
  labels,
  choose,
  addAccount,
}: AccountItemsOptions): MenuItems {
  const accountItems: MenuItems = accounts.map((account) => {
    const { uuid } = account;
    const name = siteNameOf(account) || 'Unknown account';
    const checked = uuid === currentAccountUuid;
    return {
      // Menus take a single "&" for the mark of a key.
      label: name.replaceAll('&', '&&'),
      type: 'checkbox',
      checked,
      click: (item) => {
        // The mark moves with the account, when the menu is built anew.
        item.checked = checked;
        choose(uuid, name);
      },
    };
  });
  return joinGroups([
    accountItems,
    [{ label: labels.add, click: addAccount }],
    [{ label: labels.manage, click: () => raiseInternally('open-manage-accounts-window') }],
  ]);
}

export function openAddAccountWindow(): void {
  raiseInternally('open-add-account-window', BUILD_CONFIG.devPortalClientId);
}

/** A menu that can't read the accounts shows its other items. */
export async function accountsForMenu(
  source: AccountSource,
  component: string,
): Promise<AccountRecord[]> {
  try {
    return await source.getAccounts();
  } catch (error) {
    log('ERROR', component, 'Failed to load accounts for menu', { error: String(error) });
    return [];
  }
}
