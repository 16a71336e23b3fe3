import { useLogger } from '@shared/page/useLogger';
import { useAccountStore } from '../account-store';

/** For a page that offers the accounts: one that another window has removed leads nowhere. */
export function followAccountList(logName: string): void {
  const { refreshAccounts } = useAccountStore();
  window.desktop.onAccountsUpdated(() => {
    refreshAccounts({ silent: true }).catch((error: unknown) => {
      const data = { error: String(error) };
      void useLogger().error(logName, 'Error refreshing accounts', data);
    });
  });
}
