import type { FileRecord } from '../../world/records';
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
        >Version ${newest?.number},
        ${sizeText(newest?.size ?? 0)}${
          author && html`, ${author.firstName} ${agoText(newest?.uploadedAt ?? '', world.now())}`
        }</span
      >
    </div>
    ${
      locker &&
      html`<span class="badge warn" title="Locked by ${fullName(locker)}"
        >${icon('lock', 13)} ${locker.firstName}</span
      >`
    }
    ${!file.isExternal && html`<button class="button" data-edit-file="${file.id}">Edit File</button>`}
  </li>`;
}

/** `owner` names what the file is added to: "projects/7" or "tasks/7". */
export function uploadForm(owner: string): Markup {
  return html`<form
    method="post"
    enctype="multipart/form-data"
    action="/app/changes/${owner}/files"
  >
    <label class="button"
      >${icon('upload', 16)} Upload
      <input class="visually-hidden" type="file" name="file" data-submit-on-change
    /></label>
  </form>`;
}
