import { isAnyone } from '@common/tasks/assignees';
import { hasCustomFieldValue } from '@common/tasks/custom-field-values';
import { tagsForProject } from '@common/tasks/tags';
import type { TaskForm, TemplateValues } from '../form/task-form';
import { changedTemplateFields } from './tasklist-template';

/**
 * Takes out of the form what belongs to the project that was chosen before: people, fields of its own,
 * and tags unless they are the whole site's. Answers what the person should know of it.
 */
export function leaveProject(form: TaskForm, templateValues: TemplateValues): string[] {
  const messages: string[] = [];
  const changed = changedTemplateFields(form, templateValues);

  form.assignees = [];
  templateValues.assignees = [];
  form.notify = false;

  if (Object.values(form.customFieldValues).some(hasCustomFieldValue)) {
    messages.push(
      'The custom field values you entered were cleared: each project has its own fields.',
    );
  }
  form.customFieldValues = {};

  const tags = tagsForProject(form.tags, form.projectId);
  if (tags.length < form.tags.length) {
    if (changed.includes('tags')) messages.push('Tags from the other project were removed.');
    templateValues.tags = tagsForProject(templateValues.tags, form.projectId);
    form.tags = tags;
  }

  let isRowCleared = false;
  for (const row of form.subtasks) {
    const rowTags = tagsForProject(row.tags, form.projectId);
    isRowCleared ||=
      row.assignees.some((one) => !isAnyone(one)) ||
      rowTags.length < row.tags.length ||
      Object.keys(row.customFieldValues).length > 0;
    Object.assign(row, { assignees: [], customFieldValues: {}, tags: rowTags });
  }
  if (isRowCleared) {
    messages.push('Subtask people, tags and custom fields from the other project were cleared.');
  }
  return messages;
}

/** Takes out what only the site's projects know; the subtasks keep theirs. */
export function leaveProjects(form: TaskForm, templateValues: TemplateValues): void {
  Object.assign(templateValues, { assignees: [], tags: [] });
  Object.assign(form, {
    projectId: '',
    tasklistId: '',
    notify: false,
    assignees: [],
    tags: [],
    customFieldValues: {},
  });
}
