import type { SiteReply } from '../../routes';
import { document } from '../document';
import { html, type Content, type Markup } from '../html';
import { icon, type IconName } from '../look/icons';
import { messagesFor } from './conversations';
import { avatar, clock, projectColor, taskPath } from './parts';
import { fullName } from './people-looks';
import type { Visit } from './visit';

const PLACES = [
  ['/', 'Home', 'home'],
  ['/app/inbox', 'Inbox', 'inbox'],
  ['/app/tasks', 'My tasks', 'tasks'],
  ['/app/projects', 'Projects', 'projects'],
  ['/app/time', 'Time', 'time'],
  ['/app/calendar', 'Calendar', 'calendar'],
  ['/app/planning/workload', 'Workload', 'planning'],
  ['/app/people', 'People', 'people'],
] as const satisfies [string, string, IconName][];

type Place = (typeof PLACES)[number][1] | 'Settings' | 'Developer' | '';

interface AppPage {
  /** From the page itself outwards; the site's name is added. */
  title: string[];
  place: Place;
  /** The way to this page, for the top bar. */
  crumbs?: { name: string; path: string }[];
  content: Content;
  status?: number;
}

/** The web app around a page: navigation, search and the running timer. */
export function appPage(visit: Visit, page: AppPage): SiteReply {
  const { installation, person, world } = visit;
  const unread = (box: 'inbox' | 'notifications'): number =>
    messagesFor(world, installation, person, box).filter(({ isUnread }) => isUnread).length;
  const inbox = unread('inbox');
  const notifications = unread('notifications');
  return document({
    title: [...page.title, installation.companyName].join(' - '),
    status: page.status,
    body: html`<div
      class="frame"
      id="frame"
      data-inbox="${inbox}"
      data-notifications="${notifications}"
    >
      ${sideBar(visit, page.place, inbox)}
      <div>
        ${topBar(visit, page.crumbs ?? [], notifications)}
        <main tabindex="-1">${page.content}</main>
      </div>
    </div>`,
  });
}

function sideBar({ installation, person }: Visit, place: Place, inbox: number): Markup {
  const starred = installation.projects.where(
    (project) => project.starredBy.includes(person.id) && project.status === 'active',
  );
  const link = (path: string, name: Place, symbol: IconName, count = 0): Markup =>
    html`<a href="${path}" ${name === place && html`aria-current="page"`}
      >${icon(symbol)} ${name} ${count > 0 && html`<span class="count">${count}</span>`}</a
    >`;
  return html`<aside class="side" id="side">
    <a class="site" href="/"
      ><span class="mark" style="--site:${installation.color}"
        >${installation.companyName.charAt(0)}</span
      >
      ${installation.companyName}</a
    >
    <nav aria-label="Main">
      ${PLACES.map(([path, name, symbol]) =>
        link(path, name, symbol, name === 'Inbox' ? inbox : 0),
      )}
    </nav>
    ${
      starred.length > 0 &&
      html`<nav aria-label="Starred projects">
        <h2>Starred</h2>
        ${starred
          .slice(0, 8)
          .map(
            (project) =>
              html`<a href="/app/projects/${project.id}"
                >${projectColor(project)} <span class="cut">${project.name}</span></a
              >`,
          )}
      </nav>`
    }
    <nav aria-label="More">
      ${link('/app/settings', 'Settings', 'settings')}
      ${link('/app/developer', 'Developer', 'code')}
    </nav>
    <a class="self" href="/app/people/${person.id}"
      >${avatar(person)} <span class="cut"><strong>${fullName(person)}</strong></span></a
    >
  </aside>`;
}

function topBar(visit: Visit, crumbs: { name: string; path: string }[], unread: number): Markup {
  return html`<header class="top">
    <button
      class="button plain icon-only menu"
      data-menu
      aria-label="Navigation"
      aria-expanded="false"
      aria-controls="side"
    >
      ${icon('menu')}
    </button>
    <nav class="crumbs" aria-label="Where you are">
      ${crumbs.map(
        ({ name, path }, index) =>
          html`${index > 0 && icon('chevron', 13)}<a href="${path}">${name}</a>`,
      )}
    </nav>
    ${runningTimer(visit)}
    <a class="button plain icon-only find-link" href="/app/search" aria-label="Search"
      >${icon('search')}</a
    >
    <form class="find" action="/app/search" role="search">
      ${icon('search', 16)}
      <input
        class="input"
        name="q"
        placeholder="Search"
        aria-label="Search tasks and projects"
        value="${visit.url.searchParams.get('q')}"
      />
    </form>
    <a class="button plain icon-only bell" href="/app/notifications" aria-label="Notifications"
      >${icon('bell')}${unread > 0 && html`<b>${unread}</b>`}</a
    >
  </header>`;
}

function runningTimer({ installation, person, world }: Visit): Markup | '' {
  const timer = installation.timers.find((one) => one.running && one.userId === person.id);
  if (!timer) return '';
  const task = installation.tasks.get(timer.taskId);
  const name = task?.name ?? (timer.description || 'Timer');
  return html`<form class="running" method="post" action="/app/changes/timers/${timer.id}/pause">
    ${clock(world.timers.secondsOf(timer), true)}
    <a href="${task ? taskPath(task) : '/app/time'}">${name}</a>
    <button aria-label="Pause timer">${icon('pause', 16)}</button>
  </form>`;
}
