import type { SiteReply, SiteRoute } from '../routes';
import { canSee } from './access';
import { notFound } from './answers';
import { withAskedFields } from './fields';
import { IncludedRecords } from './included';
import { keyedById } from './keyed';
import { pageOf } from './paging';
import { holdsSearchTerm, ids, isOn, text } from './queries';
import { api, type ApiRequest } from './routing';
import { taskShape } from './shapes';
import { visibleTask } from './tasks-classic';

export const taskRoutes: SiteRoute[] = [
  api('GET', '/projects/api/v3/tasks.json', taskList),
  api('GET', '/projects/api/v3/tasks/:id.json', (request) => {
    const task = visibleTask(request);
    if (!task) return notFound('Task');
    const included = new IncludedRecords(request);
    for (const id of task.assigneeIds) included.user(id);
    for (const id of task.assigneeTeamIds) included.team(id);
    for (const id of task.tagIds) included.tag(id);
    return { body: { task: taskShape(task), included: included.all() } };
  }),
];

function taskList(request: ApiRequest): SiteReply {
  const { installation, person } = request;
  const wanted = ids(request, 'ids');
  const found = installation.tasks.where((task) => {
    const project = installation.projects.get(task.projectId);
    return (
      task.status !== 'deleted' &&
      (!wanted || wanted.includes(task.id)) &&
      (task.status !== 'completed' || isOn(request, 'includeCompletedTasks')) &&
      project !== undefined &&
      canSee(person, project) &&
      holdsSearchTerm(request, task.name)
    );
  });
  const { rows, page } = pageOf(request, found);
  const included = new IncludedRecords(request);
  for (const task of rows) included.tasklist(task.tasklistId).project(task.projectId);
  const tasks = withAskedFields(request, 'tasks', rows.map(taskShape));
  return {
    body: {
      // The short look-up of their status alone always comes as a list.
      tasks: wanted && text(request, 'include') ? keyedById(installation, tasks) : tasks,
      included: included.all(),
      meta: { page },
    },
  };
}
