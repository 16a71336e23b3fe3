import type { SiteReply, SiteRoute } from '../routes';
import { readDay } from '../world/local-time';
import type { Priority, Project, Task, Tasklist } from '../world/records';
import type { NewTask } from '../world/task-changes';
import { canAddTasksTo } from './access';
import { created, notFound, refused } from './answers';
import { visibleProject, visibleTasklist } from './projects';
import { idOf, idsOf, sent, textOf } from './queries';
import { api, type ApiRequest } from './routing';

export const newTaskRoutes: SiteRoute[] = [
  api('POST', '/tasklists/:id/tasks.json', (request) => {
    const list = visibleTasklist(request);
    const project = request.installation.projects.get(list?.projectId);
    return list && project ? createTask(request, project, list) : notFound('Task list');
  }),
  api('POST', '/projects/:id/tasks.json', (request) => {
    const project = visibleProject(request);
    if (!project) return notFound('Project');
    const list = request.world.tasks.defaultListOf(request.installation, project);
    return createTask(request, project, list);
  }),
  api('POST', '/me/personaltasks.json', (request) => {
    const { world, installation, person } = request;
    const task = sent(request, 'task');
    const name = textOf(task.name).trim();
    if (!name) return refused(422, 'A task needs a name');
    const list = world.tasks.personalListOf(installation, person);
    const { id } = world.tasks.create(installation, person, list, {
      name,
      description: textOf(task.description),
      startDate: readDay(task.startDate),
      dueDate: readDay(task.dueDate),
      estimateMinutes: Number(task.estimatedMinutes) || 0,
      priority: priorityOf(task.priority),
      assigneeIds: [person.id],
    });
    return created(id);
  }),
];

function createTask(request: ApiRequest, project: Project, list: Tasklist): SiteReply {
  const { world, installation, person } = request;
  if (project.status === 'archived') return refused(409, 'The project is archived');
  if (!canAddTasksTo(project)) return refused(403, 'You are not allowed to add tasks here');
  const item = sent(request, 'todo-item');
  const name = textOf(item.content).trim();
  if (!name) return refused(422, 'A task needs a name');
  const parentTaskId = idOf(item.parentTaskId);
  if (parentTaskId && installation.tasks.get(parentTaskId)?.tasklistId !== list.id) {
    return refused(422, 'The parent task is in another list');
  }

  const customFields = customFieldsOf(item.customFields);
  const missing = installation.customFields.find(
    ({ id, projectId, required, deleted }) =>
      required &&
      !deleted &&
      [0, project.id].includes(projectId) &&
      !customFields.some((one) => one.customFieldId === id),
  );
  if (missing) return refused(422, `${missing.name} is required`);

  const fields: NewTask = {
    name,
    parentTaskId,
    description: textOf(item.description),
    startDate: readDay(item['start-date']),
    dueDate: readDay(item['due-date']),
    estimateMinutes: Number(item['estimated-minutes']) || 0,
    priority: priorityOf(item.priority),
    ...assigneesOf(textOf(item['responsible-party-id'])),
    tagIds: idsOf(item.tagIds),
    customFields,
    attachmentIds: attach(request, project, textOf(item.pendingFileAttachments)),
  };
  const task = world.tasks.create(installation, person, list, fields);
  return created(task.id, { affectedTaskIds: String(task.id), affectedTasklistId: list.id });
}

/** "t3,12" names the team 3 and the person 12; "0" is anyone. */
function assigneesOf(text: string): Pick<NewTask, 'assigneeIds' | 'assigneeTeamIds'> {
  const parts = text.split(',').filter((part) => part && part !== '0');
  return {
    assigneeIds: parts.filter((part) => !part.startsWith('t')).map(Number),
    assigneeTeamIds: parts.filter((part) => part.startsWith('t')).map((part) => +part.slice(1)),
  };
}

function customFieldsOf(value: unknown): Task['customFields'] {
  const list: unknown[] = Array.isArray(value) ? value : [];
  return list.flatMap((one) => {
    const { customFieldId, value: given } = Object(one) as Record<string, unknown>;
    const id = idOf(customFieldId);
    return id && given !== undefined && given !== '' ? [{ customFieldId: id, value: given }] : [];
  });
}

function priorityOf(value: unknown): Priority {
  return value === 'low' || value === 'medium' || value === 'high' ? value : '';
}

/** Uploaded bytes become files of the project; references that nothing came for are passed over. */
function attach(request: ApiRequest, project: Project, refs: string): number[] {
  const { world, installation, person } = request;
  return refs.split(',').flatMap((ref) => {
    const upload = ref && world.files.takeUpload(person, ref);
    if (!upload) return [];
    return world.files.create(installation, person, { projectId: project.id, ...upload }).id;
  });
}
