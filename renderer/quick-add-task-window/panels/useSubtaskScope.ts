import { useAccountStore } from '@shared/accounts/account-store';
import { createRowFromLine } from '@shared/tasks/subtasks/row-from-line';
import { computed } from 'vue';
import { currentClient } from '../form/current-client';
import type { QuickAddTask } from '../useQuickAddTask';

/** What the list of subtasks has to know of the task and its account. */
export function useSubtaskScope({
  form,
  state,
  project,
  attachments,
  assigneeScope,
}: QuickAddTask) {
  const accounts = useAccountStore();
  const dateFormat = computed(() => accounts.currentAccount?.extra?.dateFormat || 'YYYY-MM-DD');

  const subtaskScope = computed(() => ({
    projectId: form.projectId,
    assigneeItemType: assigneeScope.value.itemType,
    assigneeItemId: assigneeScope.value.itemId,
    customFields: project.customFields.fields.value,
    showFieldErrors: state.showFieldErrors,
    canAttach: attachments.uploadGate.value === 'allowed' && !state.createdTask,
    dateFormat: dateFormat.value,
    clientFor: currentClient,
  }));

  const rowFromLine = createRowFromLine({
    rows: () => form.subtasks,
    clientFor: currentClient,
    projectId: () => form.projectId,
    assigneeScope: () => assigneeScope.value,
    dateFormat: () => dateFormat.value,
  });

  return { subtaskScope, rowFromLine };
}
