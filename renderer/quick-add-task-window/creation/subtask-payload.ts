import { isAnyone } from '@common/tasks/assignees';
import type { CustomFieldEntry } from '@common/tasks/custom-field-values';
import type { SubtaskDraft } from '@common/tasks/subtasks';
import type { CreatedTask } from './created-task';
import { buildTodoItem } from './task-payload';

interface RowValues {
  customFields: CustomFieldEntry[];
  pendingFiles: string;
}

/** Without people of its own, a subtask gets those of its task. */
export function buildSubtaskPayload(
  row: SubtaskDraft,
  parent: Pick<CreatedTask, 'taskId' | 'parentAssignees'>,
  { customFields, pendingFiles }: RowValues,
) {
  const ownPeople = row.assignees.filter((one) => !isAnyone(one));
  return buildTodoItem({
    name: row.content,
    parentTaskId: parent.taskId ?? undefined,
    description: row.note.trim(),
    startDate: row.startDate,
    dueDate: row.dueDate,
    estimatedTime: row.estimatedTime,
    priority: row.priority,
    assignees: ownPeople.length ? ownPeople : parent.parentAssignees,
    notify: false,
    tags: row.tags,
    customFields,
    pendingFiles,
  });
}
