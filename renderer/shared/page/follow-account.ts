import { useAccountStore } from '@shared/accounts/account-store';
import { pageBridge } from './page-bridge';
import { useLogger } from './useLogger';

/** Keeps the page on the app's current account, silently: it never announces a change of its own. */
export async function followCurrentAccount(logName: string): Promise<void> {
  const store = useAccountStore();
  const logger = useLogger();
  const find = (accountUuid: string) => store.accounts.find(({ uuid }) => uuid === accountUuid);

  try {
    const accountUuid = await pageBridge().getCurrentAccountUuid?.();
    if (accountUuid) store.setCurrentAccount(find(accountUuid), true);
  } catch (error) {
    void logger.error(logName, 'Error getting current account UUID', { error: String(error) });
  }

  pageBridge().onAccountChanged?.((accountUuid) => {
    if (accountUuid === store.currentAccount?.uuid) return;
    const account = find(accountUuid);
    if (account) store.setCurrentAccount(account, true);
    else void logger.error(logName, 'Account not found for UUID', { accountUuid });
  });
}
