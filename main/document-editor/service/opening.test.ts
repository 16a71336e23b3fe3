import { buildEditLink } from '@common/document-editor/links';
import { ACME } from '@dev/site/testing';
import { showNotification } from '@main/shared/notifications';
import { existsSync, readdirSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import type * as Files from 'node:fs/promises';
import path from 'node:path';
import { setTimeout as pause } from 'node:timers/promises';
import { afterAll, beforeAll, beforeEach, describe, expect, it, vi } from 'vitest';

import type { FileRecord } from '../files/file-record';
import { narrow, type LockCandidate, type PickKind } from './opening/locked-files';
import { tokenRequestIn } from './opening/token-requests';
import { redactPaths } from './redact-paths';
import { MAIN_ACCOUNT, QUICK } from './testing-account';
import { EditorScene, sha256, until } from './testing';

vi.mock('@main/shared/notifications', () => ({ showNotification: vi.fn() }));
/** What the editing folder doesn't let the app make. */
const disk = vi.hoisted((): { refuses: RegExp | null } => ({ refuses: null }));
vi.mock('node:fs/promises', async (importOriginal) => {
  const files = await importOriginal<typeof Files>();
  const unlessRefused =
    <Answer>(action: (path: string, ...rest: never[]) => Promise<Answer>) =>
    (path: string, ...rest: never[]): Promise<Answer> =>
      disk.refuses?.test(path)
        ? Promise.reject(Object.assign(new Error('not permitted'), { code: 'EPERM' }))
        : action(path, ...rest);
  return { ...files, mkdir: unlessRefused(files.mkdir), open: unlessRefused(files.open) };
});

const NAME = 'Price list.csv';
const DOWNLOAD = { path: '*/download' };

let scene: EditorScene;

beforeAll(async () => {
  scene = await EditorScene.begin();
});
beforeEach(async () => {
  vi.mocked(showNotification).mockClear();
  await scene.reset({ documentEditorUploadMode: 'manual' });
});
afterAll(() => scene.end());

const idOf = async (name: string) => (await scene.fileNamed(name)).id;

async function renameOnService(name: string, to: string, fields = {}): Promise<number> {
  const id = await idOf(name);
  await scene.site.control.changeRecord(ACME, 'files', id, { name: to, ...fields });
  return id;
}

describe('a link from outside', () => {
  it('opens nothing without the person’s click', async () => {
    scene.answer = 1;
    const before = scene.opened().length;
    const link = scene.linkTo(await idOf(NAME));
    expect(await scene.service.openLink(link)).toMatchObject({ error: 'cancelled' });
    expect(scene.questions.map(({ title }) => title)).toEqual([`Edit "${NAME}"?`]);
    expect(await scene.site.control.requests(DOWNLOAD)).toEqual([]);
    expect([scene.opened().length, scene.service.entries.size]).toEqual([before, 0]);
    expect((await scene.fileNamed(NAME)).lockedById).toBeUndefined();
  });

  it('opens no file again by itself that was opened long ago', async () => {
    const { fileId } = await scene.edit(NAME);
    const lockedAt = new Date(Date.now() - 3_600_000).toISOString();
    await scene.site.control.changeRecord(ACME, 'files', Number(fileId), { lockedAt });
    scene.answer = 1;
    const before = scene.opened().length;
    const link = scene.linkTo(fileId);
    expect(await scene.service.openLink(link)).toMatchObject({ error: 'cancelled' });
    expect(scene.opened().length).toBe(before);
  });

  it.each([
    ['Invoice.exe', 'can run programs'],
    ['Invoice.pdf.CMD\u200b ', 'can run programs'],
    ['Photos.zip', "Archives can't be edited"],
  ])('never opens %s, nor keeps it from others', async (name, sentence) => {
    await renameOnService(NAME, name);
    expect(await scene.clickEditFile(name)).toMatchObject({ success: false });
    expect((await scene.fileNamed(name)).lockedById).toBeUndefined();
    expect(scene.service.getState().problem?.message).toContain(sentence);
    expect(await scene.site.control.requests(DOWNLOAD)).toEqual([]);
  });

  it('stays in the editing folder', async () => {
    await renameOnService(NAME, '../../../.bashrc\\..\\x.csv');
    const { localPath } = await scene.edit('../../../.bashrc\\..\\x.csv');
    const { fileId } = scene.entry;
    expect(path.dirname(localPath)).toBe(path.join(scene.service.folder(), `1-101-${fileId}`));
  });

  it.each([
    ['lumivane://document-editor/edit?host=acme.lumivane.example', 'invalid link', []],
    [buildEditLink({ host: 'other.example', fileId: 7 }), 'not resolved', ['other.example']],
    [buildEditLink({ host: ACME, fileId: 7, userId: 999 }), 'not resolved', [ACME]],
    [buildEditLink({ host: ACME, fileId: 999_999 }), 'not resolved', []],
  ])('that leads nowhere (%s) says so', async (link, error, signIns) => {
    expect(await scene.service.openLink(link)).toEqual({ success: false, error });
    expect(scene.needsAccount).toEqual(signIns);
    expect(scene.service.getState()).toMatchObject({ openings: [], entries: [] });
  });
});

it('says a name as it is, not as marks in it make it read', async () => {
  const id = await renameOnService(NAME, 'Prices \u202Exslx.csv');
  await scene.service.openLink(scene.linkTo(id));
  expect(scene.questions.map(({ title }) => title)).toEqual(['Edit "Prices xslx.csv"?']);
  expect(scene.service.getState().entries[0]?.name).toBe('Prices xslx.csv');
});

it('tells files of one name apart by their projects', async () => {
  const first = await idOf(NAME);
  const other = await renameOnService('Workshop agenda.md', NAME);
  const projects = await scene.site.control.records(ACME, 'projects');
  const expected: string[] = [];
  for (const [index, id] of [first, other].entries()) {
    const { id: projectId = 0, name = '' } = projects[index] ?? {};
    await scene.site.control.changeRecord(ACME, 'files', id, { projectId });
    await scene.service.openLink(scene.linkTo(id));
    expect(scene.service.getState().entries.map(({ projectName }) => projectName)).toEqual(
      index === 0 ? [null] : expect.arrayContaining([...expected, name]),
    );
    expected.push(name);
  }
  for (const { localPath } of scene.service.entries.values()) writeFileSync(localPath, 'Mine');
  const { notUploaded } = await scene.service.quitSummary();
  expect(notUploaded.map(({ name }) => name)).toEqual(expected.map((name) => `${NAME} (${name})`));
});

it('tells once why many links lead nowhere', async () => {
  const links = [999_997, 999_998, 999_999].map((id) => scene.linkTo(id));
  for (const link of links) await scene.service.openLink(link);
  expect(showNotification).toHaveBeenCalledOnce();
});

it('blames no file for a service that can’t be reached', async () => {
  const link = scene.linkTo(await idOf(NAME));
  await scene.site.control.connection('refused');
  expect(await scene.service.openLink(link)).toMatchObject({ success: false });
  expect(scene.service.getState().problem?.message).toContain("Lumivane didn't answer");
});

it('opens the version that is newest when the person agrees', async () => {
  let agree = (_answer: number): void => {};
  scene.answer = new Promise((resolve) => (agree = resolve));
  const id = await idOf(NAME);
  const opening = scene.service.openLink(scene.linkTo(id));
  await until(() => expect(scene.questions.length).toBe(1));
  const searches = () => scene.service.getState().openings.length;
  expect(searches()).toBe(0);
  await scene.site.control.uploadVersion(ACME, id, 'Theirs');
  await pause(QUICK.readingMs);
  const path = `*/files/${id}.json`;
  const answer = await scene.site.control.fault({ path, fault: { instead: 'hold' }, times: 1 });
  agree(0);
  // Whoever has agreed sees that something comes of it.
  await until(() => expect(searches()).toBe(1));
  await answer.remove();
  expect(await opening).toMatchObject({ success: true });
  expect(readFileSync(scene.entry.localPath, 'utf8')).toBe('Theirs');
});

it('opens a file once for clicks that follow each other', async () => {
  await Promise.all([scene.edit(NAME), scene.edit(NAME)]);
  expect((await scene.site.control.requests(DOWNLOAD)).length).toBe(1);
  expect(scene.questions).toEqual([]);
});

it('edits a file once, though the person signs out while it is fetched again', async () => {
  const { id, localPath } = await scene.edit(NAME);
  rmSync(localPath);
  const record = { method: 'GET', path: '/projects/api/v3/files/*.json' };
  await scene.site.control.clearRequests();
  const held = await scene.site.control.fault({ ...record, fault: { instead: 'hold' } });
  const opening = scene.clickEditFile(NAME);
  await scene.site.control.waitForRequests(record);
  scene.service.setAccounts([]);
  await held.remove();
  await opening;
  expect([...scene.service.entries.keys()]).toEqual([id]);
});

it('keeps a copy with changes when another version is asked for', async () => {
  const { localPath, fileId } = await scene.edit(NAME);
  expect(await scene.service.openLink(scene.linkTo(fileId, 1))).toMatchObject({ success: true });
  const [first, second] = await scene.versions(NAME);
  expect(sha256(readFileSync(localPath, 'utf8'))).toBe(first);

  writeFileSync(localPath, 'Mine');
  await scene.service.openLink(scene.linkTo(fileId, 2));
  expect(readFileSync(localPath, 'utf8')).toBe('Mine');
  expect(second).not.toBe(first);
});

it.each([
  ['keeps', 1],
  ['replaces', 0],
])('%s a copy that its app has open as the person says', async (_what, answer) => {
  const { localPath, fileId } = await scene.edit(NAME);
  const before = readFileSync(localPath, 'utf8');
  writeFileSync(path.join(path.dirname(localPath), `.~lock.${NAME}#`), '');
  scene.answer = answer;
  await scene.service.openLink(scene.linkTo(fileId, 1));
  expect(scene.questions).toMatchObject([
    { title: `"${NAME}" looks like it is still open in its app`, defaultId: 1 },
  ]);
  expect(readFileSync(localPath, 'utf8') === before).toBe(answer === 1);
});

it('takes a file back that was done while its app had it open', async () => {
  const { id, localPath } = await scene.edit(NAME);
  writeFileSync(path.join(path.dirname(localPath), `.~lock.${NAME}#`), '');
  await scene.service.finish(id);
  await pause(QUICK.readingMs * 1.1);
  await scene.service.finish(id);
  expect(scene.service.entries.size).toBe(0);
  expect(await scene.edit(NAME)).toMatchObject({ id, localPath, status: 'synced' });
  expect(scene.questions).toHaveLength(1);
});

it('keeps what is saved while another version arrives, and notices it', async () => {
  const { localPath, fileId } = await scene.edit(NAME);
  const held = await scene.site.control.fault({ ...DOWNLOAD, fault: { instead: 'hold' } });
  const opened = scene.service.openLink(scene.linkTo(fileId, 1));
  await scene.site.control.waitForRequests(DOWNLOAD, { count: 2 });
  writeFileSync(localPath, 'Mine');
  await held.remove();
  expect(await opened).toMatchObject({ success: true });
  expect(readFileSync(localPath, 'utf8')).toBe('Mine');
  await until(() => expect(scene.entry.status).toBe('changed'));
});

it('leaves nothing to upload when another version can’t be fetched', async () => {
  const { fileId } = await scene.edit(NAME);
  await scene.site.control.fault({ ...DOWNLOAD, fault: { instead: 'close' } });
  await scene.service.openLink(scene.linkTo(fileId, 1));
  const message = "Couldn't reach Lumivane. Check your connection.";
  expect(scene.entry).toMatchObject({ status: 'error', error: { message } });
  expect((await scene.service.quitSummary()).notUploaded).toEqual([]);
});

it('follows a new name, past a file of the person that has it', async () => {
  const { localPath, fileId } = await scene.edit(NAME);
  const folder = path.dirname(localPath);
  writeFileSync(path.join(folder, 'Prices.csv'), 'My own');
  await renameOnService(NAME, 'Prices.csv');
  await scene.service.openLink(scene.linkTo(fileId, 1));
  expect(scene.entry).toMatchObject({ name: 'Prices.csv', status: 'synced' });
  expect(existsSync(localPath)).toBe(false);
  const kept = readdirSync(folder).find((item) => item.includes('(kept '));
  expect(readFileSync(path.join(folder, kept ?? ''), 'utf8')).toBe('My own');
});

it('gives back no lock that the person took before the click', async () => {
  const lockedAt = new Date(Date.now() - 60_000).toISOString();
  const id = await renameOnService(NAME, 'Photos.zip', { lockedById: 101, lockedAt });
  expect(await scene.service.openLink(scene.linkTo(id))).toMatchObject({ error: 'archive' });
  expect((await scene.fileNamed('Photos.zip')).lockedById).toBe(101);
});

it.each([
  ['the click', () => scene.clickEditFile(NAME)],
  ['the app', async () => scene.service.openLink(scene.linkTo(await idOf(NAME)))],
])('leaves neither a lock by %s nor an entry when a download fails', async (_by, open) => {
  await scene.site.control.fault({ ...DOWNLOAD, fault: { answer: { status: 500 } } });
  expect(await open()).toMatchObject({ success: false });
  expect((await scene.fileNamed(NAME)).lockedById).toBeUndefined();
  expect(scene.service.getState()).toMatchObject({
    entries: [],
    problem: { title: `Couldn't open ${NAME}` },
  });
});

it.each([
  ['folder', /1-101-\d+$/],
  ['file', /\.part$/],
])('names the editing folder when no new %s can be made there', async (_what, made) => {
  disk.refuses = made;
  const opened = await scene.clickEditFile(NAME).finally(() => (disk.refuses = null));
  expect(opened).toMatchObject({
    error: expect.stringContaining('in the folder "Document Editor"') as string,
  });
});

describe('a link that names no file', () => {
  const LINK = 'lumivane://edit-0-eu';

  async function lock(name: string, secondsAgo: number): Promise<void> {
    const lockedAt = new Date(Date.now() - secondsAgo * 1000).toISOString();
    const fields = { lockedById: 101, lockedAt, updatedAt: lockedAt };
    await scene.site.control.changeRecord(ACME, 'files', await idOf(name), fields);
  }

  it('opens the one that was locked by the click', async () => {
    await lock('Workshop agenda.md', 200);
    await lock(NAME, 2);
    expect(await scene.service.openLink(LINK)).toMatchObject({ success: true });
    expect([scene.entry.name, scene.questions]).toEqual([NAME, []]);
  });

  it('says that the sign-in has ended, where that keeps it from the file', async () => {
    const locks = { path: '/projects/api/v3/files.json' };
    await scene.site.control.fault({ ...locks, fault: { answer: { status: 401 } } });
    expect(await scene.service.openLink(LINK)).toMatchObject({ error: 'not resolved' });
    expect(scene.service.getState().problem?.message).toContain('sign-in to Acme has expired');
  });

  it('means none that never had the version in the link', async () => {
    await scene.site.control.uploadVersion(ACME, Number(await idOf(NAME)), 'Third');
    await lock(NAME, 9);
    await lock('Workshop agenda.md', 2);
    expect(await scene.service.openLink('lumivane://edit-2-eu')).toMatchObject({ success: true });
    expect(scene.entry.name).toBe(NAME);
  });

  it('asks in the window when it may be one of several', async () => {
    await lock('Workshop agenda.md', 9);
    await lock(NAME, 2);
    const opened = scene.service.openLink(LINK);
    await until(() => expect(scene.service.getState().choice).toBeTruthy());
    const { requestId = '', candidates = [] } = scene.service.getState().choice ?? {};
    expect(candidates.map(({ name }) => name)).toEqual([NAME, 'Workshop agenda.md']);
    expect(scene.service.choose('another', '1')).toMatchObject({ success: false });
    expect(scene.service.choose(requestId, '1')).toEqual({ success: true });
    await opened;
    expect(scene.entry.name).toBe('Workshop agenda.md');
  });
});

it.each<[PickKind, number, number[], string[]]>([
  ['fresh', 0, [0, 25], ['a']],
  ['fresh', 0, [0, 15], ['a', 'b']],
  ['older', 0, [0, 25], ['a', 'b']],
  ['fresh', 2, [0, 15], ['b']],
])('narrows %s locks, version %s, locked %s seconds ago, to %s', (kind, version, ages, left) => {
  const now = Date.parse('2026-03-05T12:00:00Z');
  const candidates = ages.map((age, index): LockCandidate => {
    const lockedAt = new Date(now - age * 1000).toISOString();
    const file = { name: 'ab'[index], latestVersion: index + 1, lockedAt };
    return { account: MAIN_ACCOUNT, file: file as FileRecord };
  });
  const narrowed = narrow(candidates.toReversed(), { kind, version, isOpen: () => false });
  expect(narrowed.map(({ file }) => file.name)).toEqual(left);
});

it('reads what a click in a tab asks for', () => {
  const at = `https://${ACME}/projects/api/v3/documentEditor`;
  expect(tokenRequestIn(`${at}/12/getToken.json?version=3`)).toEqual({ fileId: '12', version: 3 });
  expect(tokenRequestIn(`${at}/12x/getToken.json`)).toBeNull();
});

it('takes paths out of what it writes down', () => {
  const text = 'open \'C:\\Users\\Nora\\Plan.docx\', "/home/nora/my plan" at https://x.example/a';
  expect(redactPaths(text)).toBe(`open '<path>', "<path>" at https://x.example/a`);
});
