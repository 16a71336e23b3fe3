import type { SelectedTask } from '@common/tasks/records';
import { useAccountStore } from '@shared/accounts/account-store';
import { onScopeDispose } from 'vue';

/** Lets dialogs ask for a task, which is chosen in the Select Task window. The last one to ask gets it. */
export function useTaskSelection(): (choose: (task: SelectedTask) => void) => void {
  const { desktop } = window;
  const accounts = useAccountStore();
  let waiting: ((task: SelectedTask) => void) | null = null;

  const stopListening = desktop.onTaskSelected((task) => {
    const choose = waiting;
    waiting = null;
    const isOfAccount = !task.accountUuid || task.accountUuid === accounts.currentAccount?.uuid;
    if (isOfAccount) choose?.(task);
  });
  onScopeDispose(stopListening);

  return (choose) => {
    waiting = choose;
    const accountUuid = accounts.currentAccount?.uuid ?? null;
    desktop.openSelectTaskWindow({ projectId: null, accountUuid });
  };
}
