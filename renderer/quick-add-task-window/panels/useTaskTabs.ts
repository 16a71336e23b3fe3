import { countOf } from '../creation/result-texts';
import type { TaskTab } from '../form/window-state';
import { computed, watch } from 'vue';
import type { QuickAddTask } from '../useQuickAddTask';

interface TabOption {
  value: TaskTab;
  label: string;
  count?: number;
  countTone?: 'neutral' | 'danger';
  countLabel?: string;
}

/** The tabs that the task has now, with what waits in each. */
export function useTaskTabs({ form, state, creation, project, button, attachments }: QuickAddTask) {
  const subtasksTab = computed<TabOption>(() => {
    const tab = { value: 'subtasks', label: 'Subtasks' } as const;
    const failed = countOf(creation.rows.value, 'failed');
    return failed
      ? { ...tab, count: failed, countTone: 'danger', countLabel: `${failed} failed` }
      : { ...tab, count: creation.rows.value.length };
  });

  const fieldsTab = computed<TabOption>(() => {
    const count = state.showFieldErrors ? button.problems.value.length : 0;
    const countLabel = `${count} to fix`;
    return { value: 'fields', label: 'Custom Fields', count, countTone: 'danger', countLabel };
  });

  const tabs = computed<TabOption[]>(() => [
    { value: 'details', label: 'Details' },
    { value: 'description', label: 'Description' },
    ...(form.taskType === 'project'
      ? [
          subtasksTab.value,
          ...(attachments.filesTab.value ? [attachments.filesTab.value] : []),
          ...(project.customFields.fields.value.length ? [fieldsTab.value] : []),
        ]
      : []),
  ]);

  watch(tabs, (offered) => {
    if (!offered.some(({ value }) => value === state.activeTab)) state.activeTab = 'details';
  });

  return tabs;
}
