import { sampleDocument, type SampleDocument } from '../storage/sample-documents';
import type { Contents } from '../world/contents';
import type { FileRecord, FileVersion, Installation, Project } from '../world/records';
import { colleagueOf, mainPersonOf } from './main-person';
import type { SeedDay } from './projects';
import type { Random } from './random';
import { ACME_PROJECTS, BETA_PROJECTS } from './work-catalogue';
import { WORK_FILES } from './work-files';

/** The largest size that may be uploaded. */
const UPLOAD_LIMIT_BYTES = 262_144_000;

/** A version's lines; made-up files of a size have no lines of their own. */
type Content = string[] | { size: number; contentType: string };

interface Version {
  content: Content;
  hoursAgo: number;
  uploadedById: number;
}

/** Made once: all sites and all resets share them. */
const made = new Map<string, SampleDocument>();

function documentOf(name: string, lines: string[]): SampleDocument {
  const key = [name, ...lines].join('\n');
  const found = made.get(key) ?? sampleDocument(name, lines);
  made.set(key, found);
  return found;
}

/** Where files are added, and when that is. */
interface Shelf {
  site: Installation;
  now: Date;
  contents: Contents;
}

export function addFiles(
  site: Installation,
  random: Random,
  { now }: SeedDay,
  contents: Contents,
): void {
  const shelf = { site, now, contents };
  addSpecialFiles(shelf);
  const kinds = new Map([...ACME_PROJECTS, ...BETA_PROJECTS].map(([name, kind]) => [name, kind]));
  for (const project of site.projects.all()) {
    const kind = kinds.get(project.name);
    const tasks = site.tasks.where(
      ({ projectId, parentTaskId }) => projectId === project.id && !parentTaskId,
    );
    for (const [name, content] of kind ? WORK_FILES[kind] : []) {
      if (random.chance(0.25)) continue;
      const uploadedById = random.pick(project.memberIds);
      const hoursAgo = random.between(2, 24 * 40);
      const file = addFile(shelf, project, name, [{ content, hoursAgo, uploadedById }]);
      for (const task of random.some(tasks, random.between(1, 4))) task.attachmentIds.push(file.id);
    }
  }
}

function addFile(
  { site, now, contents }: Shelf,
  project: Project,
  name: string,
  versions: Version[],
): FileRecord {
  const at = (hoursAgo: number): string =>
    new Date(now.getTime() - hoursAgo * 3_600_000).toISOString();
  const stored = versions.map(({ content, hoursAgo, uploadedById }, index): FileVersion => {
    const fields = { number: index + 1, uploadedById, uploadedAt: at(hoursAgo), description: '' };
    if (!Array.isArray(content)) return { ...fields, size: content.size };
    const { name: stored, size } = contents.add(documentOf(name, content).bytes);
    return { ...fields, size, content: stored };
  });
  const newest = versions.at(-1)?.content ?? [];
  return site.files.add({
    projectId: project.id,
    name,
    contentType: Array.isArray(newest) ? documentOf(name, newest).contentType : newest.contentType,
    description: '',
    categoryId: 0,
    status: 'active',
    versions: stored,
    isExternal: false,
    updatedAt: stored.at(-1)?.uploadedAt ?? at(0),
  });
}

/** Files that differ from the others in one way each. Tests find them by name. */
function addSpecialFiles(shelf: Shelf): void {
  const { site, now } = shelf;
  const main = mainPersonOf(site);
  const colleague = colleagueOf(site);
  const project = site.projects.find(({ name }) => name === 'Everyday Work');
  if (!project) return;
  const add = (name: string, ...contents: Content[]): FileRecord =>
    addFile(
      shelf,
      project,
      name,
      contents.map((content, index) => ({
        content,
        hoursAgo: 72 / (index + 1),
        uploadedById: index % 2 ? colleague.id : main.id,
      })),
    );

  const agenda = add('Workshop agenda.md', [
    '1. Welcome and goals',
    '2. What works well today',
    '3. Three ideas for the booking flow',
    '',
    '- [ ] Print the hand-outs',
    '- [ ] Bring markers',
  ]);
  const plan = add('Workshop plan.docx', [
    'The workshop takes half a day. Six people take part.',
    'Morning: what works well today, and what takes too long.',
    'After the break: three ideas, sketched and compared.',
  ]);
  add('Signed offer.pdf', ['Preparation and workshop: 3 days', 'Valid until the end of June']);
  add('Cover picture.png', ['#4461d7', '#e9eeff']);
  add('Hours and costs.xlsx', ['Month | Hours | Costs', 'May | 42 | 3780', 'June | 38 | 3420']);
  add('Opening hours.html', ['Monday to Friday, 9:00 to 17:00.']);
  add(
    'Price list.csv',
    ['Item | Price', 'Poster | 12.00'],
    ['Item | Price', 'Poster | 12.50', 'Flyer | 0.40'],
  );
  const offer = add('Team offer.txt', ['Draft of the offer, please do not edit.']);
  offer.lockedById = colleague.id;
  offer.lockedAt = new Date(now.getTime() - 2 * 3_600_000).toISOString();
  offer.updatedAt = offer.lockedAt;
  add('Shared calendar link', { size: 0, contentType: 'text/uri-list' }).isExternal = true;
  const recording = { size: UPLOAD_LIMIT_BYTES, contentType: 'video/quicktime' };
  add('Site recording.mov', recording);
  add('Site recording, long.mov', { ...recording, size: UPLOAD_LIMIT_BYTES + 1 });

  const workshop = site.tasks.find(({ name }) => name === 'Prepare the client workshop');
  workshop?.attachmentIds.push(plan.id, agenda.id);
}
