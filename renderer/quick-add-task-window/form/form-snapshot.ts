import { isAnyone } from '@common/tasks/assignees';
import { hasCustomFieldValue } from '@common/tasks/custom-field-values';
import type { SubtaskDraft } from '@common/tasks/subtasks';
import { changedTemplateFields } from '../project/tasklist-template';
import type { TaskForm, TemplateValues } from './task-form';

interface Surroundings {
  templateValues: TemplateValues;
  notifyDefault: boolean;
  attachmentCount: number;
}

type PlaceField = 'taskType' | 'projectId' | 'tasklistId';
/** What the window notes of a subtask by itself. */
type StateField = 'key' | 'status' | 'taskId' | 'error' | 'notSent';

/** What the person has entered, as one text: choosing a place or filling by template isn't in it. */
export function formSnapshot(
  form: TaskForm,
  { templateValues, notifyDefault, attachmentCount }: Surroundings,
): string {
  // A personal task has neither subtasks nor custom fields, though the form keeps them.
  const isProjectTask = form.taskType === 'project';
  const rows = isProjectTask ? form.subtasks : [];
  const fields = Object.entries(isProjectTask ? form.customFieldValues : {});
  // The type names each field, since Escape drops without a question what isn't in here.
  const own: Record<Exclude<keyof TaskForm, keyof TemplateValues | PlaceField>, unknown> = {
    name: form.name.trim(),
    notify: form.notify !== notifyDefault,
    subtasks: [
      rows.map(({ content }) => content.trim()).filter(Boolean),
      rows.map(extrasOf).filter(Boolean),
    ],
    customFieldValues: fields.flatMap(([id, value]) => (hasCustomFieldValue(value) ? id : [])),
  };
  return JSON.stringify([own, changedTemplateFields(form, templateValues), attachmentCount]);
}

/**
 * All that the person has put in, as one text: with two of them, whether anything has changed. What a
 * template filled in isn't in it.
 */
export function enteredText(
  form: TaskForm,
  templateValues: TemplateValues,
  isNotifyTouched: boolean,
): string {
  const changed = new Set<string>(changedTemplateFields(form, templateValues));
  const isOwn = ([name]: [string, unknown]) =>
    name === 'notify' ? isNotifyTouched : changed.has(name) || !(name in templateValues);
  return JSON.stringify(Object.entries(form).filter(isOwn));
}

function extrasOf(row: SubtaskDraft): string {
  const extras: Record<Exclude<keyof SubtaskDraft, 'content' | StateField>, unknown> = {
    assignees: row.assignees.some((one) => !isAnyone(one)),
    startDate: row.startDate,
    dueDate: row.dueDate,
    priority: row.priority,
    tags: row.tags.length,
    note: row.note.trim(),
    estimatedTime: row.estimatedTime > 0,
    customFieldValues: Object.values(row.customFieldValues).some(hasCustomFieldValue),
  };
  return Object.entries(extras)
    .filter(([, isThere]) => isThere)
    .map(([name]) => name)
    .join('+');
}
