import type { AssigneeRef } from '@common/tasks/assignees';
import type { CustomFieldEntry } from '@common/tasks/custom-field-values';
import { clampEstimateMinutes } from '@common/tasks/estimate';
import { MAX_TAGS } from '@common/tasks/tags';
import { withoutPreviewImages } from '@shared/markdown-editor/images/image-uploads';
import type { TaskForm } from '../form/task-form';

type SharedFields = Pick<
  TaskForm,
  'name' | 'description' | 'startDate' | 'dueDate' | 'estimatedTime' | 'priority'
>;

interface TodoItemFields extends SharedFields, Pick<TaskForm, 'assignees' | 'tags'> {
  /** Of a subtask. */
  parentTaskId?: number;
  /** Of a task only when it is on, of a subtask always. */
  notify?: boolean;
  customFields: CustomFieldEntry[];
  /** References of uploaded files, with commas between them. */
  pendingFiles: string;
}

/** Names as the service spells them; what is undefined isn't sent. */
export function buildTodoItem(fields: TodoItemFields): { 'todo-item': object } {
  const tagIds = [...new Set(fields.tags.map(({ id }) => id))].slice(0, MAX_TAGS);
  return {
    'todo-item': {
      content: fields.name.trim(),
      parentTaskId: fields.parentTaskId,
      description: fields.description || undefined,
      'start-date': serviceDay(fields.startDate),
      'due-date': serviceDay(fields.dueDate),
      'estimated-minutes': clampEstimateMinutes(fields.estimatedTime) || undefined,
      priority: fields.priority || undefined,
      'responsible-party-id': fields.assignees.map(partyId).join() || undefined,
      notify: fields.notify,
      tagIds: tagIds.join() || undefined,
      customFields: fields.customFields.length ? fields.customFields : undefined,
      pendingFileAttachments: fields.pendingFiles || undefined,
    },
  };
}

export function buildPersonalTask(fields: SharedFields): { task: object } {
  return {
    task: {
      name: fields.name.trim(),
      description: withoutPreviewImages(fields.description) || undefined,
      startDate: serviceDay(fields.startDate),
      dueDate: serviceDay(fields.dueDate),
      estimatedMinutes: clampEstimateMinutes(fields.estimatedTime) || undefined,
      priority: fields.priority || undefined,
    },
  };
}

/** "YYYYMMDD". */
const serviceDay = (localDay: string) => localDay.replaceAll('-', '') || undefined;

const partyId = ({ type, id }: AssigneeRef) => (type === 'team' ? `t${id}` : `${id}`);
