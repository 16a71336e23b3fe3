import { api } from '../api/routing';
import { refused } from '../api/answers';
import { uploadedFile, type UploadedFile } from '../api/uploaded-file';
import type { SiteRoute } from '../routes';
import type { Installation } from '../world/records';
import { avatarColor, initials } from '../pages/app/people-looks';
import { monogram } from './monogram';

/** Pictures inside texts. They belong to no file record and go with the installation at a reset. */
const kept = new WeakMap<Installation, UploadedFile[]>();

function imagesOf(installation: Installation): UploadedFile[] {
  const images = kept.get(installation) ?? [];
  kept.set(installation, images);
  return images;
}

/** Drawn once: clients ask for them again and again. */
const drawn = new Map<string, Buffer>();

/**
 * Avatars and logos, which are shown before anybody has signed in on a site. Notifications of
 * operating systems can't show vector pictures, so these are none.
 */
function letterImage(
  path: string,
  radius: number,
  look: (site: Installation, id: number) => { text: string; color: string } | undefined,
): SiteRoute {
  return {
    host: 'installation',
    method: 'GET',
    path,
    access: 'open',
    answer: ({ installation, params }) => {
      const found = installation && look(installation, Number(params.id));
      if (!found) return { status: 404 };
      const key = `${found.text} ${found.color} ${radius}`;
      const image =
        drawn.get(key) ?? monogram(found.text, { color: found.color, size: 96, radius });
      drawn.set(key, image);
      return {
        headers: { 'Content-Type': 'image/png', 'Cache-Control': 'max-age=600' },
        body: image,
      };
    },
  };
}

export const imageRoutes: SiteRoute[] = [
  api('POST', '/inlineImages/upload.json', async (request) => {
    const upload = await uploadedFile(request);
    if (!upload?.contentType.startsWith('image/')) return refused(422, 'Only images can be added');
    const images = imagesOf(request.installation);
    images.push(upload);
    return {
      status: 201,
      body: { location: `https://${request.installation.host}/inlineImages/${images.length}` },
    };
  }),
  api('GET', '/inlineImages/:id', ({ installation, params }) => {
    const image = imagesOf(installation)[Number(params.id) - 1];
    return image
      ? { headers: { 'Content-Type': image.contentType }, body: image.bytes }
      : { status: 404 };
  }),
  // Accounts that were stored some time ago ask with another ending.
  letterImage('/avatars/:id.:ending', 0, (site, position) => {
    const person = site.people.all()[position - 1];
    return person && { text: initials(person), color: avatarColor(person) };
  }),
  letterImage('/branding/logo.png', 21, (site) => ({
    text: site.companyName.charAt(0),
    color: site.color,
  })),
];
