import type { SiteRoute } from '../../routes';
import { visibleFile } from '../../api/files';
import { visibleNotebook } from '../../api/notebooks';
import { visibleProject, visibleTasklist } from '../../api/projects';
import { visibleTask } from '../../api/tasks-classic';
import { uploadedFile } from '../../api/uploaded-file';
import type { FileRecord, Timer } from '../../world/records';
import { formFields } from '../document';
import { changeFromOutside } from './outside-changes';
import { addProject } from './projects';
import { changeTrouble } from './service-troubles';
import { saveSettings } from './settings';
import { withTask } from './task';
import { deleteTask, saveTask } from './task-form';
import { addTimeLog, changeTimeLog, deleteTimeLog } from './time-logs';
import { change, goBack, goTo, type Visit } from './visit';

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

export const changeRoutes: SiteRoute[] = [
  changeOf('tasks/:id/complete', visibleTask, ({ world, installation, person }, task) =>
    world.tasks.complete(installation, task, person),
  ),
  changeOf('tasks/:id/reopen', visibleTask, ({ world, installation, person }, task) =>
    world.tasks.reopen(installation, task, person),
  ),
  changeOf('tasks/:id/comments', visibleTask, (visit, task) => {
    const words = text(visit, 'text');
    if (words) visit.world.tasks.comment(visit.installation, task, visit.person, words);
  }),
  changeOf('tasks/:id/subtasks', visibleTask, (visit, task) => {
    const { world, installation, person } = visit;
    const list = installation.tasklists.get(task.tasklistId);
    const name = text(visit, 'name');
    if (list && name) {
      world.tasks.create(installation, person, list, { name, parentTaskId: task.id });
    }
  }),
  changeOf('tasks/:id/timer', visibleTask, ({ world, installation, person }, task) => {
    const timer = world.timers.timerForTask(installation, person, task.id);
    if (timer) world.timers.resume(installation, timer);
    else {
      const { id: taskId, projectId } = task;
      world.timers.create(installation, person, { taskId, projectId });
    }
  }),
  changeOf('tasks/:id/files', visibleTask, async (visit, task) => {
    const file = await addFile(visit, task.projectId);
    const attachmentIds = file && [...task.attachmentIds, file.id];
    if (attachmentIds) {
      visit.world.tasks.edit(visit.installation, task, { attachmentIds }, visit.person);
    }
  }),
  change('/app/changes/tasks/:id/edit', withTask(saveTask)),
  change('/app/changes/tasks/:id/delete', withTask(deleteTask)),
  changeOf('timers/:id/pause', ownTimer, ({ world, installation }, timer) =>
    world.timers.pause(installation, timer),
  ),
  changeOf('timers/:id/resume', ownTimer, ({ world, installation }, timer) =>
    world.timers.resume(installation, timer),
  ),
  changeOf('files/:id/files', visibleFile, async (visit, file) => {
    const { world, installation, person } = visit;
    const upload = await uploadedFile(visit);
    if (upload?.name) world.files.addVersion(installation, file, person, upload);
  }),
  changeOf('files/:id/unlock', visibleFile, ({ world, installation, person }, file) => {
    if (file.lockedById === person.id) world.files.unlock(installation, file, person);
  }),
  change('/app/changes/files/:id/delete', (visit) => {
    const file = visibleFile(visit);
    if (!file) return goBack(visit);
    visit.world.files.remove(visit.installation, file, visit.person);
    return goTo(`/app/projects/${file.projectId}/files`);
  }),
  change('/app/changes/notebooks/:id/delete', (visit) => {
    const notebook = visibleNotebook(visit);
    if (!notebook) return goBack(visit);
    visit.installation.notebooks.remove(notebook.id);
    return goTo(`/app/projects/${notebook.projectId}/notebooks`);
  }),
  changeOf('projects/:id/files', visibleProject, (visit, project) => addFile(visit, project.id)),
  changeOf('projects/:id/star', visibleProject, ({ person }, project) => {
    const others = project.starredBy.filter((id) => id !== person.id);
    const wasStarred = others.length < project.starredBy.length;
    project.starredBy = wasStarred ? others : [...others, person.id];
  }),
  change('/app/changes/projects', addProject),
  changeOf('projects/:id/lists', visibleProject, (visit, { id: projectId, isBillable }) => {
    const name = text(visit, 'name');
    const list = { projectId, name, isBillable, status: 'active' as const };
    if (name) visit.installation.tasklists.add(list);
  }),
  changeOf('lists/:id/tasks', visibleTasklist, (visit, list) => {
    const name = text(visit, 'name');
    if (name) visit.world.tasks.create(visit.installation, visit.person, list, { name });
  }),
  change('/app/changes/time', addTimeLog),
  change('/app/changes/time/:id', changeTimeLog),
  change('/app/changes/time/:id/delete', deleteTimeLog),
  change('/app/changes/settings', saveSettings),
  change('/app/changes/trouble', changeTrouble),
  change('/app/changes/outside', changeFromOutside),
];
