import { api } from '../api/routing';
import { canSee } from '../api/access';
import { notFound } from '../api/answers';
import type { SiteRoute } from '../routes';
import { contentOf, validatorOf } from './content';
import { sendDownload } from './send-bytes';

/** The bytes of a site's files, for people with a session there. */
export const downloadRoutes: SiteRoute[] = [
  api('GET', '/files/:id/versions/:version/download', (request) => {
    const { installation, person, params } = request;
    const file = installation.files.get(params.id);
    const project = installation.projects.get(file?.projectId);
    const version = file?.versions.find(({ number }) => number === Number(params.version));
    if (!file || !version || !project || file.status === 'deleted' || file.isExternal) {
      return notFound('File');
    }
    if (!canSee(person, project)) return notFound('File');
    return sendDownload(request, {
      name: file.name,
      contentType: file.contentType,
      size: version.size,
      validator: validatorOf(file, version),
      read: (from, to) => contentOf(version, from, to),
      headers: file.virusFound ? { 'x-amz-meta-virus-found': file.virusFound } : {},
    });
  }),
];
