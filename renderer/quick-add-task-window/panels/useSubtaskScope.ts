import { useAccountStore } from '@shared/accounts/account-store';
import { computed } from 'vue';
import { currentClient } from '@shared/accounts/current-client';
import { createRowFromLine } from '../subtasks/row-from-line';
import type { QuickAddTask } from '../useQuickAddTask';

/** What the list of subtasks has to know of the task and its account. */
export function useSubtaskScope({
  form,
  state,
  project,
  attachments,
  sending,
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
    lookups: sending,
  }));

  const rowFromLine = createRowFromLine({
    rows: () => form.subtasks,
    clientFor: currentClient,
    projectId: () => form.projectId,
    assigneeScope: () => assigneeScope.value,
    dateFormat: () => dateFormat.value,
    lookups: sending,
  });

  return { subtaskScope, rowFromLine };
}
