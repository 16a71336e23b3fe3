import { isEditablePasteTarget } from '@common/tabs/paste-target';
import { useAccountStore } from '@shared/accounts/account-store';
import { useSettingsStore } from '@shared/settings/settings-store';
import { pageBridge } from './page-bridge';
import { whenKeysRest } from './typing-rest';
import { useLogger } from './useLogger';

/**
 * Keeps the page on the app's current account, silently: it never announces a change of its own. Asks
 * at once which one that is, and answers how to go there when the accounts are loaded. A page that
 * stays goes there once.
 */
export function followCurrentAccount(logName: string, stays = false): () => Promise<void> {
  const store = useAccountStore();
  const settings = useSettingsStore();
  const logger = useLogger();
  const find = (accountUuid: string | null) =>
    store.accounts.find(({ uuid }) => uuid === accountUuid);

  let announced: string | undefined;
  let isFollowing = false;

  async function follow(accountUuid: string): Promise<void> {
    if (accountUuid === store.currentAccount?.uuid) return;
    // Perhaps somebody has just signed in to it in another window.
    if (!find(accountUuid)) await store.refreshAccounts({ silent: true }).catch(() => {});
    const before = store.currentAccount?.uuid;
    // Or each account would get a half of what is being typed. Who chose it in a menu sees it at once.
    if (isEditablePasteTarget(document.activeElement)) await whenKeysRest();
    if (accountUuid !== announced || store.currentAccount?.uuid !== before) return;
    const account = find(accountUuid);
    if (account) store.setCurrentAccount(account, true);
    else void logger.error(logName, 'Account not found for UUID', { accountUuid });
  }

  if (!stays) {
    pageBridge().onAccountChanged?.((accountUuid) => {
      announced = accountUuid;
      if (isFollowing) void follow(accountUuid);
    });
  }
  const asked = askCurrentAccount(logName);

  return async () => {
    const accountUuid = await asked;
    isFollowing = true;
    if (announced) await follow(announced);
    else store.setCurrentAccount(find(accountUuid ?? settings.lastSelectedAccountUuid), true);
  };
}

async function askCurrentAccount(logName: string): Promise<string | null | undefined> {
  try {
    return await pageBridge().getCurrentAccountUuid?.();
  } catch (error) {
    const data = { error: String(error) };
    void useLogger().error(logName, 'Error getting current account UUID', data);
    return null;
  }
}
