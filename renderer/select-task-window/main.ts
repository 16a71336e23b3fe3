import type { SelectTaskRequest } from '@common/tasks/records';
import { useAccountStore } from '@shared/accounts/account-store';
import { startWindowPage } from '@shared/page/start-window-page';
import '@shared/styles/base.css';
import { h } from 'vue';
import SelectTaskWindow from './SelectTaskWindow.vue';

const { desktop } = window;
let request: SelectTaskRequest | null = null;

void startWindowPage({
  root: () => h(SelectTaskWindow, { request: request ?? {} }),
  logName: 'SelectTask',
  title: 'Select task',
  close: desktop.closeSelectTaskWindow,
  load: async () => (request = await desktop.getSelectTaskWindowData()),
  beforeShow() {
    const accounts = useAccountStore();
    const asked = accounts.accounts.find(({ uuid }) => uuid === request?.accountUuid);
    accounts.setCurrentAccount(asked, true);
  },
});
