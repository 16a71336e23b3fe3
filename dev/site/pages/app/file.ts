import { visibleFile } from '../../api/files';
import type { SiteReply } from '../../routes';
import { downloadAddress } from '../../world/download-address';
import type { FileRecord, FileVersion } from '../../world/records';
import { html, type Markup } from '../html';
import { icon } from '../look/icons';
import { lockBadge, uploadForm } from './files';
import { appPage } from './frame';
import { missingPage } from './missing';
import { card, deleteButton } from './parts';
import { fullName } from './people-looks';
import type { Visit } from './visit';
import { agoText, sizeText } from './words';

/** One file with all its versions. */
export function filePage(visit: Visit): SiteReply {
  const { installation, person } = visit;
  const file = visibleFile(visit);
  if (!file) return missingPage(visit, 'file');
  const project = installation.projects.get(file.projectId);
  const locker = installation.people.get(file.lockedById);
  return appPage(visit, {
    title: [file.name, 'Files', project?.name ?? ''],
    place: 'Projects',
    crumbs: [
      { name: project?.name ?? '', path: `/app/projects/${file.projectId}` },
      { name: 'Files', path: `/app/projects/${file.projectId}/files` },
    ],
    content: html`<div class="heading">
        <h1>${file.name}</h1>
        <div class="buttons">
          ${locker && lockBadge(locker)}
          ${
            locker?.id === person.id &&
            html`<form method="post" action="/app/changes/files/${file.id}/unlock">
              <button class="button">Unlock</button>
            </form>`
          }
        </div>
      </div>
      ${card(
        'Versions',
        html`<ul class="rows">
          ${file.versions.toReversed().map((version) => versionRow(visit, file, version))}
        </ul>`,
        !file.isExternal && uploadForm(`files/${file.id}`, 'New version'),
      )}
      ${deleteButton('file', `/app/changes/files/${file.id}/delete`)}`,
  });
}

function versionRow(
  { installation, world }: Visit,
  file: FileRecord,
  { number, size, uploadedById, uploadedAt, description }: FileVersion,
): Markup {
  const author = installation.people.get(uploadedById);
  const isNewest = number === file.versions.at(-1)?.number;
  const address = downloadAddress(installation, file, number);
  return html`<li class="row">
    <div class="grow">
      <span class="name">Version ${number}</span>
      <span class="cut small soft"
        >${sizeText(size)}, ${author && fullName(author)}
        ${agoText(uploadedAt, world.now())}${description && `: ${description}`}</span
      >
    </div>
    ${
      !file.isExternal &&
      html`<a
          class="button icon-only"
          href="${address}"
          target="_blank"
          aria-label="Download version ${number}"
          >${icon('download', 16)}</a
        >
        <button class="button" data-edit-file="${file.id}" data-version="${isNewest ? '' : number}">
          Edit File
        </button>`
    }
  </li>`;
}
