import { followAccountList } from '@shared/accounts/list/follow-account-list';
import { startWindowPage } from '@shared/page/start-window-page';
import '@shared/styles/base.css';
import ManageAccountsWindow from './ManageAccountsWindow.vue';

const logName = 'ManageAccounts';

void startWindowPage({
  root: ManageAccountsWindow,
  logName,
  title: 'Manage accounts',
  close: window.desktop.closeManageAccountsWindow,
  beforeShow: () => followAccountList(logName),
});
