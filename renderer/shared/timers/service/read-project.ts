import { pathSegment, type ServiceId } from '@common/service/ids';
import type { TimerProject } from '@common/timers/records';
import type { apiClient } from '@shared/api/api-client';

/** Reads a project; null when the service answers without one. */
export async function readProject(
  client: Pick<typeof apiClient, 'get'>,
  projectId: ServiceId,
): Promise<TimerProject | null> {
  const path = `projects/${pathSegment(projectId)}.json`;
  return (await client.get<{ project?: TimerProject }>(path)).response?.project ?? null;
}
