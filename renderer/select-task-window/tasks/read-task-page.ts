import type { ServiceTask } from '@common/tasks/records';
import type { apiClient } from '@shared/api/api-client';

export type StatusFilter = 'all' | 'active' | 'completed';

interface TaskPage {
  tasks: ServiceTask[];
  /** How many pages there are. */
  pages: number;
}

/** One page of the tasks below a path, "tasklists/5", counted from 1. */
export async function readTaskPage(
  client: Pick<typeof apiClient, 'get'>,
  path: string,
  { page, pageSize, filter }: { page: number; pageSize: number; filter: StatusFilter },
): Promise<TaskPage> {
  const { response, xhr } = await client.get<{ 'todo-items'?: unknown }>(`${path}/tasks.json`, {
    page,
    pageSize,
    filter,
    includeCompletedTasks: filter === 'active' ? 0 : 1,
  });
  const tasks = response?.['todo-items'];
  return {
    tasks: Array.isArray(tasks) ? (tasks as ServiceTask[]) : [],
    pages: Number.parseInt(xhr.getResponseHeader('X-Pages') ?? '', 10) || 1,
  };
}
