import { useAccountStore } from '@shared/accounts/account-store';
import { pageBridge } from './page-bridge';
import { useLogger } from './useLogger';

/**
 * Keeps the page on the app's current account, silently: it never announces a change of its own. Asks
 * at once which one that is, and answers how to go there when the accounts are loaded.
 */
export function followCurrentAccount(logName: string): () => Promise<void> {
  const store = useAccountStore();
  const logger = useLogger();
  const find = (accountUuid: string) => store.accounts.find(({ uuid }) => uuid === accountUuid);

  let announced: string | undefined;
  let isFollowing = false;

  function follow(accountUuid: string): void {
    if (accountUuid === store.currentAccount?.uuid) return;
    const account = find(accountUuid);
    if (account) store.setCurrentAccount(account, true);
    else void logger.error(logName, 'Account not found for UUID', { accountUuid });
  }

  pageBridge().onAccountChanged?.((accountUuid) => {
    announced = accountUuid;
    if (isFollowing) follow(accountUuid);
  });
  const asked = askCurrentAccount(logName);

  return async () => {
    const accountUuid = await asked;
    isFollowing = true;
    if (announced) follow(announced);
    else if (accountUuid) store.setCurrentAccount(find(accountUuid), true);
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
