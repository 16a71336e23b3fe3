import { api } from '../api/routing';
import { refused } from '../api/answers';
import { uploadedFile } from '../api/uploaded-file';
import type { SiteRoute } from '../routes';
import type { Installation } from '../world/records';
import { avatarColor, initials } from '../pages/app/people-looks';
import { monogram } from './monogram';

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
    const { host, inlineImages } = request.installation;
    const { content, contentType } = upload;
    const { id } = inlineImages.add({ content, contentType });
    const location = `https://${host}/inlineImages/${id}/${content.name}`;
    return { status: 201, body: { location } };
  }),
  {
    host: 'installation',
    method: 'GET',
    path: '/inlineImages/:id/:name',
    // Texts with pictures are shown where no session is; whoever knows the name may see it.
    access: 'open',
    answer({ world, installation, params }) {
      const image = installation?.inlineImages.get(params.id);
      if (!image || image.content.name !== params.name) return { status: 404 };
      return {
        headers: { 'Content-Type': image.contentType, 'Cache-Control': 'max-age=31536000' },
        body: world.contents.read(image.content),
      };
    },
  },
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
