import type { Person, Project, Tag, Task } from '../../world/records';
import { clockText } from '../clock-text';
import { html, type Content, type Markup } from '../html';
import { icon } from '../look/icons';
import { avatarColor, fullName, initials } from './people-looks';
import { todayOf, type Visit } from './visit';
import { nearDayText } from './words';

export function avatar(person: Person, size: '' | 'small' | 'large' = ''): Markup {
  return html`<span
    class="avatar ${size}"
    style="background:${avatarColor(person)}"
    title="${fullName(person)}"
    >${initials(person)}</span
  >`;
}

export function personLine(person: Person): Markup {
  return html`<span class="person"
    >${avatar(person, 'small')} <span class="cut">${fullName(person)}</span></span
  >`;
}

export function card(heading: Content, content: Content, aside: Content = ''): Markup {
  return html`<section class="card">
    <header>
      <h2>${heading}</h2>
      ${aside}
    </header>
    ${content}
  </section>`;
}

export function tagLine(tag: Tag): Markup {
  return html`<span class="tag" style="--tag:${tag.color}">${tag.name}</span>`;
}

export function projectColor(project: Project | undefined): Markup {
  return html`<i class="dot" style="background:${project?.color ?? 'var(--faint)'}"></i>`;
}

export function taskPath(task: Task): string {
  return `/app/tasks/${task.id}`;
}

export function dueLabel(visit: Visit, day: string | undefined, isDone = false): Markup | '' {
  if (!day) return '';
  const today = todayOf(visit);
  const state = isDone || day > today ? '' : day === today ? 'today' : 'late';
  return html`<span class="due ${state}">${nearDayText(day, today, visit.person)}</span>`;
}

/** The round box that completes a task, or opens it again. */
export function tick(task: Task): Markup {
  const isDone = task.status === 'completed';
  const action = isDone ? 'reopen' : 'complete';
  return html`<form method="post" action="/app/changes/tasks/${task.id}/${action}">
    <button
      class="tick ${isDone && 'done'}"
      aria-label="${isDone ? 'Reopen' : 'Complete'} ${task.name}"
    >
      ${icon('check', 12)}
    </button>
  </form>`;
}

export function taskRow(
  visit: Visit,
  task: Task,
  options: { showsProject?: boolean } = {},
): Markup {
  const { installation } = visit;
  const isDone = task.status === 'completed';
  const project = options.showsProject && installation.projects.get(task.projectId);
  const people = task.assigneeIds.flatMap((id) => installation.people.get(id) ?? []);
  return html`<li class="row ${isDone && 'done'}" draggable="true" data-task="${task.id}">
    ${tick(task)}
    <div class="grow">
      <a class="name cut" href="${taskPath(task)}">${task.name}</a>
      ${project && html`<span class="cut small soft">${project.name}</span>`}
    </div>
    ${task.priority === 'high' && html`<span class="badge bad">High</span>`}
    ${dueLabel(visit, task.dueDate, isDone)}
    ${
      // Lists over several projects are mostly one person's own.
      (!options.showsProject || people.length > 1) &&
      html`<span class="avatars">${people.slice(0, 3).map((one) => avatar(one, 'small'))}</span>`
    }
  </li>`;
}

/** A clock that the page's script keeps running. */
export function clock(seconds: number, isRunning: boolean): Markup {
  return html`<span class="numbers" ${isRunning && html`data-seconds="${seconds}"`}
    >${clockText(seconds)}</span
  >`;
}

/** Asks before it deletes what the page shows. */
export function deleteButton(what: string, action: string): Markup {
  return html`<div>
    <button class="button plain bad" command="show-modal" commandfor="delete">
      ${icon('trash', 16)} Delete ${what}
    </button>
    <dialog id="delete" aria-labelledby="delete-question" closedby="any">
      <form method="post" action="${action}" data-done="Deleted">
        <h2 id="delete-question">Delete this ${what}?</h2>
        <p class="soft">You can’t undo this.</p>
        <div class="actions">
          <button class="button" type="button" command="close" commandfor="delete">Cancel</button>
          <button class="button bad">Delete</button>
        </div>
      </form>
    </dialog>
  </div>`;
}

/** One field at the end of a list: what is typed there joins the list. */
export function newLineForm(action: string, placeholder: string, label: string): Markup {
  return html`<form class="new-line" method="post" action="/app/changes/${action}">
    <input class="input" name="name" placeholder="${placeholder}" aria-label="${label}" required />
    <button class="button plain icon-only" aria-label="Add">${icon('plus')}</button>
  </form>`;
}
