import type { Person, Task, Tasklist } from './records';

/** A task of which nothing but its name was told. */
export function newTask(list: Tasklist, name: string, by: Person, now: Date): Omit<Task, 'id'> {
  const at = now.toISOString();
  return {
    projectId: list.projectId,
    tasklistId: list.id,
    name,
    description: '',
    status: 'new',
    priority: '',
    progress: 0,
    estimateMinutes: 0,
    canLogTime: true,
    assigneeIds: [],
    assigneeTeamIds: [],
    tagIds: [],
    customFields: [],
    attachmentIds: [],
    createdById: by.id,
    createdAt: at,
    updatedAt: at,
  };
}
