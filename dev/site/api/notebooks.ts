import type { SiteRoute } from '../routes';
import type { Notebook } from '../world/records';
import { canSee } from './access';
import { created, DONE, notFound, refused } from './answers';
import { visibleProject } from './projects';
import { sent, textOf } from './queries';
import { api, type ApiRequest } from './routing';

export const notebookRoutes: SiteRoute[] = [
  api('POST', '/projects/:id/notebooks.json', (request) => {
    const project = visibleProject(request);
    if (!project) return notFound('Project');
    const { name, description, content } = sent(request, 'notebook');
    if (!textOf(name).trim()) return refused(422, 'A notebook needs a name');
    const notebook = request.installation.notebooks.add({
      projectId: project.id,
      name: textOf(name),
      description: textOf(description),
      content: textOf(content),
      version: 1,
    });
    return created(notebook.id);
  }),
  api('PUT', '/notebooks/:id.json', (request) => {
    const notebook = visibleNotebook(request);
    if (!notebook) return notFound('Notebook');
    notebook.content = textOf(sent(request, 'notebook').content);
    notebook.version += 1;
    return DONE;
  }),
  api('DELETE', '/notebooks/:id.json', (request) => {
    const notebook = visibleNotebook(request);
    if (!notebook) return notFound('Notebook');
    request.installation.notebooks.remove(notebook.id);
    return DONE;
  }),
];

/** The notebook in the path, unless the person may not see its project. */
export function visibleNotebook({
  installation,
  person,
  params,
}: ApiRequest): Notebook | undefined {
  const notebook = installation.notebooks.get(params.id);
  const project = installation.projects.get(notebook?.projectId);
  return project && canSee(person, project) ? notebook : undefined;
}
