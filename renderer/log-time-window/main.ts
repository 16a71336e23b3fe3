import type { LiveTimer } from '@common/timers/records';
import { useAccountStore } from '@shared/accounts/account-store';
import { startWindowPage } from '@shared/page/start-window-page';
import { useLogger } from '@shared/page/useLogger';
import '@shared/styles/base.css';
import { h } from 'vue';
import LogTimeWindow from './LogTimeWindow.vue';

const { desktop } = window;
let timer: LiveTimer | null = null;

void startWindowPage({
  root: () => timer && h(LogTimeWindow, { timer }),
  logName: 'LogTime',
  title: 'Log time',
  close: desktop.closeLogTimeWindow,
  load: async () => (timer = await desktop.getLogTimeWindowData()),
  beforeShow() {
    if (!timer) {
      void useLogger().error('LogTimeWindow', 'No timer data provided');
      desktop.closeLogTimeWindow();
      return;
    }
    const accounts = useAccountStore();
    const owner = accounts.accounts.find(({ uuid }) => uuid === timer?.uuid);
    accounts.setCurrentAccount(owner, true);
  },
});
