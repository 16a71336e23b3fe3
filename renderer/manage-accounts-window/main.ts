import { useAccountStore } from '@shared/accounts/account-store';
import { startWindowPage } from '@shared/page/start-window-page';
import { useLogger } from '@shared/page/useLogger';
import '@shared/styles/base.css';
import ManageAccountsWindow from './ManageAccountsWindow.vue';

const { closeManageAccountsWindow, onAccountsUpdated } = window.desktop;
const logName = 'ManageAccounts';

function followAccountList(): void {
  const { refreshAccounts } = useAccountStore();
  onAccountsUpdated(() => {
    refreshAccounts({ silent: true }).catch((error: unknown) => {
      const data = { error: String(error) };
      void useLogger().error(logName, 'Error refreshing accounts', data);
    });
  });
}

void startWindowPage({
  root: ManageAccountsWindow,
  logName,
  title: 'Manage accounts',
  close: closeManageAccountsWindow,
  beforeShow: followAccountList,
});
