import type { ServiceId } from '@common/service/ids';
import type { AssigneeRef } from '@common/tasks/assignees';
import {
  assigneeSearchQuery,
  ASSIGNEES_PATH,
  readAssignees,
  type AssigneesAnswer,
  type AssigneeScope,
} from '@common/tasks/assignees-page';
import { readTags, TAGS_PATH, tagsQuery, type TaskTag } from '@common/tasks/tags';
import type { AccountClient } from '@shared/api/api-client';

/** As many as a short list shows. */
const LIMIT = 8;

/** The people and teams that best match what follows an "@". */
export async function lookupAssignees(
  client: AccountClient,
  {
    searchTerm = '',
    limit = LIMIT,
    ...scope
  }: AssigneeScope & { searchTerm?: string; limit?: number },
): Promise<AssigneeRef[]> {
  const query = assigneeSearchQuery(scope, searchTerm, limit);
  const { response } = await client.get<AssigneesAnswer>(ASSIGNEES_PATH, query, null, false);
  return readAssignees(response).slice(0, limit);
}

/** The tags that best match what follows a "#". */
export async function lookupTags(
  client: AccountClient,
  { projectId, searchTerm = '' }: { projectId: ServiceId | null; searchTerm?: string },
): Promise<TaskTag[]> {
  const query = tagsQuery(projectId, searchTerm, LIMIT);
  const { response } = await client.get<{ tags?: unknown }>(TAGS_PATH, query, null, false);
  return readTags(response).slice(0, LIMIT);
}
