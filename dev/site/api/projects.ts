import type { SiteReply, SiteRoute } from '../routes';
import type { Project, Tasklist } from '../world/records';
import { canAddTasksTo, canLogTimeIn, canSee, rightsIn } from './access';
import { notFound } from './answers';
import { withAskedFields } from './fields';
import { IncludedRecords } from './included';
import { keyedById } from './keyed';
import { pageOf } from './paging';
import { holdsSearchTerm, ids, isOn, names } from './queries';
import { api, type ApiRequest } from './routing';
import { projectShape, tasklistShape } from './shapes';

export const projectRoutes: SiteRoute[] = [
  api('GET', '/projects/api/v3/projects.json', projectList),
  api('GET', '/projects/api/v3/projects/:id.json', (request) => {
    const project = visibleProject(request);
    if (!project) return notFound('Project');
    const [record] = withAskedFields(request, 'projects', [projectShape(project, request.person)]);
    return {
      body: {
        project: { ...record, ...(isOn(request, 'includeProjectUserInfo') && rights(project)) },
        meta: { permissions: { [project.id]: rightsIn(project) } },
        included: {},
      },
    };
  }),
  api('GET', '/projects/:id/tasklists.json', classicTasklists),
  api('GET', '/projects/api/v3/tasklists/:id.json', (request) => {
    const list = visibleTasklist(request);
    if (!list) return notFound('Task list');
    const [tasklist] = withAskedFields(request, 'tasklists', [tasklistShape(list)]);
    return { body: { tasklist } };
  }),
  api('GET', '/projects/:id.json', (request) => {
    const project = visibleProject(request);
    if (!project) return notFound('Project');
    const company = request.installation.companies.get(project.companyId);
    return {
      body: {
        STATUS: 'OK',
        project: {
          id: String(project.id),
          name: project.name,
          description: project.description,
          status: project.status,
          starred: project.starredBy.includes(request.person.id),
          company: { id: String(project.companyId), name: company?.name ?? '' },
        },
      },
    };
  }),
];

/** The project in the path, unless the person may not see it. */
export function visibleProject({ installation, person, params }: ApiRequest): Project | undefined {
  const project = installation.projects.get(params.id);
  return project && canSee(person, project) ? project : undefined;
}

export function visibleTasklist({
  installation,
  person,
  params,
}: ApiRequest): Tasklist | undefined {
  const list = installation.tasklists.get(params.id);
  const project = installation.projects.get(list?.projectId);
  return project && canSee(person, project) ? list : undefined;
}

function rights(project: Project): object {
  return { permissions: project.permissions };
}

function projectList(request: ApiRequest): SiteReply {
  const { installation, person } = request;
  const wanted = ids(request, 'projectIds');
  const members = ids(request, 'usersWithExplicitMembershipIds');
  const asksForArchived = isOn(request, 'includeArchivedProjects');
  const found = installation.projects
    .where(
      (project) =>
        !project.isPersonal &&
        canSee(person, project) &&
        (!wanted || wanted.includes(project.id)) &&
        (!members || members.some((id) => project.memberIds.includes(id))) &&
        (asksForArchived || project.status !== 'archived') &&
        (!isOn(request, 'onlyStarredProjects') || project.starredBy.includes(person.id)) &&
        (!isOn(request, 'onlyProjectsWithExplicitMembership') ||
          project.memberIds.includes(person.id)) &&
        (!names(request, 'featuresEnabled').includes('time') || project.activePages.time) &&
        (!isOn(request, 'onlyProjectsThatCanLogTime') || canLogTimeIn(project)) &&
        (!isOn(request, 'onlyProjectsThatCanAddTasks') || canAddTasksTo(project)) &&
        holdsSearchTerm(request, project.name),
    )
    .sort((a, b) => a.name.localeCompare(b.name));
  const { rows, page } = pageOf(request, found);

  const included = new IncludedRecords(request);
  for (const project of rows) included.project(project.id);
  const records = withAskedFields(
    request,
    'projects',
    rows.map((project) => projectShape(project, person)),
  );
  const asksForRights = isOn(request, 'includeProjectUserInfo');
  const projects = records.map((record, index) => {
    const project = rows[index];
    return asksForRights && project ? { ...record, ...rights(project) } : record;
  });
  return {
    body: {
      projects: wanted ? keyedById(installation, projects) : projects,
      included: included.all(),
      meta: {
        page,
        ...(asksForRights && {
          permissions: Object.fromEntries(rows.map((row) => [row.id, rightsIn(row)])),
        }),
      },
    },
  };
}

function classicTasklists(request: ApiRequest): SiteReply {
  const project = visibleProject(request);
  if (!project) return notFound('Project');
  const { tasklists, tasks } = request.installation;
  const open = new Map<number, number>();
  for (const task of tasks.where((one) => one.projectId === project.id && one.status === 'new')) {
    open.set(task.tasklistId, (open.get(task.tasklistId) ?? 0) + 1);
  }
  const found = tasklists.where((list) => list.projectId === project.id);
  const { rows, headers } = pageOf(request, found, 250);
  return {
    headers,
    body: {
      STATUS: 'OK',
      tasklists: rows.map((list, position) => ({
        id: String(list.id),
        name: list.name,
        projectId: String(list.projectId),
        projectName: project.name,
        position,
        status: list.status,
        complete: list.status === 'completed',
        'uncompleted-count': open.get(list.id) ?? 0,
      })),
    },
  };
}
