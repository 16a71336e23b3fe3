import { useAccountStore } from '@shared/accounts/account-store';
import { startWindowPage } from '@shared/page/start-window-page';
import { loadDrafts } from '@shared/page/useKeptDraft';
import '@shared/styles/base.css';
import { h } from 'vue';
import QuickAddTaskWindow from './QuickAddTaskWindow.vue';
import { beginningOf, type TaskBeginning } from './useQuickAddTask';

const { desktop } = window;
let drafts: string[] = [];
let beginning: TaskBeginning;

void startWindowPage({
  root: () => h(QuickAddTaskWindow, beginning),
  logName: 'QuickAddTask',
  title: 'Quick add task',
  close: desktop.closeQuickAddTaskWindow,
  async load() {
    drafts = await loadDrafts('quickAddTask');
  },
  // Last of all: drafts that come after this answer go to the page, which listens from then on.
  async beforeShow() {
    const opening = await desktop.getQuickAddTaskWindowData();
    beginning = beginningOf(opening, drafts);
    const { accountUuid } = beginning.kept ?? { accountUuid: null, ...opening };
    if (!accountUuid) return;
    const accounts = useAccountStore();
    accounts.setCurrentAccount(
      accounts.accounts.find(({ uuid }) => uuid === accountUuid),
      true,
    );
  },
});
