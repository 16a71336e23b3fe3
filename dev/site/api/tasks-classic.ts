import type { SiteReply, SiteRoute } from '../routes';
import { addDays, compactDay, localDay } from '../world/local-time';
import type { Installation, Task } from '../world/records';
import { canSee } from './access';
import { DONE, notFound, refused } from './answers';
import { pageOf } from './paging';
import { holdsSearchTerm, ids, isOn, text } from './queries';
import { visibleProject, visibleTasklist } from './projects';
import { api, type ApiRequest } from './routing';

export const classicTaskRoutes: SiteRoute[] = [
  api('GET', '/tasks.json', (request) => taskList(request, () => true)),
  api('GET', '/projects/:id/tasks.json', (request) => {
    const project = visibleProject(request);
    if (!project) return notFound('Project');
    return taskList(request, (task) => task.projectId === project.id);
  }),
  api('GET', '/tasklists/:id/tasks.json', (request) => {
    const list = visibleTasklist(request);
    if (!list) return notFound('Task list');
    return taskList(request, (task) => task.tasklistId === list.id);
  }),
  api('GET', '/tasks/:id.json', (request) => {
    const task = visibleTask(request);
    if (!task) return notFound('Task');
    const subtasks = request.installation.tasks.where(
      (one) =>
        one.parentTaskId === task.id &&
        (one.status === 'new' ||
          (one.status === 'completed' && isOn(request, 'includeCompletedSubtasks'))),
    );
    const item = classicShape(request.installation, task);
    return {
      body: {
        STATUS: 'OK',
        'todo-item': {
          ...item,
          subTasks: subtasks.map((one) => classicShape(request.installation, one)),
        },
      },
    };
  }),
  api('PUT', '/tasks/:id/complete.json', (request) => {
    const task = visibleTask(request);
    if (!task) return notFound('Task');
    request.world.tasks.complete(request.installation, task, request.person);
    return DONE;
  }),
  api('PUT', '/tasks/:id/uncomplete.json', (request) => {
    const task = visibleTask(request);
    if (!task) return notFound('Task');
    request.world.tasks.reopen(request.installation, task, request.person);
    return DONE;
  }),
  api('DELETE', '/tasks/:id.json', (request) => {
    const task = visibleTask(request);
    if (!task) return notFound('Task');
    if (request.person.isClientUser) return refused(403, 'You are not allowed to delete tasks');
    request.world.tasks.remove(request.installation, task, request.person);
    return DONE;
  }),
];

/** The task in the path, unless it was deleted or the person may not see it. */
export function visibleTask({ installation, person, params }: ApiRequest): Task | undefined {
  const task = installation.tasks.get(params.id);
  const project = installation.projects.get(task?.projectId);
  return task && task.status !== 'deleted' && project && canSee(person, project) ? task : undefined;
}

function taskList(request: ApiRequest, belongs: (task: Task) => boolean): SiteReply {
  const { installation, person, world } = request;
  const today = localDay(world.now(), person.timeZone);
  const assignees = ids(request, 'responsible-party-ids');
  const filter = text(request, 'filter') || 'all';
  const isInFilter = filterTest(filter, today);
  const leavesOutCompleted = text(request, 'includeCompletedTasks') !== '1';
  const visible = new Set(
    installation.projects.where((project) => canSee(person, project)).map(({ id }) => id),
  );
  const found = installation.tasks.where(
    (task) =>
      task.status !== 'deleted' &&
      visible.has(task.projectId) &&
      belongs(task) &&
      !(leavesOutCompleted && task.status === 'completed') &&
      isInFilter(task) &&
      (!assignees || assignees.some((id) => task.assigneeIds.includes(id))) &&
      holdsSearchTerm(request, task.name),
  );
  const { rows, headers } = pageOf(request, found);
  return {
    headers,
    body: { STATUS: 'OK', 'todo-items': rows.map((task) => classicShape(installation, task)) },
  };
}

function filterTest(filter: string, today: string): (task: Task) => boolean {
  const isOpen = (task: Task): boolean => task.status === 'new';
  const due = ({ dueDate = '' }: Task): string => dueDate;
  switch (filter) {
    case 'active':
      return isOpen;
    case 'completed':
      return (task) => !isOpen(task);
    case 'overdue':
      return (task) => isOpen(task) && due(task) !== '' && due(task) < today;
    case 'within7':
      return (task) => isOpen(task) && due(task) >= today && due(task) <= addDays(today, 7);
    default:
      return () => true;
  }
}

function classicShape(installation: Installation, task: Task): object {
  const project = installation.projects.get(task.projectId);
  const company = installation.companies.get(project?.companyId);
  const creator = installation.people.get(task.createdById);
  const assignees = task.assigneeIds.flatMap((id) => installation.people.get(id) ?? []);
  return {
    id: task.id,
    content: task.name,
    description: task.description,
    completed: task.status === 'completed',
    status: task.status,
    order: task.id,
    priority: task.priority,
    progress: task.progress,
    'start-date': compactDay(task.startDate),
    'due-date': compactDay(task.dueDate),
    'estimated-minutes': task.estimateMinutes,
    'project-id': task.projectId,
    'project-name': project?.name ?? '',
    'todo-list-id': task.tasklistId,
    'todo-list-name': installation.tasklists.get(task.tasklistId)?.name ?? '',
    'company-id': project?.companyId ?? 0,
    'company-name': company?.name ?? '',
    parentTaskId: task.parentTaskId ? String(task.parentTaskId) : '',
    userPermissions: { canLogTime: task.canLogTime, canEdit: true, canComplete: true },
    canLogTime: task.canLogTime,
    'creator-firstname': creator?.firstName ?? '',
    'creator-lastname': creator?.lastName ?? '',
    'responsible-party-ids': task.assigneeIds.join(','),
    'responsible-party-names': assignees
      .map(({ firstName, lastName }) => `${firstName} ${lastName.charAt(0)}.`)
      .join(','),
    tags: task.tagIds.flatMap((id) => {
      const tag = installation.tags.get(id);
      return tag ? [{ id: String(tag.id), name: tag.name, color: tag.color }] : [];
    }),
    'created-on': task.createdAt,
    'last-changed-on': task.updatedAt,
  };
}
