import { isIdSet, type ServiceId } from '../service/ids';
import { PROJECT_LOGGING_FIELDS, splitLoggableProjects } from './logging-problem';
import type { PickerProject, ServiceProject } from './records';

/** Below the account's API endpoint. */
export const PROJECTS_PATH = 'projects/api/v3/projects.json';

/** Which projects a picker lists. */
export interface ProjectFilter {
  /** Only those that take time. */
  timeLoggingOnly?: boolean;
  /** Only those that take new tasks. */
  forTaskCreation?: boolean;
  starredOnly?: boolean;
  /** Only those of this person. */
  userId?: ServiceId;
}

export interface ProjectsPage {
  projects: PickerProject[];
  /** Projects that were left out because they take no time. */
  blockedIds: Set<string>;
  hasMore: boolean;
}

/** What is read of the service's answer. */
interface ProjectsAnswer {
  projects?: ServiceProject[];
  meta?: {
    permissions?: Record<string, ServiceProject['permissions']>;
    page?: { hasMore?: boolean };
  };
  included?: { companies?: Record<string, { name: string } | undefined> };
}

/** The query of one page, counted from 1. */
export function projectsQuery(page: number, filter: ProjectFilter): Record<string, string> {
  return {
    includeProjectUserInfo: 'true',
    'fields[users]': 'id',
    'fields[companies]': 'id,name',
    'fields[projects]': `id,name,isStarred,companyId,isBillable,timelogRequiresTask,${PROJECT_LOGGING_FIELDS}`,
    onlyProjectsWithExplicitMembership: '0',
    include: 'companies',
    skipCounts: 'true',
    pageSize: '500',
    page: `${page}`,
    ...(filter.timeLoggingOnly && { featuresEnabled: 'time', onlyProjectsThatCanLogTime: 'true' }),
    ...(filter.forTaskCreation && { onlyProjectsThatCanAddTasks: 'true' }),
    ...(isIdSet(filter.userId) && { usersWithExplicitMembershipIds: `${filter.userId}` }),
    ...(filter.starredOnly && { onlyStarredProjects: 'true' }),
  };
}

export function readProjectsPage(
  answer: ProjectsAnswer | null,
  { timeLoggingOnly }: ProjectFilter,
): ProjectsPage {
  if (!Array.isArray(answer?.projects)) throw new Error('The answer holds no list of projects');
  const { projects, meta, included } = answer;
  const { allowed, blockedIds } = timeLoggingOnly
    ? splitLoggableProjects(projects, meta)
    : { allowed: projects, blockedIds: new Set<string>() };
  return {
    projects: allowed.map((project) => {
      const company = included?.companies?.[project.companyId ?? ''];
      return { ...project, company: company ? { name: company.name } : null };
    }),
    blockedIds,
    // Nobody would reach the end of a list that always promises more.
    hasMore: projects.length > 0 && meta?.page?.hasMore === true,
  };
}

/** As lists and forms name the project: with its company, when it has one. */
export function projectDisplayName({
  name,
  company,
}: Pick<PickerProject, 'name'> & Partial<Pick<PickerProject, 'company'>>): string {
  return company ? `${name} (${company.name})` : name;
}
