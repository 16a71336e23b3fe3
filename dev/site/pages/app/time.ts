import type { SiteReply } from '../../routes';
import { addDays, localDay } from '../../world/local-time';
import type { TimeLog } from '../../world/records';
import { html, type Markup } from '../html';
import { icon } from '../look/icons';
import { appPage } from './frame';
import { timersCard } from './home';
import { card, projectColor, taskPath } from './parts';
import { fullName } from './people-looks';
import { todayOf, type Visit } from './visit';
import { dayText, durationText, nearDayText, timeText } from './words';

/** The week of a day, from Monday. */
export function weekOf(day: string): string[] {
  const weekday = new Date(`${day}T00:00:00Z`).getUTCDay();
  const monday = addDays(day, -((weekday + 6) % 7));
  return Array.from({ length: 7 }, (_, index) => addDays(monday, index));
}

/** Reads `?day=` of an address; today when there is none. */
export function chosenDay(visit: Visit): string {
  const wanted = visit.url.searchParams.get('day') ?? '';
  return /^\d{4}-\d{2}-\d{2}$/.test(wanted) ? wanted : todayOf(visit);
}

export function weekLinks(path: string, days: string[]): Markup {
  const [first = '', last = ''] = [days[0], days.at(-1)];
  const step = days.length > 7 ? days.length : 7;
  return html`<div class="buttons">
    <a class="button icon-only" href="${path}?day=${addDays(first, -step)}" aria-label="Earlier"
      >${icon('back', 16)}</a
    ><a class="button" href="${path}">Today</a>
    <a class="button icon-only" href="${path}?day=${addDays(last, 1)}" aria-label="Later"
      >${icon('chevron', 16)}</a
    >
  </div>`;
}

export function timePage(visit: Visit): SiteReply {
  const { installation, person } = visit;
  const days = weekOf(chosenDay(visit));
  const dayOf = (log: TimeLog): string => localDay(log.timeLogged, person.timeZone);
  const logs = installation.timeLogs
    .where((log) => log.userId === person.id && !log.deletedAt && days.includes(dayOf(log)))
    .toSorted((a, b) => a.timeLogged.localeCompare(b.timeLogged));
  const minutes = (some: TimeLog[]): number => some.reduce((sum, log) => sum + log.minutes, 0);
  const filled = days.filter((day) => logs.some((log) => dayOf(log) === day)).toReversed();
  return appPage(visit, {
    title: ['Time'],
    place: 'Time',
    crumbs: [{ name: 'Time', path: '/app/time' }],
    content: html` <div class="heading">
        <div>
          <h1 class="numbers">${durationText(minutes(logs))}</h1>
          <p>${dayText(days[0] ?? '')} to ${dayText(days[6] ?? '')}</p>
        </div>
        ${weekLinks('/app/time', days)}
      </div>
      <div class="columns">
        <div class="stack">
          ${filled.map((day) => {
            const ofDay = logs.filter((log) => dayOf(log) === day);
            return card(
              nearDayText(day, todayOf(visit)),
              logRows(visit, ofDay),
              html`<span class="numbers soft" style="padding-right:8px"
                >${durationText(minutes(ofDay))}</span
              >`,
            );
          })}
          ${!filled.length && html`<p class="empty card">No time in this week.</p>`}
        </div>
        <div class="stack">${card('Log time', logTimeForm(visit))}${timersCard(visit)}</div>
      </div>`,
  });
}

export function logRows(visit: Visit, logs: TimeLog[], showsPeople = false): Markup {
  const { installation, person } = visit;
  if (!logs.length) return html`<p class="empty">No time yet.</p>`;
  return html`<ul class="rows">
    ${logs.map((log) => {
      const project = installation.projects.get(log.projectId);
      const task = installation.tasks.get(log.taskId);
      const owner = installation.people.get(log.userId);
      const start = log.hasStartTime && timeText(log.timeLogged, person.timeZone);
      const day = nearDayText(localDay(log.timeLogged, person.timeZone), todayOf(visit));
      return html`<li class="row">
        ${projectColor(project)}
        <div class="grow">
          ${
            task
              ? html`<a class="name cut" href="${taskPath(task)}">${task.name}</a>`
              : html`<span class="name cut">${log.description || project?.name}</span>`
          }
          <span class="cut small soft"
            >${showsPeople && owner ? `${fullName(owner)}, ${day}` : project?.name}${
              task && log.description && `: ${log.description}`
            }</span
          >
        </div>
        ${log.isBillable && html`<span class="badge good">Billable</span>`}
        <span class="soft small numbers">${start}</span>
        <strong class="numbers">${durationText(log.minutes)}</strong>
      </li>`;
    })}
  </ul>`;
}

export function logTimeForm(
  visit: Visit,
  target: { projectId?: number; taskId?: number } = {},
): Markup {
  const projects = visit.installation.projects.where(
    (project) =>
      project.status === 'active' && project.permissions.addTime && project.activePages.time,
  );
  return html`<form class="inside stack" style="gap:12px" method="post" action="/app/changes/time">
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
    <div class="pair">
      <label class="field"
        >Date <input class="input" type="date" name="day" value="${todayOf(visit)}" required
      /></label>
      <label class="field"
        >Minutes
        <input class="input" type="number" name="minutes" min="1" max="1440" value="30" required
      /></label>
    </div>
    <label class="field">What did you do?<input class="input" name="description" /></label>
    <label class="check"><input type="checkbox" name="isBillable" value="true" /> Billable</label>
    <button class="button">Log time</button>
  </form>`;
}
