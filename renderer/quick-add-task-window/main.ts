import { useAccountStore } from '@shared/accounts/account-store';
import { startWindowPage } from '@shared/page/start-window-page';
import '@shared/styles/base.css';
import { h } from 'vue';
import { readKeptTask } from './form/kept-task';
import QuickAddTaskWindow from './QuickAddTaskWindow.vue';
import type { TaskBeginning } from './useQuickAddTask';

const { desktop } = window;
const beginning: TaskBeginning = { opening: null, kept: null };

void startWindowPage({
  root: () => h(QuickAddTaskWindow, beginning),
  logName: 'QuickAddTask',
  title: 'Quick add task',
  close: desktop.closeQuickAddTaskWindow,
  async load() {
    beginning.kept = readKeptTask(await desktop.getKeptQuickAddTask());
  },
  // Last of all: drafts that come after this answer go to the page, which listens from then on.
  async beforeShow() {
    const opening = await desktop.getQuickAddTaskWindowData();
    beginning.opening = opening;
    const { accountUuid } = beginning.kept ?? { accountUuid: null, ...opening };
    if (!accountUuid) return;
    const accounts = useAccountStore();
    accounts.setCurrentAccount(
      accounts.accounts.find(({ uuid }) => uuid === accountUuid),
      true,
    );
  },
});
