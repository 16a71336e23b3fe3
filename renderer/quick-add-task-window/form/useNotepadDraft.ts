import type { QuickAddDraft, WantedTaskPlace } from '@common/tasks/records';
import { useAccountStore } from '@shared/accounts/account-store';
import { useAlert } from '@shared/page/useAlert';
import type { Ref } from 'vue';
import type { TaskForm } from './task-form';
import type { WindowState } from './window-state';

interface NotepadDraftOptions {
  form: TaskForm;
  state: WindowState;
  /** The window goes on with what an earlier one left, which may have no name yet. */
  isResumed: boolean;
  isDirty: Readonly<Ref<boolean>>;
  /** The window is about to go. */
  isClosed: () => boolean;
  setTaskType: (type: TaskForm['taskType']) => void;
  goTo: (place: WantedTaskPlace) => Promise<void>;
  appendSubtasks: (lines: string[]) => Promise<void>;
}

/** Makes a task of what the notepad hands over, and never touches one in progress. */
export function useNotepadDraft({ form, state, ...options }: NotepadDraftOptions) {
  const accounts = useAccountStore();

  function fillIn({ taskName, subtasks }: QuickAddDraft): void {
    form.name = taskName.trim();
    const lines = subtasks.filter((line) => line.trim());
    if (!lines.length) return;
    options.setTaskType('project');
    void options.appendSubtasks(lines);
    state.activeTab = 'subtasks';
  }

  async function takeDraft(draft: QuickAddDraft): Promise<void> {
    const { taskName, accountUuid } = draft;
    if (!taskName.trim()) return;
    if (options.isClosed()) return window.desktop.openQuickAddTaskWindow(draft);
    const isOfOther = !!accountUuid && accountUuid !== accounts.currentAccount?.uuid;
    const isInProgress =
      form.name.trim() !== '' || ((options.isResumed || isOfOther) && options.isDirty.value);
    if (isInProgress) {
      const message =
        'Quick Add already has a task in progress, so the action items were not added. Create or clear this task, then use Turn into tasks again.';
      await useAlert().showAlert(message, 'Finish this task first', { tone: 'warning' });
      return;
    }
    // A note is of one account, and so is what becomes of it.
    if (isOfOther) await options.goTo({ accountUuid, projectId: null });
    fillIn(draft);
  }

  return { takeDraft };
}
