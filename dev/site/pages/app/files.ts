import type { FileRecord, Person } from '../../world/records';
import { downloadAddress } from '../../world/download-address';
import { html, type Markup } from '../html';
import { icon } from '../look/icons';
import { fullName } from './people-looks';
import type { Visit } from './visit';
import { agoText, sizeText } from './words';

export function fileRows(visit: Visit, files: FileRecord[]): Markup {
  if (!files.length) return html`<p class="empty">No files yet.</p>`;
  return html`<ul class="rows">
    ${files.map((file) => fileRow(visit, file))}
  </ul>`;
}

function fileRow({ installation, world }: Visit, file: FileRecord): Markup {
  const newest = file.versions.at(-1);
  const author = installation.people.get(newest?.uploadedById);
  const locker = installation.people.get(file.lockedById);
  return html`<li class="row">
    ${icon(file.isExternal ? 'link' : 'file')}
    <div class="grow">
      ${
        file.isExternal
          ? html`<span class="name cut">${file.name}</span>`
          : html`<a
              class="name cut"
              href="${downloadAddress(installation, file, newest?.number ?? 1)}"
              target="_blank"
              >${file.name}</a
            >`
      }
      <span class="cut small soft"
        >${
          file.isExternal
            ? 'Kept by another service'
            : html`<a class="soft" href="/app/files/${file.id}">Version ${newest?.number}</a>,
                ${sizeText(newest?.size ?? 0)}`
        }${
          author && html`, ${author.firstName} ${agoText(newest?.uploadedAt ?? '', world.now())}`
        }</span
      >
    </div>
    ${locker && lockBadge(locker)}
    ${!file.isExternal && html`<button class="button" data-edit-file="${file.id}">Edit File</button>`}
  </li>`;
}

export function lockBadge(locker: Person): Markup {
  return html`<span class="badge warn" title="Locked by ${fullName(locker)}"
    >${icon('lock', 13)} ${locker.firstName}</span
  >`;
}

/** `owner` names what the file is added to: "projects/7", "tasks/7", or "files/7" as a version. */
export function uploadForm(owner: string, label = 'Upload'): Markup {
  return html`<form
    method="post"
    enctype="multipart/form-data"
    action="/app/changes/${owner}/files"
  >
    <label class="button"
      >${icon('upload', 16)} ${label}
      <input class="visually-hidden" type="file" name="file" data-submit-on-change
    /></label>
  </form>`;
}
