import { refused } from '../../api/answers';
import type { SiteReply } from '../../routes';
import { newProject } from '../../world/new-project';
import type { Project } from '../../world/records';
import { html, type Markup } from '../html';
import { formFields } from '../document';
import { icon } from '../look/icons';
import { appPage } from './frame';
import { avatar } from './parts';
import { goTo, isVisible, type Visit } from './visit';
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
        ${!person.isClientUser && newProjectForm(visit)}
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

function newProjectForm({ installation }: Visit): Markup {
  return html`<div>
    <button class="button" command="show-modal" commandfor="new-project">
      ${icon('plus', 16)} New project
    </button>
    <dialog id="new-project" aria-labelledby="new-project-heading" closedby="any">
      <form method="post" action="/app/changes/projects" data-done="Project added">
        <h2 id="new-project-heading">New project</h2>
        <label class="field">Name<input class="input" name="name" required autofocus /></label>
        <label class="field"
          >Client<select class="input" name="companyId">
            ${installation.companies
              .all()
              .map(({ id, name }) => html`<option value="${id}">${name}</option>`)}
          </select></label
        >
        <div class="actions">
          <button class="button" type="button" command="close" commandfor="new-project">
            Cancel
          </button>
          <button class="button primary">Add</button>
        </div>
      </form>
    </dialog>
  </div>`;
}

/** The person who adds a project is its first member. */
export function addProject(visit: Visit): SiteReply {
  const { world, installation, person, body } = visit;
  const form = formFields(body);
  const name = (form.get('name') ?? '').trim();
  const company = installation.companies.get(form.get('companyId') ?? undefined);
  if (person.isClientUser) return refused(403, 'You are not allowed to add projects');
  if (!name || !company) return refused(422, 'A project needs a name and a client');
  const project = installation.projects.add(newProject(name, company.id, [person.id]));
  world.tasks.defaultListOf(installation, project);
  return goTo(`/app/projects/${project.id}/tasks`);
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
