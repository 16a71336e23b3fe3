import type { TaskFill } from '@common/tasks/records';
import { orderStartAndDue } from '@common/tasks/task-dates';
import { onScopeDispose } from 'vue';
import type { TaskForm } from '../form/task-form';
import { withoutImageMarkup } from './plain-description';
import type { FilledField, WindowState } from '../form/window-state';

const MARKED_MS = 2600;

interface FormFillOptions {
  form: TaskForm;
  state: WindowState;
  appendSubtasks: (lines: string[]) => void;
}

/** Puts what the AI found into the form, and never over what a person put there. */
export function useFormFill({ form, state, appendSubtasks }: FormFillOptions) {
  let markTimer: ReturnType<typeof setTimeout> | undefined;

  function mark(fields: FilledField[]): void {
    clearTimeout(markTimer);
    state.aiFilledFields = fields;
    markTimer = setTimeout(() => (state.aiFilledFields = []), MARKED_MS);
  }

  const takesSubtasks = () =>
    form.taskType === 'project' &&
    !state.createdTask &&
    form.subtasks.every(({ content }) => !content.trim());

  function applyFillFromText(fill: TaskFill): FilledField[] {
    const filled: FilledField[] = [];
    if (fill.name && !form.name.trim()) {
      form.name = fill.name;
      filled.push('name');
    }
    if (fill.description && !form.description.trim()) {
      form.description = withoutImageMarkup(fill.description);
      filled.push('description');
    }
    if (fill.priority && !form.priority) {
      form.priority = fill.priority;
      filled.push('priority');
    }
    if (fill.dueDate && !form.dueDate) {
      Object.assign(form, orderStartAndDue(form, 'dueDate', fill.dueDate));
      filled.push('dueDate');
    }
    if (fill.subtasks.length && takesSubtasks()) {
      appendSubtasks(fill.subtasks);
      filled.push('subtasks');
    }
    mark(filled);
    return filled;
  }

  onScopeDispose(() => clearTimeout(markTimer));
  return { applyFillFromText };
}
