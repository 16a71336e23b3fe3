import type { SiteReply } from '../../routes';
import type { Task } from '../../world/records';
import { html, type Markup } from '../html';
import { icon } from '../look/icons';
import { fileRows, uploadForm } from './files';
import { appPage } from './frame';
import { missingPage } from './missing';
import {
  avatar,
  card,
  clock,
  dueLabel,
  newLineForm,
  personLine,
  tagLine,
  taskPath,
  taskRow,
  tick,
} from './parts';
import { fullName } from './people-looks';
import { prose } from './prose';
import { PRIORITY_NAMES } from './task-form';
import { logTimeForm } from './time-logs';
import { isVisible, type Visit } from './visit';
import { agoText, durationText } from './words';

/** A page about the task that the address names. */
export function withTask(
  answer: (visit: Visit, task: Task) => SiteReply,
): (visit: Visit) => SiteReply {
  return (visit) => {
    const task = visit.installation.tasks.get(visit.params.task ?? visit.params.id);
    return task && task.status !== 'deleted' && isVisible(visit, task.projectId)
      ? answer(visit, task)
      : missingPage(visit, 'task');
  };
}

export const taskPage = withTask((visit, task) => {
  const { installation } = visit;
  const project = installation.projects.get(task.projectId);
  const parent = installation.tasks.get(task.parentTaskId);
  const subtasks = installation.tasks.where(
    (one) => one.parentTaskId === task.id && one.status !== 'deleted',
  );
  const files = task.attachmentIds.flatMap((id) => installation.files.get(id) ?? []);
  return appPage(visit, {
    title: [task.name, 'Tasks', project?.name ?? ''],
    place: 'Projects',
    crumbs: [
      { name: project?.name ?? '', path: `/app/projects/${task.projectId}` },
      {
        name: installation.tasklists.get(task.tasklistId)?.name ?? 'Tasks',
        path: `/app/projects/${task.projectId}/tasks`,
      },
      ...(parent ? [{ name: parent.name, path: taskPath(parent) }] : []),
    ],
    content: html` <div
        class="task-head ${task.status === 'completed' && 'done'}"
        draggable="true"
        data-task="${task.id}"
      >
        ${tick(task)}
        <h1 class="name">${task.name}</h1>
        <a class="button" href="${taskPath(task)}/edit">${icon('edit', 16)} Edit</a>
      </div>
      <div class="columns">
        <div class="stack">
          ${task.description && prose(task.description)}
          ${card(
            'Subtasks',
            html`<ul class="rows">
                ${subtasks.map((one) => taskRow(visit, one))}
              </ul>
              ${newLineForm(`tasks/${task.id}/subtasks`, 'Add a subtask', 'New subtask')}`,
          )}
          ${card('Files', fileRows(visit, files), uploadForm(`tasks/${task.id}`))}
          ${comments(visit, task)}
        </div>
        <div class="stack">${timeCard(visit, task)}${card('Details', facts(visit, task))}</div>
      </div>`,
  });
});

function comments({ installation, world, person }: Visit, task: Task): Markup {
  const items = installation.comments
    .where(({ taskId }) => taskId === task.id)
    .map(({ authorId, at, text }) => {
      const author = installation.people.get(authorId);
      return html`<li>
        ${author && avatar(author)}
        <div>
          <strong>${author && fullName(author)}</strong>
          <time>${agoText(at, world.now())}</time>${prose(text)}
        </div>
      </li>`;
    });
  return html`<section class="stack">
    <h2>Comments</h2>
    <ul class="comments">
      ${items}
      <li>
        ${avatar(person)}
        <form
          class="stack"
          style="flex:1;gap:8px"
          method="post"
          action="/app/changes/tasks/${task.id}/comments"
        >
          <textarea
            class="input"
            name="text"
            placeholder="Write a comment"
            aria-label="Comment"
            required
          ></textarea>
          <div><button class="button">Comment</button></div>
        </form>
      </li>
    </ul>
  </section>`;
}

function timeCard(visit: Visit, task: Task): Markup {
  const { installation, person, world } = visit;
  const timer = world.timers.timerForTask(installation, person, task.id);
  const logged = installation.timeLogs
    .where((log) => log.taskId === task.id && !log.deletedAt)
    .reduce((sum, log) => sum + log.minutes, 0);
  const action = timer
    ? `timers/${timer.id}/${timer.running ? 'pause' : 'resume'}`
    : `tasks/${task.id}/timer`;
  const label = timer?.running ? 'Pause' : timer ? 'Resume' : 'Start timer';
  return card(
    'Time',
    html`<div class="inside stack" style="gap:12px">
      ${timer && html`<div class="clock">${clock(world.timers.secondsOf(timer), timer.running)}</div>`}
      <p class="small soft">
        ${logged ? `${durationText(logged)} logged` : 'No time logged'}${
          task.estimateMinutes > 0 && ` of ${durationText(task.estimateMinutes)} estimated`
        }
      </p>
      ${
        task.estimateMinutes > 0 &&
        html`<div class="bar">
          <i style="width:${Math.min(100, (logged / task.estimateMinutes) * 100)}%"></i>
        </div>`
      }
      ${
        task.canLogTime
          ? html`<form method="post" action="/app/changes/${action}">
                <button class="button wide ${!timer?.running && 'primary'}">
                  ${icon(timer?.running ? 'pause' : 'play', 16)} ${label}
                </button>
              </form>
              <details>
                <summary class="small">Log time by hand</summary>
                ${logTimeForm(visit, {
                  projectId: task.projectId,
                  taskId: task.id,
                })}
              </details>`
          : html`<p class="small soft">You can’t log time on this task.</p>`
      }
    </div>`,
  );
}

function facts(visit: Visit, task: Task): Markup {
  const { installation } = visit;
  const people = task.assigneeIds.flatMap((id) => installation.people.get(id) ?? []);
  const teams = task.assigneeTeamIds.flatMap((id) => installation.teams.get(id) ?? []);
  const tags = task.tagIds.flatMap((id) => installation.tags.get(id) ?? []);
  const author = installation.people.get(task.createdById);
  const fields = task.customFields.flatMap(({ customFieldId, value }) => {
    const field = installation.customFields.get(customFieldId);
    return field ? [{ name: field.name, text: value === true ? 'Yes' : String(value) }] : [];
  });
  const none = html`<span class="faint">None</span>`;
  return html`<dl class="facts inside">
    <dt>Assigned</dt>
    <dd>
      ${
        people.length + teams.length
          ? [people.map(personLine), teams.map(({ name }) => name)]
          : 'Anyone'
      }
    </dd>
    <dt>Start</dt>
    <dd>${dueLabel(visit, task.startDate, true) || none}</dd>
    <dt>Due</dt>
    <dd>${dueLabel(visit, task.dueDate, task.status === 'completed') || none}</dd>
    <dt>Priority</dt>
    <dd>${task.priority ? PRIORITY_NAMES[task.priority] : none}</dd>
    <dt>Tags</dt>
    <dd>${tags.length ? tags.map(tagLine) : none}</dd>
    ${fields.map(
      ({ name, text }) =>
        html`<dt>${name}</dt>
          <dd>${text}</dd>`,
    )}
    <dt>Created</dt>
    <dd>${agoText(task.createdAt, visit.world.now())}${author && ` by ${author.firstName}`}</dd>
  </dl>`;
}
