import { api } from '../api/routing';
import { refused } from '../api/answers';
import { uploadedFile, type UploadedFile } from '../api/uploaded-file';
import type { SiteRoute } from '../routes';
import type { Installation, Person } from '../world/records';
import { avatarColor, initials } from '../pages/app/people-looks';

/** Pictures inside texts. They belong to no file record and go with the installation at a reset. */
const kept = new WeakMap<Installation, UploadedFile[]>();

function imagesOf(installation: Installation): UploadedFile[] {
  const images = kept.get(installation) ?? [];
  kept.set(installation, images);
  return images;
}

function picture(text: string, color: string, radius: number): string {
  return `<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 64 64" width="64" height="64">
<rect width="64" height="64" rx="${radius}" fill="${color}"/><text x="32" y="41" fill="#fff"
font-family="Inter,system-ui,sans-serif" font-size="25" font-weight="600" text-anchor="middle"
>${text}</text></svg>`;
}

function portrait(person: Person): string {
  return picture(initials(person), avatarColor(person), 0);
}

/** Avatars and logos are shown before anybody has signed in on a site. */
function openImage(
  path: string,
  draw: (site: Installation, id: number) => string | undefined,
): SiteRoute {
  return {
    host: 'installation',
    method: 'GET',
    path,
    access: 'open',
    answer: ({ installation, params }) => {
      const image = installation && draw(installation, Number(params.id));
      return image
        ? { headers: { 'Content-Type': 'image/svg+xml' }, body: image }
        : { status: 404 };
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
  openImage('/avatars/:id.svg', (site, position) => {
    const person = site.people.all()[position - 1];
    return person && portrait(person);
  }),
  openImage('/branding/logo.svg', (site) => picture(site.companyName.charAt(0), site.color, 14)),
];
