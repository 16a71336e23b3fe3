import type { SiteReply } from '../../routes';
import { addDays } from '../../world/local-time';
import type { Task } from '../../world/records';
import { html } from '../html';
import { markRead, messagesFor, type Box } from './conversations';
import { appPage } from './frame';
import { avatar, card, projectColor, taskPath, taskRow } from './parts';
import { fullName } from './people-looks';
import { isVisible, todayOf, type Visit } from './visit';
import { agoText, countText } from './words';

export function myTasksPage(visit: Visit): SiteReply {
  const { installation, person } = visit;
  const today = todayOf(visit);
  const tasks = installation.tasks
    .where((task) => task.status === 'new' && task.assigneeIds.includes(person.id))
    .toSorted((a, b) => (a.dueDate ?? '').localeCompare(b.dueDate ?? ''));
  const groups: [string, (task: Task) => boolean][] = [
    ['Overdue', ({ dueDate = '' }) => dueDate !== '' && dueDate < today],
    ['Today', ({ dueDate }) => dueDate === today],
    ['Next 7 days', ({ dueDate = '' }) => dueDate > today && dueDate <= addDays(today, 7)],
    ['Later', ({ dueDate = '' }) => dueDate > addDays(today, 7)],
    ['No date', ({ dueDate }) => !dueDate],
  ];
  return appPage(visit, {
    title: ['My tasks'],
    place: 'My tasks',
    crumbs: [{ name: 'My tasks', path: '/app/tasks' }],
    content: html`<div class="heading">
        <div>
          <h1>My tasks</h1>
          <p>${countText(tasks.length, 'open task')}</p>
        </div>
      </div>
      ${groups.map(([name, belongs]) => {
        const some = tasks.filter(belongs);
        const rows = some.map((task) => taskRow(visit, task, { showsProject: true }));
        const heading = html`${name} <span class="faint">${some.length}</span>`;
        return (
          rows.length > 0 &&
          card(
            heading,
            html`<ul class="rows">
              ${rows}
            </ul>`,
          )
        );
      })}`,
  });
}

/** The inbox and the notifications. Having seen them is reading them. */
export function messagesPage(box: Box): (visit: Visit) => SiteReply {
  const name = box === 'inbox' ? 'Inbox' : 'Notifications';
  return (visit) => {
    const { installation, person, world } = visit;
    const messages = messagesFor(world, installation, person, box);
    markRead(world, installation, person, box);
    const rows = messages.map(({ authorId, taskId, at, text, isUnread }) => {
      const author = installation.people.get(authorId);
      const task = installation.tasks.get(taskId);
      return html`<li class="row">
        ${author && avatar(author)}
        <div class="grow">
          <span class="small"
            >${author && fullName(author)}
            <span class="faint">${agoText(at, world.now())}</span></span
          >
          <span class="cut">${text}</span>
          ${task && html`<a class="small cut" href="${taskPath(task)}">${task.name}</a>`}
        </div>
        ${isUnread && html`<span class="badge accent">New</span>`}
      </li>`;
    });
    return appPage(visit, {
      title: [name],
      place: box === 'inbox' ? 'Inbox' : '',
      crumbs: [{ name, path: `/app/${box}` }],
      content: html`<h1>${name}</h1>
        ${
          rows.length
            ? html`<ul class="card rows">
                ${rows}
              </ul>`
            : html`<p class="empty card">You’re all caught up.</p>`
        }`,
    });
  };
}

export function searchPage(visit: Visit): SiteReply {
  const { installation, url } = visit;
  const query = (url.searchParams.get('q') ?? '').trim();
  const fits = ({ name }: { name: string }): boolean =>
    query !== '' && name.toLowerCase().includes(query.toLowerCase());
  const projects = installation.projects.where((one) => fits(one) && isVisible(visit, one.id));
  const tasks = installation.tasks
    .where((task) => task.status !== 'deleted' && fits(task) && isVisible(visit, task.projectId))
    .toSorted((a, b) => Number(a.status === 'completed') - Number(b.status === 'completed'));
  return appPage(visit, {
    title: [query ? `Search: ${query}` : 'Search'],
    place: '',
    crumbs: [{ name: 'Search', path: '/app/search' }],
    content: html`<form action="/app/search">
        <input
          class="input"
          name="q"
          value="${query}"
          placeholder="Search tasks and projects"
          aria-label="Search"
          autofocus
        />
      </form>
      ${
        projects.length > 0 &&
        card(
          'Projects',
          html`<ul class="rows">
            ${projects.slice(0, 8).map(
              (project) =>
                html`<li class="row">
                  ${projectColor(project)}
                  <a class="name grow" href="/app/projects/${project.id}">${project.name}</a>
                </li>`,
            )}
          </ul>`,
        )
      }
      ${
        tasks.length > 0 &&
        card(
          html`Tasks <span class="faint">${tasks.length}</span>`,
          html`<ul class="rows">
            ${tasks.slice(0, 40).map((task) => taskRow(visit, task, { showsProject: true }))}
          </ul>`,
        )
      }
      ${
        query !== '' &&
        projects.length + tasks.length === 0 &&
        html`<p class="empty card">Nothing has “${query}” in its name.</p>`
      }`,
  });
}
