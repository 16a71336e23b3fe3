import type { QuickAddTaskWindowData } from '@common/tasks/records';
import { useAccountStore } from '@shared/accounts/account-store';
import { startWindowPage } from '@shared/page/start-window-page';
import '@shared/styles/base.css';
import { h } from 'vue';
import QuickAddTaskWindow from './QuickAddTaskWindow.vue';

const { desktop } = window;
let opening: QuickAddTaskWindowData | null = null;

void startWindowPage({
  root: () => h(QuickAddTaskWindow, { opening }),
  logName: 'QuickAddTask',
  title: 'Quick add task',
  close: desktop.closeQuickAddTaskWindow,
  // Last of all: drafts that come after this answer go to the page, which listens from then on.
  async beforeShow() {
    opening = await desktop.getQuickAddTaskWindowData();
    if (!opening || !('accountUuid' in opening)) return;
    const { accountUuid } = opening;
    const accounts = useAccountStore();
    accounts.setCurrentAccount(
      accounts.accounts.find(({ uuid }) => uuid === accountUuid),
      true,
    );
  },
});
