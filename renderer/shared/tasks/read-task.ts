import { pathSegment, type ServiceId } from '@common/service/ids';
import type { ServiceTask } from '@common/tasks/records';
import type { apiClient } from '@shared/api/api-client';

/** Reads a task; null when the service answers without one. Callers that log a failure show none. */
export async function readTask(
  client: Pick<typeof apiClient, 'get'>,
  taskId: ServiceId,
  { showError = true } = {},
): Promise<ServiceTask | null> {
  const path = `tasks/${pathSegment(taskId)}.json`;
  const { response } = await client.get<{ 'todo-item'?: ServiceTask }>(
    path,
    undefined,
    undefined,
    showError,
  );
  return response?.['todo-item'] ?? null;
}
