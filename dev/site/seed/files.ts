import type { FileRecord, FileVersion, Installation } from '../world/records';
import { colleagueOf, mainPersonOf } from './main-person';
import type { SeedDay } from './projects';

const MARKDOWN = `# Workshop agenda

1. Welcome and goals
2. What works well today
3. Three ideas for the booking flow

- [ ] Print the hand-outs
- [ ] Bring markers
`;

const WEB_PAGE = `<!doctype html>
<html lang="en"><head><meta charset="utf-8"><title>Opening hours</title></head>
<body><h1>Opening hours</h1><p>Monday to Friday, 9:00 to 17:00.</p></body></html>
`;

/** The largest size that may be uploaded. */
const UPLOAD_LIMIT_BYTES = 262_144_000;

export function addFiles(site: Installation, { now }: SeedDay): void {
  const main = mainPersonOf(site);
  const colleague = colleagueOf(site);
  const projectId = site.projects.find(({ name }) => name === 'Everyday Work')?.id ?? 0;
  const at = (hoursAgo: number): string =>
    new Date(now.getTime() - hoursAgo * 3_600_000).toISOString();
  const version = (number: number, content: string | number): FileVersion => ({
    number,
    uploadedById: number % 2 ? main.id : colleague.id,
    uploadedAt: at(72 / number),
    description: '',
    ...(typeof content === 'number'
      ? { size: content }
      : { size: Buffer.byteLength(content), bytes: Buffer.from(content) }),
  });
  const add = (
    name: string,
    contentType: string,
    versions: FileVersion[],
    fields: Partial<FileRecord> = {},
  ): void => {
    site.files.add({
      projectId,
      name,
      contentType,
      versions,
      description: '',
      categoryId: 0,
      status: 'active',
      isExternal: false,
      updatedAt: at(24),
      ...fields,
    });
  };
  add('Workshop agenda.md', 'text/markdown', [version(1, MARKDOWN)]);
  add('Opening hours.html', 'text/html', [version(1, WEB_PAGE)]);
  add('Price list.csv', 'text/csv', [
    version(1, 'Item,Price\nPoster,12.00\n'),
    version(2, 'Item,Price\nPoster,12.50\nFlyer,0.40\n'),
  ]);
  add('Team offer.txt', 'text/plain', [version(1, 'Draft of the offer, please do not edit.\n')], {
    lockedById: colleague.id,
    lockedAt: at(2),
  });
  add('Shared calendar link', 'text/uri-list', [version(1, 0)], { isExternal: true });
  add('Site recording.mov', 'video/quicktime', [version(1, UPLOAD_LIMIT_BYTES)]);
  add('Site recording, long.mov', 'video/quicktime', [version(1, UPLOAD_LIMIT_BYTES + 1)]);
}
