import { html } from '../html';
import { icon } from '../look/icons';
import { missingPage } from './missing';
import { card, deleteButton } from './parts';
import { withProject } from './project';
import { projectPage } from './project-frame';
import { richText } from './prose';

export const notebooksPage = withProject((visit, project) => {
  const notebooks = visit.installation.notebooks.where((one) => one.projectId === project.id);
  return projectPage(
    visit,
    project,
    'Notebooks',
    card(
      'Notebooks',
      notebooks.length
        ? html`<ul class="rows">
            ${notebooks.map(
              ({ id, name, description, version }) =>
                html`<li class="row">
                  ${icon('notebook')}
                  <div class="grow">
                    <a class="name cut" href="/app/projects/${project.id}/notebooks/${id}"
                      >${name}</a
                    >
                    <span class="cut small soft">${description}</span>
                  </div>
                  <span class="small soft">Version ${version}</span>
                </li>`,
            )}
          </ul>`
        : html`<p class="empty">Notes exported from Lumivane Desktop appear here.</p>`,
    ),
  );
});

export const notebookPage = withProject((visit, project) => {
  const notebook = visit.installation.notebooks.get(visit.params.notebook);
  if (notebook?.projectId !== project.id) return missingPage(visit, 'notebook');
  return projectPage(
    visit,
    project,
    'Notebooks',
    html`<article class="stack" style="gap:14px">
      <h2>${notebook.name}</h2>
      <div class="prose">${richText(notebook.content)}</div>
      ${deleteButton('notebook', `/app/changes/notebooks/${notebook.id}/delete`)}
    </article>`,
  );
});
