import type { SiteReply } from '../../routes';
import { html } from '../html';
import { appPage } from './frame';
import { missingPage } from './missing';
import { avatar, card, taskRow } from './parts';
import { fullName } from './people-looks';
import { isVisible, type Visit } from './visit';
import { countText } from './words';

export function peoplePage(visit: Visit): SiteReply {
  const { installation } = visit;
  const companies = installation.companies
    .all()
    .map((company) => ({
      company,
      people: installation.people.where(({ companyId }) => companyId === company.id),
    }))
    .filter(({ people }) => people.length > 0);
  return appPage(visit, {
    title: ['People'],
    place: 'People',
    crumbs: [{ name: 'People', path: '/app/people' }],
    content: html`<div class="heading">
        <div>
          <h1>People</h1>
          <p>${countText(installation.people.size, 'person', 'people')}</p>
        </div>
      </div>
      ${companies.map(({ company, people }) =>
        card(
          company.name,
          html`<ul class="rows">
            ${people.map(
              (person) =>
                html`<li class="row">
                  ${avatar(person)}
                  <div class="grow">
                    <a class="name" href="/app/people/${person.id}">${fullName(person)}</a>
                    <span class="cut small soft">${person.jobTitle}</span>
                  </div>
                  ${person.isAdministrator && html`<span class="badge">Administrator</span>`}
                  ${person.isClientUser && html`<span class="badge accent">Client</span>`}
                </li>`,
            )}
          </ul>`,
        ),
      )}`,
  });
}

export function personPage(visit: Visit): SiteReply {
  const { installation, params } = visit;
  const person = installation.people.get(params.id);
  if (!person) return missingPage(visit, 'person');
  const tasks = installation.tasks
    .where(
      (task) =>
        task.status === 'new' &&
        task.assigneeIds.includes(person.id) &&
        isVisible(visit, task.projectId),
    )
    .toSorted((a, b) => (a.dueDate ?? '9').localeCompare(b.dueDate ?? '9'));
  return appPage(visit, {
    title: [fullName(person), 'People'],
    place: 'People',
    crumbs: [{ name: 'People', path: '/app/people' }],
    content: html`<div class="project-head">
        ${avatar(person, 'large')}
        <div>
          <h1>${fullName(person)}</h1>
          <p class="soft">
            ${person.jobTitle}, <a href="mailto:${person.email}">${person.email}</a>
          </p>
        </div>
      </div>
      ${card(
        html`Open tasks <span class="faint">${tasks.length}</span>`,
        tasks.length
          ? html`<ul class="rows">
              ${tasks.slice(0, 30).map((task) => taskRow(visit, task, { showsProject: true }))}
            </ul>`
          : html`<p class="empty">Nothing assigned.</p>`,
      )}`,
  });
}
