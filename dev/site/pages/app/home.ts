import type { SiteReply } from '../../routes';
import { addDays, localDay } from '../../world/local-time';
import type { Task, Timer } from '../../world/records';
import { html, type Markup } from '../html';
import { icon } from '../look/icons';
import { appPage } from './frame';
import { avatar, card, clock, projectColor, taskPath, taskRow } from './parts';
import { fullName } from './people-looks';
import { isVisible, todayOf, type Visit } from './visit';
import { agoText, countText, dayText, durationText } from './words';

export function homePage(visit: Visit): SiteReply {
  const { installation, person } = visit;
  const today = todayOf(visit);
  const mine = installation.tasks
    .where((task) => task.status === 'new' && task.assigneeIds.includes(person.id))
    .toSorted((a, b) => (a.dueDate ?? '').localeCompare(b.dueDate ?? ''));
  const due = mine.filter(({ dueDate }) => dueDate && dueDate <= today);
  const soon = mine.filter(
    ({ dueDate }) => dueDate && dueDate > today && dueDate <= addDays(today, 7),
  );
  return appPage(visit, {
    title: ['Home'],
    place: 'Home',
    crumbs: [{ name: 'Home', path: '/' }],
    content: html` <div class="heading">
        <div>
          <h1>${dayText(today, person, { weekday: 'long', month: 'long' })}</h1>
          <p>
            ${countText(due.length, 'task')} due, ${countText(soon.length, 'more', 'more')} this
            week
          </p>
        </div>
        <div class="buttons">
          <a class="button" href="/app/time">${icon('time', 16)} Log time</a>
        </div>
      </div>
      <div class="columns">
        <div class="stack">
          ${taskCard(visit, 'Due', due, 'Nothing is due today.')}
          ${taskCard(visit, 'Next 7 days', soon, 'No task has a date in the next 7 days.')}
        </div>
        <div class="stack">${timersCard(visit)}${timeCard(visit, today)}${activityCard(visit)}</div>
      </div>`,
  });
}

function taskCard(visit: Visit, heading: string, tasks: Task[], nothing: string): Markup {
  const rows = tasks.slice(0, 9).map((task) => taskRow(visit, task, { showsProject: true }));
  return card(
    heading,
    rows.length
      ? html`<ul class="rows">
          ${rows}
        </ul>`
      : html`<p class="empty">${nothing}</p>`,
    tasks.length > rows.length &&
      html`<a class="button plain" href="/app/tasks">All ${tasks.length}</a>`,
  );
}

export function timersCard(visit: Visit): Markup {
  const { installation, person } = visit;
  const timers = installation.timers
    .where((timer) => timer.userId === person.id && !timer.endDatetime)
    .toSorted((a, b) => Number(b.running) - Number(a.running));
  return card(
    'Timers',
    timers.length
      ? html`<ul class="rows">
          ${timers.map((timer) => timerRow(visit, timer))}
        </ul>`
      : html`<p class="empty">Start a timer from any task.</p>`,
  );
}

function timerRow({ installation, world }: Visit, timer: Timer): Markup {
  const task = installation.tasks.get(timer.taskId);
  const name = task?.name ?? (timer.description || 'No task');
  const action = timer.running ? 'pause' : 'resume';
  return html`<li class="row">
    <div class="grow">
      ${
        task && task.status !== 'deleted'
          ? html`<a class="name cut" href="${taskPath(task)}">${name}</a>`
          : html`<span class="name cut">${name}</span>`
      }
      <span class="small ${timer.running ? 'counting' : 'soft'}"
        >${clock(world.timers.secondsOf(timer), timer.running)}</span
      >
    </div>
    <form method="post" action="/app/changes/timers/${timer.id}/${action}">
      <button class="button icon-only" aria-label="${timer.running ? 'Pause' : 'Resume'} ${name}">
        ${icon(action === 'pause' ? 'pause' : 'play', 16)}
      </button>
    </form>
  </li>`;
}

function timeCard({ installation, person }: Visit, today: string): Markup {
  const byProject = new Map<number, number>();
  for (const log of installation.timeLogs.where((one) => one.userId === person.id)) {
    if (log.deletedAt || localDay(log.timeLogged, person.timeZone) !== today) continue;
    byProject.set(log.projectId, (byProject.get(log.projectId) ?? 0) + log.minutes);
  }
  const total = [...byProject.values()].reduce((sum, minutes) => sum + minutes, 0);
  return card(
    'Logged today',
    total
      ? html`<ul class="rows">
          ${[...byProject].map(([id, minutes]) => {
            const project = installation.projects.get(id);
            return html`<li class="row">
              ${projectColor(project)}
              <span class="grow cut">${project?.name}</span>
              <span class="numbers soft">${durationText(minutes)}</span>
            </li>`;
          })}
        </ul>`
      : html`<p class="empty">No time yet.</p>`,
    html`<a class="button plain numbers" href="/app/time">${durationText(total)}</a>`,
  );
}

function activityCard(visit: Visit): Markup {
  const { installation, world } = visit;
  const latest = installation.comments.all().toSorted((a, b) => b.at.localeCompare(a.at));
  const items = latest.slice(0, 40).flatMap((comment) => {
    const author = installation.people.get(comment.authorId);
    const task = installation.tasks.get(comment.taskId);
    return author && task && isVisible(visit, task.projectId) ? [{ ...comment, author, task }] : [];
  });
  return card(
    'Latest comments',
    items.length === 0
      ? html`<p class="empty">No comments yet.</p>`
      : html`<ul class="comments inside">
          ${items.slice(0, 5).map(
            ({ author, task, at, text }) =>
              html`<li>
                ${avatar(author)}
                <div class="small">
                  <strong>${fullName(author)}</strong><time>${agoText(at, world.now())}</time>
                  <p class="soft">${text}</p>
                  <a href="${taskPath(task)}">${task.name}</a>
                </div>
              </li>`,
          )}
        </ul>`,
  );
}
