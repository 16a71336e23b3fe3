import { api } from '../api/routing';
import { notFound } from '../api/answers';
import { visibleFile } from '../api/files';
import type { SiteRoute } from '../routes';
import { contentOf, validatorOf } from './content';
import { sendDownload } from './send-bytes';

/** The bytes of a site's files, for people with a session there. */
export const downloadRoutes: SiteRoute[] = [
  api('GET', '/files/:id/versions/:version/download', (request) => {
    const file = visibleFile(request);
    const wanted = Number(request.params.version);
    const version = file?.versions.find(({ number }) => number === wanted);
    if (!file || !version || file.isExternal) return notFound('File');
    return sendDownload(request, {
      name: file.name,
      contentType: file.contentType,
      size: version.size,
      validator: validatorOf(file, version),
      read: (from, to) => contentOf(request.world, version, from, to),
      headers: file.virusFound ? { 'x-amz-meta-virus-found': file.virusFound } : {},
    });
  }),
];
