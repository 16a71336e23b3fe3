import type { SiteReply, SiteRoute } from '../../routes';
import { uploadedFile } from '../../api/uploaded-file';
import { instantOf } from '../../world/local-time';
import type { FileRecord, Project, Task, Tasklist, Timer } from '../../world/records';
import { formFields } from '../document';
import { saveSettings } from './settings';
import { change, goBack, isVisible, type Visit } from './visit';

/* The forms of the pages. Each changes the site as the API would, and leads back to its page. */

/** A change of the record that the address names. One that is gone or hidden stays as it is. */
function changeOf<Row>(
  path: string,
  find: (visit: Visit) => Row | undefined,
  apply: (visit: Visit, row: Row) => unknown,
): SiteRoute {
  return change(`/app/changes/${path}`, async (visit) => {
    const row = find(visit);
    if (row) await apply(visit, row);
    return goBack(visit);
  });
}

function namedTask(visit: Visit): Task | undefined {
  const task = visit.installation.tasks.get(visit.params.id);
  return isVisible(visit, task?.projectId) ? task : undefined;
}

function namedProject(visit: Visit): Project | undefined {
  const project = visit.installation.projects.get(visit.params.id);
  return isVisible(visit, project?.id) ? project : undefined;
}

function namedList(visit: Visit): Tasklist | undefined {
  const list = visit.installation.tasklists.get(visit.params.id);
  return isVisible(visit, list?.projectId) ? list : undefined;
}

function ownTimer({ installation, person, params }: Visit): Timer | undefined {
  const timer = installation.timers.get(params.id);
  return timer?.userId === person.id ? timer : undefined;
}

function text({ body }: Visit, name: string): string {
  return (formFields(body).get(name) ?? '').trim();
}

async function addFile(visit: Visit, projectId: number): Promise<FileRecord | undefined> {
  const upload = await uploadedFile(visit);
  if (!upload?.name) return undefined;
  return visit.world.files.create(visit.installation, visit.person, { projectId, ...upload });
}

function logTime(visit: Visit): SiteReply {
  const { world, installation, person, body } = visit;
  const fields = formFields(body);
  const project = installation.projects.get(fields.get('projectId') ?? '');
  const task = installation.tasks.get(fields.get('taskId') ?? undefined);
  const minutes = Math.round(Number(fields.get('minutes')));
  const day = fields.get('day') ?? '';
  if (project && isVisible(visit, project.id) && minutes > 0 && /^\d{4}-\d{2}-\d{2}$/.test(day)) {
    world.timeLogs.create(installation, person, {
      projectId: project.id,
      taskId: task?.id,
      description: fields.get('description') ?? '',
      minutes,
      timeLogged: instantOf(day, '00:00', person.timeZone),
      hasStartTime: false,
      isBillable: fields.has('isBillable'),
      tagIds: [],
    });
  }
  return goBack(visit);
}

export const changeRoutes: SiteRoute[] = [
  changeOf('tasks/:id/complete', namedTask, ({ world, installation, person }, task) =>
    world.tasks.complete(installation, task, person),
  ),
  changeOf('tasks/:id/reopen', namedTask, ({ world, installation, person }, task) =>
    world.tasks.reopen(installation, task, person),
  ),
  changeOf('tasks/:id/comments', namedTask, (visit, task) => {
    const words = text(visit, 'text');
    if (words) visit.world.tasks.comment(visit.installation, task, visit.person, words);
  }),
  changeOf('tasks/:id/subtasks', namedTask, (visit, task) => {
    const { world, installation, person } = visit;
    const list = installation.tasklists.get(task.tasklistId);
    const name = text(visit, 'name');
    if (list && name) {
      world.tasks.create(installation, person, list, { name, parentTaskId: task.id });
    }
  }),
  changeOf('tasks/:id/timer', namedTask, ({ world, installation, person }, task) => {
    const timer = world.timers.timerForTask(installation, person, task.id);
    if (timer) world.timers.resume(installation, timer);
    else {
      const { id: taskId, projectId } = task;
      world.timers.create(installation, person, { taskId, projectId });
    }
  }),
  changeOf('tasks/:id/files', namedTask, async (visit, task) => {
    const file = await addFile(visit, task.projectId);
    const attachmentIds = file && [...task.attachmentIds, file.id];
    if (attachmentIds) {
      visit.world.tasks.edit(visit.installation, task, { attachmentIds }, visit.person);
    }
  }),
  changeOf('timers/:id/pause', ownTimer, ({ world, installation }, timer) =>
    world.timers.pause(installation, timer),
  ),
  changeOf('timers/:id/resume', ownTimer, ({ world, installation }, timer) =>
    world.timers.resume(installation, timer),
  ),
  changeOf('projects/:id/files', namedProject, (visit, project) => addFile(visit, project.id)),
  changeOf('projects/:id/star', namedProject, ({ person }, project) => {
    const others = project.starredBy.filter((id) => id !== person.id);
    const wasStarred = others.length < project.starredBy.length;
    project.starredBy = wasStarred ? others : [...others, person.id];
  }),
  changeOf('lists/:id/tasks', namedList, (visit, list) => {
    const name = text(visit, 'name');
    if (name) visit.world.tasks.create(visit.installation, visit.person, list, { name });
  }),
  change('/app/changes/time', logTime),
  change('/app/changes/settings', saveSettings),
];
