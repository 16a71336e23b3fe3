import type { SiteRoute } from '../routes';
import { created, DONE, notFound, refused } from './answers';
import { visibleProject } from './projects';
import { sent, textOf } from './queries';
import { api } from './routing';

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
    const notebook = request.installation.notebooks.get(request.params.id);
    if (!notebook) return notFound('Notebook');
    notebook.content = textOf(sent(request, 'notebook').content);
    notebook.version += 1;
    return DONE;
  }),
];
