import type { SiteReply } from '../../routes';
import type { Project } from '../../world/records';
import { html, type Content, type Markup } from '../html';
import { icon } from '../look/icons';
import { appPage } from './frame';
import type { Visit } from './visit';

const TABS = [
  ['', 'Overview'],
  ['/tasks', 'Tasks'],
  ['/time', 'Time'],
  ['/files', 'Files'],
  ['/notebooks', 'Notebooks'],
] as const;

type Tab = (typeof TABS)[number][1];

/** A page of one project, under the project's header. */
export function projectPage(visit: Visit, project: Project, tab: Tab, content: Content): SiteReply {
  return appPage(visit, {
    title: tab === 'Overview' ? [project.name] : [tab, project.name],
    place: 'Projects',
    crumbs: [
      { name: 'Projects', path: '/app/projects' },
      { name: project.name, path: `/app/projects/${project.id}` },
    ],
    content: html`${isClassic(visit) ? classicHeader(project) : header(visit, project)}
      <nav class="tabs" aria-label="Project">
        ${TABS.map(
          ([path, name]) =>
            html`<a
              href="/app/projects/${project.id}${path}"
              data-identifier="project-toolbar-button-${name.toLowerCase()}"
              ${name === tab && html`aria-current="page"`}
              >${name}</a
            >`,
        )}
      </nav>
      ${content}`,
  });
}

function header({ installation, person }: Visit, project: Project): Markup {
  const isStarred = project.starredBy.includes(person.id);
  return html`<div class="project-head">
    <span
      class="project-icon"
      data-identifier="project-icon"
      style="background-color:${project.color}"
      >${project.name.charAt(0)}</span
    >
    <div>
      <h1>${project.name}</h1>
      <p class="soft small">
        ${installation.companies.get(project.companyId)?.name ?? 'No client'}
      </p>
    </div>
    <form method="post" action="/app/changes/projects/${project.id}/star">
      <button
        class="star"
        data-identifier="project-header-star-icon"
        aria-pressed="${String(isStarred)}"
        aria-label="Star this project"
      >
        ${icon('star', 19)}
      </button>
    </form>
    ${project.status !== 'active' && html`<span class="badge warn">${project.status}</span>`}
  </div>`;
}

/** Addresses of the older web app show its older header, which names the colour in another way. */
function isClassic({ url }: Visit): boolean {
  return url.pathname.startsWith('/projects/');
}

function classicHeader(project: Project): Markup {
  return html`<div class="w-toolbar pageHeader project-head">
    <span class="project-icon" style="--bg-color:${project.color};background:var(--bg-color)"
      >${project.name.charAt(0)}</span
    >
    <h1>${project.name}</h1>
  </div>`;
}
