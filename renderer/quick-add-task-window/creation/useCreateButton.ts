import {
  customFieldProblems,
  summarizeFieldProblems,
  type CustomFieldProblem,
} from '@common/tasks/custom-field-values';
import type { CustomFieldDef } from '@common/tasks/custom-fields';
import type { SubtaskDraft } from '@common/tasks/subtasks';
import { pendingImageUploads } from '@shared/markdown-editor/images/image-uploads';
import { computed } from 'vue';
import type { TaskForm } from '../form/task-form';
import type { WindowState } from '../form/window-state';

interface Conditions {
  form: TaskForm;
  state: WindowState;
  fields: () => readonly CustomFieldDef[];
  /** The person has asked for the task, and the form is still reading. */
  isAwaited: () => boolean;
  /** The subtasks that are counted. */
  rows: () => readonly SubtaskDraft[];
  canRetry: () => boolean;
  isFailureUncertain: () => boolean;
  /** Not empty while files hold the task back. */
  attachmentStatus: () => string;
}

const UNSENT: readonly SubtaskDraft['status'][] = ['draft', 'pending', 'failed'];

/** What the button that creates the task says, and whether it can be pressed. */
export function useCreateButton({ form, state, fields, rows, ...conditions }: Conditions) {
  const isProjectTask = computed(() => form.taskType === 'project');
  /** Of the task itself, as long as they can be mended. */
  const problems = computed<CustomFieldProblem[]>(() =>
    isProjectTask.value && !state.createdTask
      ? customFieldProblems(fields(), form.customFieldValues)
      : [],
  );
  const rowsWithProblems = computed(() =>
    isProjectTask.value && fields().length
      ? rows().filter(
          (row) =>
            UNSENT.includes(row.status) &&
            customFieldProblems(fields(), row.customFieldValues).length > 0,
        )
      : [],
  );
  const isImageUploading = computed(() =>
    [...pendingImageUploads].some((previewUrl) => form.description.includes(previewUrl)),
  );

  function rowsText([first, ...others]: readonly SubtaskDraft[]): string {
    if (!first) return '';
    const place = form.subtasks.findIndex(({ key }) => key === first.key) + 1;
    const more = others.length ? ` (and ${others.length} more)` : '';
    return `Subtask ${place} needs custom fields${more}`;
  }

  const label = computed(() => {
    if (state.createdTask) return conditions.canRetry() ? 'Retry subtasks' : 'Done';
    const hasName = form.name.trim() !== '';
    return (
      (state.showFieldErrors && summarizeFieldProblems(problems.value)) ||
      (state.showFieldErrors && rowsText(rowsWithProblems.value)) ||
      (conditions.isAwaited() && 'Loading fields…') ||
      conditions.attachmentStatus() ||
      (isImageUploading.value && hasName && 'Uploading image…') ||
      (state.isFilling && 'Filling task…') ||
      (conditions.isFailureUncertain() && 'Create again anyway') ||
      'Create task'
    );
  });

  const isEnabled = computed(() => {
    if (state.createdTask) return true;
    if (!form.name.trim() || isImageUploading.value || state.isFilling) return false;
    return !isProjectTask.value || (form.projectId !== '' && !conditions.attachmentStatus());
  });

  return { label, isEnabled, problems, rowsWithProblems };
}
