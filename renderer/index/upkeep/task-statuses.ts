import type { ServiceId } from '@common/service/ids';
import type { TimerTaskStatus } from '@common/timers/records';
import type { apiClient } from '@shared/api/api-client';
import { ApiError } from '@shared/api/api-error';
import { readTask } from '@shared/tasks/read-task';

const BATCH = 100;
const CHECKS_AT_ONCE = 3;

type Client = Pick<typeof apiClient, 'get'>;

interface TasksAnswer {
  tasks?: { id: ServiceId; status?: string }[];
}

/** By id as text, without those that the service leaves out. Fails when any part can't be read. */
export async function readTaskStatuses(
  client: Client,
  taskIds: readonly string[],
): Promise<Map<string, string | undefined>> {
  const statuses = new Map<string, string | undefined>();
  for (let first = 0; first < taskIds.length; first += BATCH) {
    const query = {
      ids: taskIds.slice(first, first + BATCH).join(','),
      includeCompletedTasks: true,
      pageSize: BATCH,
      'fields[tasks]': 'id,status',
    };
    const { response } = await client.get<TasksAnswer>('/projects/api/v3/tasks.json', query);
    if (!Array.isArray(response?.tasks)) throw new Error('The answer had no tasks');
    for (const { id, status } of response.tasks) statuses.set(String(id), status);
  }
  return statuses;
}

/**
 * Asks one by one for tasks that the service leaves out of a list: not all of them are deleted, some
 * are just not for this person's eyes.
 */
export async function readEndings(
  client: Client,
  taskIds: readonly string[],
): Promise<Map<string, TimerTaskStatus>> {
  const endings = new Map<string, TimerTaskStatus>();
  const waiting = [...taskIds];
  const readOn = async (): Promise<void> => {
    for (let id = waiting.shift(); id !== undefined; id = waiting.shift()) {
      const ending = await endingOf(client, id);
      if (ending) endings.set(id, ending);
    }
  };
  await Promise.all(Array.from({ length: CHECKS_AT_ONCE }, readOn));
  return endings;
}

async function endingOf(client: Client, taskId: string): Promise<TimerTaskStatus | null> {
  try {
    // "Not found" is an answer here.
    const task = await readTask(client, taskId, { showError: false });
    return task?.completed === true ? 'completed' : null;
  } catch (error) {
    return error instanceof ApiError && error.status === 404 ? 'deleted' : null;
  }
}
