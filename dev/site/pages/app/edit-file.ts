import { api } from '../../api/routing';
import { notFound, refused } from '../../api/answers';
import { visibleFile } from '../../api/files';

/** What "Edit File" asks for before the desktop app takes over: the file is locked from here on. */
export const editFileRoute = api(
  'GET',
  '/projects/api/v3/documentEditor/:id/getToken.json',
  (request) => {
    const { world, installation, person } = request;
    const file = visibleFile(request);
    if (!file || file.isExternal) return notFound('File');
    if (file.lockedById && file.lockedById !== person.id) {
      return refused(423, 'The file is locked by someone else');
    }
    if (file.canEdit === false) return refused(403, 'You are not allowed to change this file');
    world.files.lock(installation, file, person);
    return { body: { fileId: file.id, userId: person.id, fileName: file.name } };
  },
);
