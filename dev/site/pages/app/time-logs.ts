import { canLogTimeIn } from '../../api/access';
import { notFound, refused } from '../../api/answers';
import { approvalRefusal, logRefusal, targetRefusal, withOwnLog } from '../../api/time-rules';
import type { SiteReply } from '../../routes';
import { instantOf, localDay, localMinutes } from '../../world/local-time';
import type { TimeLog } from '../../world/records';
import { formFields } from '../document';
import { html, type Markup } from '../html';
import { icon } from '../look/icons';
import { appPage } from './frame';
import { missingPage } from './missing';
import { deleteButton, projectColor, taskPath } from './parts';
import { fullName } from './people-looks';
import { goBack, goTo, isVisible, todayOf, type Visit } from './visit';
import { clockTimeText, durationText, nearDayText, timeText } from './words';

/* Time entries: their rows, the form that makes and changes them, and what the form does. */

export function logRows(visit: Visit, logs: TimeLog[], showsPeople = false): Markup {
  if (!logs.length) return html`<p class="empty">No time yet.</p>`;
  return html`<ul class="rows">
    ${logs.map((log) => logRow(visit, log, showsPeople))}
  </ul>`;
}

function logRow(visit: Visit, log: TimeLog, showsPeople: boolean): Markup {
  const { installation, person } = visit;
  const project = installation.projects.get(log.projectId);
  const task = installation.tasks.get(log.taskId);
  const owner = installation.people.get(log.userId);
  const day = nearDayText(localDay(log.timeLogged, person.timeZone), todayOf(visit), person);
  const where = showsPeople && owner ? `${fullName(owner)}, ${day}` : project?.name;
  return html`<li class="row">
    ${projectColor(project)}
    <div class="grow">
      ${
        task && task.status !== 'deleted'
          ? html`<a class="name cut" href="${taskPath(task)}">${task.name}</a>`
          : html`<span class="name cut">${task?.name ?? (log.description || project?.name)}</span>`
      }
      <span class="cut small soft"
        >${where}${task && log.description && `: ${log.description}`}</span
      >
    </div>
    ${log.isBillable && html`<span class="badge good">Billable</span>`}
    <span class="soft small numbers">${log.hasStartTime && timeText(log.timeLogged, person)}</span>
    <strong class="numbers">${durationText(log.minutes)}</strong>
    ${
      logRefusal(installation, person, log)
        ? html`<span class="icon-space"></span>`
        : html`<a
            class="button plain icon-only"
            href="/app/time/${log.id}"
            aria-label="Edit ${durationText(log.minutes)} on ${task?.name ?? project?.name}"
            >${icon('edit', 16)}</a
          >`
    }
  </li>`;
}

/** For a new entry, on what the page is about, or for one that is there. */
export function logTimeForm(
  visit: Visit,
  target: { projectId?: number; taskId?: number; log?: TimeLog } = {},
): Markup {
  const { installation, person } = visit;
  const { log } = target;
  const projects = installation.projects
    .where((project) => canLogTimeIn(project) && isVisible(visit, project.id))
    .toSorted((a, b) => a.name.localeCompare(b.name));
  const start = log?.hasStartTime && clockTimeText(localMinutes(log.timeLogged, person.timeZone));
  return html`<form
    class="inside stack"
    style="gap:12px"
    method="post"
    action="/app/changes/time${log && `/${log.id}`}"
    data-done="${log ? 'Saved' : 'Time logged'}"
  >
    ${
      target.projectId
        ? html`<input type="hidden" name="projectId" value="${target.projectId}" />`
        : html`<label class="field"
            >Project<select class="input" name="projectId">
              ${projects.map(({ id, name }) => html`<option value="${id}">${name}</option>`)}
            </select></label
          >`
    }
    ${target.taskId && html`<input type="hidden" name="taskId" value="${target.taskId}" />`}
    <label class="field"
      >Date
      <input
        class="input"
        type="date"
        name="day"
        value="${log ? localDay(log.timeLogged, person.timeZone) : todayOf(visit)}"
        required
    /></label>
    <div class="pair">
      <label class="field"
        >Minutes
        <input
          class="input"
          type="number"
          name="minutes"
          min="1"
          max="1440"
          value="${log?.minutes ?? 30}"
          required
      /></label>
      <label class="field"
        >Start <input class="input" type="time" name="time" value="${start}"
      /></label>
    </div>
    <label class="field"
      >What did you do?<input class="input" name="description" value="${log?.description}"
    /></label>
    <label class="check"
      ><input type="checkbox" name="isBillable" value="true" ${log?.isBillable && html`checked`} />
      Billable</label
    >
    <button class="button ${log && 'primary'}">${log ? 'Save' : 'Log time'}</button>
  </form>`;
}

