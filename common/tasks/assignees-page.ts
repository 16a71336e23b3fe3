import type { ServiceId } from '../service/ids';
import { isRecord } from '../values/is-record';
import { textOf } from '../values/text-of';
import type { AssigneeRef } from './assignees';

/** Below the account's API endpoint. */
export const ASSIGNEES_PATH = 'projects/api/v3/assignees/available.json';

/** What the wanted people and teams can be given. */
export interface AssigneeScope {
  itemType: 'project' | 'tasklist' | 'task';
  itemId: ServiceId;
}

interface AssigneesPage {
  users: AssigneeRef[];
  teams: AssigneeRef[];
  /** Asks for the next page; empty after the last one. */
  nextCursor: string;
}

/** What is read of the service's answer. */
export interface AssigneesAnswer {
  available?: { id: ServiceId; type: string }[];
  included?: {
    users?: Record<string, Record<string, unknown> | undefined>;
    teams?: Record<string, Record<string, unknown> | undefined>;
  };
  meta?: { nextCursor?: string | null };
}

const queryFor = ({ itemType, itemId }: AssigneeScope, searchTerm: string) => ({
  for: 'taskAssignee',
  itemType,
  itemId: `${itemId}`,
  assigneeTypes: 'user,team',
  'fields[teams]': 'id,name,teamLogo,teamLogoColor,teamLogoIcon',
  searchTerm,
  skipCounts: 'true',
});

export function assigneesQuery(
  scope: AssigneeScope,
  searchTerm: string,
  cursor: string,
): Record<string, string> {
  return {
    ...queryFor(scope, searchTerm),
    include: 'users,teams,companies,jobroles,users.teams,users.companies,users.jobroles',
    'fields[users]': 'id,firstName,lastName,avatarUrl,teams,company,jobRoles',
    'fields[companies]': 'id,name,logoUrl',
    'fields[jobroles]': 'id,name',
    cursor,
    limit: '20',
    pageSize: '20',
  };
}

/** Asks for the few that best match a name, with what a short list shows of them. */
export function assigneeSearchQuery(
  scope: AssigneeScope,
  searchTerm: string,
  limit: number,
): Record<string, string> {
  return {
    ...queryFor(scope, searchTerm),
    include: 'users,teams',
    'fields[users]': 'id,firstName,lastName,avatarUrl',
    limit: `${limit}`,
    pageSize: `${limit}`,
  };
}

export function readAssigneesPage(answer: AssigneesAnswer | null): AssigneesPage {
  const found = readAssignees(answer);
  return {
    users: found.filter(({ type }) => type === 'user'),
    teams: found.filter(({ type }) => type === 'team'),
    nextCursor: answer?.meta?.nextCursor || '',
  };
}

/** People and teams in the order that the service gives; those without a record are left out. */
export function readAssignees(answer: AssigneesAnswer | null): AssigneeRef[] {
  const available = Array.isArray(answer?.available) ? answer.available : [];
  return available.flatMap<AssigneeRef>(({ id, type }) => {
    const user = type === 'users' && answer?.included?.users?.[id];
    const team = type === 'teams' && answer?.included?.teams?.[id];
    if (isRecord(user)) {
      return {
        type: 'user',
        id,
        firstName: textOf(user.firstName),
        lastName: textOf(user.lastName),
        avatarUrl: textOf(user.avatarUrl),
      };
    }
    if (!isRecord(team)) return [];
    return {
      type: 'team',
      id,
      name: textOf(team.name),
      teamLogoColor: textOf(team.teamLogoColor),
    };
  });
}
