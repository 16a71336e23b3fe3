import type { SiteReply } from '../../routes';
import type { Project } from '../../world/records';
import { html, type Markup } from '../html';
import { appPage } from './frame';
import { avatar } from './parts';
import { isVisible, type Visit } from './visit';
import { countText } from './words';

const FILTERS = [
  ['', 'Active'],
  ['starred', 'Starred'],
  ['completed', 'Completed'],
  ['archived', 'Archived'],
] as const;

export function projectsPage(visit: Visit): SiteReply {
  const { installation, person, url } = visit;
  const show = url.searchParams.get('show') ?? '';
  const projects = installation.projects
    .where((project) => {
      if (!isVisible(visit, project.id)) return false;
      if (show === 'starred') return project.starredBy.includes(person.id);
      if (show === 'completed' || show === 'archived') return project.status === show;
      return project.status === 'active';
    })
    .toSorted((a, b) => a.name.localeCompare(b.name));
  return appPage(visit, {
    title: ['Projects'],
    place: 'Projects',
    crumbs: [{ name: 'Projects', path: '/app/projects' }],
    content: html` <div class="heading">
        <div>
          <h1>Projects</h1>
          <p>${countText(projects.length, 'project')}</p>
        </div>
      </div>
      <nav class="tabs">
        ${FILTERS.map(
          ([value, name]) =>
            html`<a
              href="/app/projects${value && `?show=${value}`}"
              ${value === show && html`aria-current="page"`}
              >${name}</a
            >`,
        )}
      </nav>
      ${
        projects.length
          ? html`<div class="grid">${projects.map((project) => projectCard(visit, project))}</div>`
          : html`<p class="empty">No projects here.</p>`
      }`,
  });
}

function projectCard({ installation }: Visit, project: Project): Markup {
  const { open, done } = progressOf(
    installation.tasks.where((task) => task.projectId === project.id),
  );
  const members = project.memberIds.flatMap((id) => installation.people.get(id) ?? []);
  const share = done + open ? Math.round((done / (done + open)) * 100) : 0;
  return html`<a class="card" href="/app/projects/${project.id}">
    <span class="project-head"
      ><span class="project-icon" style="background:${project.color}"
        >${project.name.charAt(0)}</span
      ><span
        ><strong>${project.name}</strong><br />
        <span class="soft small"
          >${installation.companies.get(project.companyId)?.name ?? 'No client'}</span
        >
      </span></span
    >
    <span class="bar" role="img" aria-label="${share}% done"
      ><i style="width:${share}%;background:${project.color}"></i
    ></span>
    <span class="row" style="padding:0;min-height:0"
      ><span class="grow small soft">${countText(open, 'open task')}</span>
      <span class="avatars">${members.slice(0, 4).map((one) => avatar(one, 'small'))}</span></span
    >
  </a>`;
}

export function progressOf(tasks: { status: string }[]): { open: number; done: number } {
  return {
    open: tasks.filter(({ status }) => status === 'new').length,
    done: tasks.filter(({ status }) => status === 'completed').length,
  };
}