export function timeLogPage(visit: Visit): SiteReply {
  const { installation, person, params } = visit;
  const log = installation.timeLogs.get(params.id);
  if (!log || log.deletedAt || logRefusal(installation, person, log)) {
    return missingPage(visit, 'time entry');
  }
  const { projectId, taskId } = log;
  const project = installation.projects.get(projectId);
  const task = installation.tasks.get(taskId);
  return appPage(visit, {
    title: ['Time entry', 'Time'],
    place: 'Time',
    crumbs: [
      { name: 'Time', path: '/app/time' },
      { name: 'Time entry', path: `/app/time/${log.id}` },
    ],
    content: html`<div class="form">
      <div>
        <h1>${task?.name ?? project?.name}</h1>
        <p class="soft">${task && project?.name}</p>
      </div>
      <div class="card">${logTimeForm(visit, { projectId, taskId, log })}</div>
      ${deleteButton('time entry', `/app/changes/time/${log.id}/delete`)}
    </div>`,
  });
}

type LogFields = Pick<
  TimeLog,
  | 'projectId'
  | 'taskId'
  | 'description'
  | 'minutes'
  | 'timeLogged'
  | 'hasStartTime'
  | 'isBillable'
  | 'tagIds'
>;

/** What the form says, or why it can't be so. */
function readForm(visit: Visit): { fields: LogFields } | { refusal: SiteReply } {
  const { installation, person, body } = visit;
  const form = formFields(body);
  const project = installation.projects.get(form.get('projectId') ?? undefined);
  const task = installation.tasks.get(form.get('taskId') ?? undefined);
  const minutes = Math.round(Number(form.get('minutes')));
  const day = form.get('day') ?? '';
  const time = form.get('time') ?? '';
  if (!project || !isVisible(visit, project.id)) return { refusal: notFound('Project') };
  if (!(minutes > 0) || !/^\d{4}-\d{2}-\d{2}$/.test(day)) {
    return { refusal: refused(422, 'A time log needs a day and a duration') };
  }
  const timeLogged = instantOf(day, time || '00:00', person.timeZone);
  const refusal = targetRefusal(project, task) ?? approvalRefusal(installation, person, timeLogged);
  if (refusal) return { refusal };
  const fields: LogFields = {
    projectId: project.id,
    taskId: task?.id,
    description: form.get('description') ?? '',
    minutes,
    timeLogged,
    hasStartTime: time !== '',
    isBillable: form.has('isBillable'),
    tagIds: [],
  };
  return { fields };
}

export function addTimeLog(visit: Visit): SiteReply {
  const read = readForm(visit);
  if ('refusal' in read) return read.refusal;
  visit.world.timeLogs.create(visit.installation, visit.person, read.fields);
  return goBack(visit);
}

export function changeTimeLog(visit: Visit): SiteReply {
  return withOwnLog(visit, (log) => {
    const read = readForm(visit);
    if ('refusal' in read) return read.refusal;
    const { tagIds } = log;
    visit.world.timeLogs.edit(visit.installation, log, { ...read.fields, tagIds });
    return goTo(weekOfLog(visit, log));
  });
}

export function deleteTimeLog(visit: Visit): SiteReply {
  return withOwnLog(visit, (log) => {
    visit.world.timeLogs.remove(visit.installation, log);
    return goTo(weekOfLog(visit, log));
  });
}

function weekOfLog({ person }: Visit, log: TimeLog): string {
  return `/app/time?day=${localDay(log.timeLogged, person.timeZone)}`;
}
