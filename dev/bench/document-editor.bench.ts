import type { AccountRecord } from '@common/accounts/records';
import { buildEditLink } from '@common/document-editor/links';
import { provideXdgOpen } from '@dev/desktop/server/xdg-open';
import { defaultSettings, SETTINGS_VARIABLE } from '@dev/desktop/settings';
import { MAIN_EMAIL } from '@dev/site/seed/people';
import { ACME, startTestSite, type TestSite } from '@dev/site/testing';
import { fork, type ChildProcess } from 'node:child_process';
import { createHash } from 'node:crypto';
import { once } from 'node:events';
import { mkdirSync, writeFileSync } from 'node:fs';
import { mkdtemp, rm, truncate, writeFile } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import path from 'node:path';
import { setTimeout as pause } from 'node:timers/promises';
import { buildRun } from './build-run';
import type { EditorAnswer, EditorStep, EditorTask } from './document-editor-run';
import { median, type Figure } from './figures';

const OPEN_FILES = 100;
const START_MS = 30_000;
const IDLE_MS = 30_000;
/** The largest file that the service takes. */
const LARGEST_BYTES = 262_144_000;
const SAVES = 5;
/** Two looks at the file, so long after each other, find it at rest. */
const SETTLING_MS = 3000;

/** What the document editor costs while nobody saves, and how soon a save leaves. */
export default async function measureDocumentEditor(): Promise<Figure[]> {
  const site = await startTestSite();
  try {
    return [
      ...(await withEditor(site, measureIdle, keepOpenFiles)),
      ...(await withEditor(site, measureSaves)),
      ...(await withEditor(site, measureDownload)),
      ...(await withEditor(site, measureUpload)),
    ];
  } finally {
    await site.stop();
  }
}

interface Editor {
  site: TestSite;
  take(step: EditorStep): Promise<EditorAnswer>;
  open(name: string): Promise<EditorAnswer>;
}

async function withEditor(
  site: TestSite,
  measure: (editor: Editor) => Promise<Figure[]>,
  prepare: (userData: string) => void = () => undefined,
): Promise<Figure[]> {
  const home = await mkdtemp(path.join(tmpdir(), 'bench-editor-'));
  const endPrograms = provideXdgOpen(home);
  prepare(path.join(home, '.config/Electron'));
  const settings = { ...defaultSettings, home, site: site.site.endpoint };
  const environment = { ...process.env, [SETTINGS_VARIABLE]: JSON.stringify(settings) };
  const runFile = await buildRun('document-editor-run');
  const child: ChildProcess = fork(runFile, { env: environment });
  const ask = async (message: object | string): Promise<unknown> => {
    child.send(message);
    const [answer] = (await once(child, 'message')) as [unknown];
    return answer;
  };
  try {
    const { session } = await site.control.signIn(ACME, MAIN_EMAIL);
    await ask({ account, token: session.token } satisfies EditorTask);
    const take = async (step: EditorStep) => (await ask(step)) as EditorAnswer;
    return await measure({
      site,
      take,
      async open(name) {
        const file = (await site.control.records(ACME, 'files')).find((one) => one.name === name);
        return take({ link: buildEditLink({ host: ACME, fileId: file?.id ?? 0 }) });
      },
    });
  } finally {
    child.kill();
    await once(child, 'exit');
    endPrograms();
    await rm(home, { recursive: true, force: true });
  }
}

/** As an earlier run left them. */
function keepOpenFiles(userData: string): void {
  const now = new Date().toISOString();
  const entries = Array.from({ length: OPEN_FILES }, (_, index) => {
    const fileId = String(90_000 + index);
    const folder = path.join(userData, 'Document Editor', `1-101-${fileId}`);
    const localPath = path.join(folder, `Report ${index}.docx`);
    const text = `Report ${index}`;
    mkdirSync(folder, { recursive: true });
    writeFileSync(localPath, text);
    const baseHash = createHash('sha256').update(text).digest('hex');
    const ids = { accountUuid: 'bench', installationId: '1', userId: '101', fileId };
    const name = path.basename(localPath);
    return { id: fileId, ...ids, name, version: 1, localPath, baseHash, openedAt: now };
  });
  writeFileSync(path.join(userData, 'document-editor.json'), JSON.stringify({ entries }));
}

async function measureIdle({ take }: Editor): Promise<Figure[]> {
  // Until the memory of the start is tidied up.
  await pause(START_MS);
  const { files, load } = await take({ idleMs: IDLE_MS });
  if (files !== OPEN_FILES) throw new Error(`${files} files are open`);
  return [{ name: `${OPEN_FILES} open files`, value: load, unit: '% of a core', limit: 0.5 }];
}

async function measureSaves({ site, open, take }: Editor): Promise<Figure[]> {
  const times: number[] = [];
  const { localPath } = await open('Workshop plan.docx');
  for (let save = 0; save < SAVES; save += 1) {
    await site.control.clearRequests();
    const uploaded = take('upload');
    const start = performance.now();
    await writeFile(localPath, `Save ${save}`);
    await site.control.waitForRequests({ method: 'PUT', path: '/lumivane-uploads/*' });
    times.push(performance.now() - start - SETTLING_MS);
    await uploaded;
  }
  return [
    { name: 'from a settled save to its upload', value: median(times), unit: 'ms', limit: 1000 },
  ];
}

async function measureDownload({ open }: Editor): Promise<Figure[]> {
  const { grownMb } = await open('Site recording.mov');
  return [{ name: 'memory to open 250 MB', value: grownMb, unit: 'MB', limit: 50 }];
}

async function measureUpload({ open, take }: Editor): Promise<Figure[]> {
  const { localPath } = await open('Signed offer.pdf');
  const uploading = take('upload');
  await truncate(localPath, LARGEST_BYTES);
  const { grownMb } = await uploading;
  return [{ name: 'memory to upload 250 MB', value: grownMb, unit: 'MB', limit: 50 }];
}

const account: AccountRecord = {
  _id: 'bench',
  uuid: 'bench',
  account: {
    installation: {
      id: 1,
      name: 'Acme',
      url: `https://${ACME}/`,
      apiEndPoint: `https://${ACME}/`,
      region: 'EU',
      code: '',
    },
    user: { id: 101, firstName: '', lastName: '', email: MAIN_EMAIL, avatar: '' },
    EU: true,
  },
};
