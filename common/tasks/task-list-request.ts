import { isIdSet, pathSegment, type ServiceId } from '../service/ids';
import { PRESETS, type PresetKey } from './task-presets';

type TaskSource = 'mine' | 'project';

/** Which tasks a list has. */
export interface TaskListWish {
  source: TaskSource;
  projectId: ServiceId;
  /** Of a project's tasks. */
  isAssignedToMe: boolean;
  search: string;
  preset: PresetKey | null;
}

export function taskListRequest(
  {
    source,
    projectId = '',
    isAssignedToMe = false,
    search = '',
    preset = null,
  }: Pick<TaskListWish, 'source'> & Partial<TaskListWish>,
  userId: ServiceId | null | undefined,
): { path: string; query: Record<string, string> } {
  const searchTerm = search.trim();
  const query = {
    page: '1',
    pageSize: '250',
    filter: PRESETS.find(({ key }) => key === preset)?.filter ?? 'active',
    includeCompletedTasks: '0',
    ...(searchTerm && { searchTerm }),
  };
  const isMine = source === 'mine';
  if (!isMine && !isIdSet(projectId)) {
    throw new Error('taskListRequest: projectId is required for a project list');
  }
  const path = isMine ? 'tasks.json' : `projects/${pathSegment(projectId)}/tasks.json`;
  if (!isMine && !isAssignedToMe) return { path, query };
  if (!isIdSet(userId)) {
    const list = isMine ? 'My tasks' : 'Assigned to me';
    throw new Error(`taskListRequest: userId is required for ${list}`);
  }
  return { path, query: { ...query, 'responsible-party-ids': String(userId) } };
}
