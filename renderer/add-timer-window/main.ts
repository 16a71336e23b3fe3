import type { AddTimerWindowData } from '@common/timers/records';
import { useAccountStore } from '@shared/accounts/account-store';
import { startWindowPage } from '@shared/page/start-window-page';
import '@shared/styles/base.css';
import { h } from 'vue';
import AddTimerWindow from './AddTimerWindow.vue';

const { desktop } = window;
let data: AddTimerWindowData | null = null;

void startWindowPage({
  root: () => h(AddTimerWindow, { data }),
  logName: 'AddTimer',
  title: 'Add timer',
  close: desktop.closeAddTimerWindow,
  load: async () => (data = await desktop.getAddTimerWindowData()),
  beforeShow() {
    const accounts = useAccountStore();
    const account = accounts.accounts.find(({ uuid }) => uuid === data?.accountUuid);
    accounts.setCurrentAccount(account, true);
  },
});
