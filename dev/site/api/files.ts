import type { SiteReply, SiteRoute } from '../routes';
import type { FileRecord } from '../world/records';
import { canSee } from './access';
import { created, DONE, notFound, refused, storageFull } from './answers';
import { fileShape } from './file-shape';
import { IncludedRecords } from './included';
import { pageOf } from './paging';
import { visibleProject } from './projects';
import { idOf, isOn, sent, text, textOf } from './queries';
import { api, type ApiRequest } from './routing';
import { uploadedFile } from './uploaded-file';

export const fileRoutes: SiteRoute[] = [
  api('GET', '/projects/api/v3/files.json', fileList),
  api('GET', '/projects/api/v3/files/:id.json', (request) =>
    withFile(request, (file) => {
      const version = idOf(text(request, 'version'));
      if (version && !file.versions.some(({ number }) => number === version)) {
        return notFound('Version');
      }
      const included = new IncludedRecords(request)
        .user(file.lockedById)
        .user(file.versions.at(-1)?.uploadedById)
        .project(file.projectId);
      if (file.canEdit !== undefined) {
        included.put('permissions', file.id, { canEdit: file.canEdit });
      }
      return {
        headers: scanHeaders(file),
        body: {
          file: fileShape(request.installation, file, version),
          included: included.all(),
        },
      };
    }),
  ),
  api('PUT', '/projects/api/v3/files/:id/lock.json', (request) =>
    withFile(request, (file) => {
      const { world, installation, person } = request;
      if (file.lockedById && file.lockedById !== person.id) return lockedBySomeoneElse();
      if (file.canEdit === false) return mayNotChange();
      world.files.lock(installation, file, person);
      return { body: { file: fileShape(installation, file) } };
    }),
  ),
  api('PUT', '/projects/api/v3/files/:id/unlock.json', (request) =>
    withFile(request, (file) => {
      const { world, installation, person } = request;
      if (file.lockedById !== person.id) return refused(409, 'You did not lock this file');
      world.files.unlock(installation, file, person);
      return { body: { file: fileShape(installation, file) } };
    }),
  ),
  api('POST', '/files/:id.json', (request) =>
    withFile(request, (file) => addVersion(request, file)),
  ),
  api('POST', '/projects/:id/files.json', async (request) => {
    const { world, installation, person } = request;
    const project = visibleProject(request);
    if (!project) return notFound('Project');
    const upload = await uploadedFile(request);
    if (!upload) return refused(422, 'There is no file in the request');
    return created(
      world.files.create(installation, person, { projectId: project.id, ...upload }).id,
    );
  }),
];

/** The scanner's finding, which the bytes of the file carry as well. */
function scanHeaders({ virusFound }: FileRecord): Record<string, string> {
  return virusFound ? { 'x-amz-meta-virus-found': virusFound } : {};
}

/** The file in the path, unless it was deleted or the person may not see it. */
export function visibleFile(request: ApiRequest): FileRecord | undefined {
  const file = request.installation.files.get(request.params.id);
  return file && isVisible(request, file) ? file : undefined;
}

function isVisible({ installation, person }: ApiRequest, file: FileRecord): boolean {
  const project = installation.projects.get(file.projectId);
  return file.status === 'active' && project !== undefined && canSee(person, project);
}

function withFile(
  request: ApiRequest,
  answer: (file: FileRecord) => SiteReply | Promise<SiteReply>,
): SiteReply | Promise<SiteReply> {
  const file = visibleFile(request);
  return file ? answer(file) : notFound('File');
}

function lockedBySomeoneElse(): SiteReply {
  return refused(423, 'The file is locked by someone else');
}

function mayNotChange(): SiteReply {
  return refused(403, 'You are not allowed to change this file');
}

function fileList(request: ApiRequest): SiteReply {
  const { installation } = request;
  const changedAfter = Date.parse(text(request, 'updatedAfter')) || 0;
  const found = installation.files.where(
    (file) =>
      isVisible(request, file) &&
      (!isOn(request, 'lockedOnly') || file.lockedById !== undefined) &&
      (!isOn(request, 'skipExternalFiles') || !file.isExternal) &&
      Date.parse(file.updatedAt) > changedAfter,
  );
  const { rows, page } = pageOf(request, found);
  const included = new IncludedRecords(request);
  for (const file of rows) included.user(file.lockedById).project(file.projectId);
  const records = included.all();
  return {
    body: {
      files: rows.map((file) => fileShape(installation, file)),
      included:
        installation.settings.listForm === 'usual'
          ? records
          : Object.fromEntries(
              Object.entries(records).map(([kind, byId]) => [kind, Object.values(byId)]),
            ),
      meta: { page },
    },
  };
}

/** The next version: from bytes that were uploaded before, or that come with the request. */
async function addVersion(request: ApiRequest, file: FileRecord): Promise<SiteReply> {
  const { world, installation, person, headers } = request;
  if (file.lockedById && file.lockedById !== person.id) return lockedBySomeoneElse();
  if (file.canEdit === false) return mayNotChange();
  if (headers['content-type']?.startsWith('multipart/form-data')) {
    const upload = await uploadedFile(request);
    if (!upload) return refused(422, 'There is no file in the request');
    world.files.addVersion(installation, file, person, upload);
    return DONE;
  }
  const fields = sent(request, 'fileversion');
  const upload = world.files.takeUpload(person, textOf(fields.pendingFileRef));
  if (!upload) return refused(422, 'Nothing was uploaded under this reference');
  if (upload.content.size > installation.settings.storageLeftBytes) return storageFull();
  const version = world.files.addVersion(installation, file, person, {
    content: upload.content,
    description: textOf(fields.description),
  });
  file.categoryId = idOf(fields['category-id']) ?? file.categoryId;
  return {
    status: 201,
    headers: { id: String(file.id) },
    body: { STATUS: 'OK', version: version.number },
  };
}
