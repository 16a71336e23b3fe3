import { canAddTasksTo } from '../../api/access';
import type { SiteReply } from '../../routes';
import type { Project, Task, Tasklist } from '../../world/records';
import { html, type Markup } from '../html';
import { fileRows, uploadForm } from './files';
import { missingPage } from './missing';
import { card, newLineForm, personLine, taskRow } from './parts';
import { projectPage } from './project-frame';
import { progressOf } from './projects';
import { logRows, logTimeForm } from './time-logs';
import { isVisible, type Visit } from './visit';
import { durationText } from './words';

type ProjectAnswer = (visit: Visit, project: Project) => SiteReply;

/** Finds the project that the address names. */
export function withProject(answer: ProjectAnswer): (visit: Visit) => SiteReply {
  return (visit) => {
    const project = visit.installation.projects.get(visit.params.id);
    return project && isVisible(visit, project.id)
      ? answer(visit, project)
      : missingPage(visit, 'project');
  };
}

function openTasks({ installation }: Visit, project: Project): Task[] {
  return installation.tasks.where(
    (task) => task.projectId === project.id && task.status !== 'deleted' && !task.parentTaskId,
  );
}

export const overviewPage = withProject((visit, project) => {
  const { installation } = visit;
  const tasks = openTasks(visit, project);
  const { open, done } = progressOf(tasks);
  const logs = installation.timeLogs.where((log) => log.projectId === project.id && !log.deletedAt);
  const minutes = logs.reduce((sum, log) => sum + log.minutes, 0);
  const next = tasks
    .filter((task) => task.status === 'new' && task.dueDate)
    .toSorted((a, b) => (a.dueDate ?? '').localeCompare(b.dueDate ?? ''))
    .slice(0, 8);
  const members = project.memberIds.flatMap((id) => installation.people.get(id) ?? []);
  return projectPage(
    visit,
    project,
    'Overview',
    html`${project.description && html`<p class="soft">${project.description}</p>`}
      <dl class="figures">
        <div>
          <dt>Open tasks</dt>
          <dd>${open}</dd>
        </div>
        <div>
          <dt>Completed</dt>
          <dd>${done}</dd>
        </div>
        <div>
          <dt>Time logged</dt>
          <dd>${durationText(minutes)}</dd>
        </div>
      </dl>
      <div class="columns">
        <div class="stack">
          ${card(
            'Next dates',
            next.length
              ? html`<ul class="rows">
                  ${next.map((task) => taskRow(visit, task))}
                </ul>`
              : html`<p class="empty">No open task has a date.</p>`,
            html`<a class="button plain" href="/app/projects/${project.id}/tasks">All tasks</a>`,
          )}
        </div>
        <div class="stack">
          ${card(
            'People',
            html`<ul class="rows">
              ${members.map(
                (person) =>
                  html`<li class="row">
                    <a class="grow" href="/app/people/${person.id}">${personLine(person)}</a
                    ><span class="small soft cut">${person.jobTitle}</span>
                  </li>`,
              )}
            </ul>`,
          )}
        </div>
      </div>`,
  );
});

export const projectTasksPage = withProject((visit, project) => {
  const showsAll = visit.url.searchParams.get('show') === 'all';
  const tasks = openTasks(visit, project).filter((task) => showsAll || task.status === 'new');
  const lists = visit.installation.tasklists.where((list) => list.projectId === project.id);
  const canAdd = canAddTasksTo(project);
  const path = `/app/projects/${project.id}/tasks`;
  return projectPage(
    visit,
    project,
    'Tasks',
    html`${lists.map((list) =>
        listCard(
          visit,
          list,
          tasks.filter(({ tasklistId }) => tasklistId === list.id),
          canAdd,
        ),
      )}
      ${
        canAdd &&
        html`<div class="card">
          ${newLineForm(`projects/${project.id}/lists`, 'Add a list', 'New list')}
        </div>`
      }
      <p>
        ${
          showsAll
            ? html`<a href="${path}">Hide completed tasks</a>`
            : html`<a href="${path}?show=all">Show completed tasks</a>`
        }
      </p>`,
  );
});

function listCard(visit: Visit, list: Tasklist, tasks: Task[], canAdd: boolean): Markup {
  return card(
    html`${list.name} <span class="faint">${tasks.length}</span>`,
    html`<ul class="rows">
        ${tasks.map((task) => taskRow(visit, task))}
      </ul>
      ${canAdd && newLineForm(`lists/${list.id}/tasks`, 'Add a task', `New task in ${list.name}`)}`,
  );
}

export const projectTimePage = withProject((visit, project) => {
  const logs = visit.installation.timeLogs
    .where((log) => log.projectId === project.id && !log.deletedAt)
    .toSorted((a, b) => b.timeLogged.localeCompare(a.timeLogged));
  return projectPage(
    visit,
    project,
    'Time',
    html`<div class="columns">
      ${card('Latest entries', logRows(visit, logs.slice(0, 40), true))}
      ${card('Log time', logTimeForm(visit, { projectId: project.id }))}
    </div>`,
  );
});

export const projectFilesPage = withProject((visit, project) => {
  const files = visit.installation.files.where(
    (file) => file.projectId === project.id && file.status === 'active',
  );
  return projectPage(
    visit,
    project,
    'Files',
    card('Files', fileRows(visit, files), uploadForm(`projects/${project.id}`)),
  );
});
