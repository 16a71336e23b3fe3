import { mkdirSync, readdirSync, readFileSync, renameSync, rmSync, writeFileSync } from 'node:fs';
import { access } from 'node:fs/promises';
import path from 'node:path';
import { setTimeout as pause } from 'node:timers/promises';
import { afterAll, beforeAll, beforeEach, describe, expect, it, vi } from 'vitest';

import { ACME } from '@dev/site/testing';
import type * as StateFile from '@main/shared/files/state-file';
import { writeStateFile } from '@main/shared/files/state-file';
import { EditorScene, sha256, until } from './testing';
import { QUICK } from './testing-account';

vi.mock('@main/shared/files/state-file', async (importOriginal) => {
  const original = await importOriginal<typeof StateFile>();
  return { ...original, writeStateFile: vi.fn(original.writeStateFile) };
});

vi.mock('node:fs/promises', async (importOriginal) => {
  const original = await importOriginal<{ access: typeof access }>();
  return { ...original, access: vi.fn(original.access) };
});

const NAME = 'Workshop agenda.md';

let scene: EditorScene;

beforeAll(async () => {
  scene = await EditorScene.begin();
});
beforeEach(() => scene.reset({ documentEditorUploadDelay: 600 }));
afterAll(() => scene.end());

const saves = async () => (await scene.versions(NAME)).slice(1);
const listPath = () => path.join(scene.userData, 'document-editor.json');

/** Changes what is stored of the one file while the app is away. */
async function restartWith(fields: object): Promise<void> {
  await scene.service.stop();
  const stored = JSON.parse(readFileSync(listPath(), 'utf8')) as { entries: object[] };
  stored.entries = stored.entries.map((entry) => ({ ...entry, ...fields }));
  writeFileSync(listPath(), JSON.stringify(stored));
  await scene.startAnew();
}

it('sends what waits for the delay before it stops', async () => {
  const { localPath } = await scene.edit(NAME);
  writeFileSync(localPath, 'First');
  await until(async () => expect((await saves()).length).toBe(1));
  writeFileSync(localPath, 'Last');
  await until(() => expect(scene.service.getState().entries[0]?.uploadDueAt).toBeTruthy());
  await scene.service.stop();
  expect(await saves()).toEqual(['First', 'Last'].map(sha256));
});

describe('when the app quits', () => {
  const slow = { ...QUICK, stabilityMs: 1500, retryMs: [20, 20, 20, 600_000] };

  it.each(['before', 'while'])('sends what was saved just %s the person is asked', async (when) => {
    await scene.reset({}, slow);
    const { localPath } = await scene.edit(NAME);
    await until(() => expect(scene.entry.seenSignature).toBeTruthy());
    if (when === 'before') writeFileSync(localPath, 'Saved');
    expect((await scene.service.quitSummary()).notUploaded).toEqual([]);
    if (when === 'while') writeFileSync(localPath, 'Saved');
    // Before it counts as saved, which takes two looks.
    const timeout = slow.stabilityMs * 1.5;
    await vi.waitFor(() => expect(scene.service.hasWaitingUploads()).toBe(true), timeout);
    await scene.service.stop();
    expect(await saves()).toEqual([sha256('Saved')]);
  });

  it('waits for no download, and keeps its file from nobody', async () => {
    const download = { method: 'GET', path: '*/download' };
    await scene.site.control.fault({ ...download, fault: { instead: 'hold' } });
    void scene.clickEditFile(NAME);
    await scene.site.control.waitForRequests(download);
    await scene.service.stop();
    expect((await scene.fileNamed(NAME)).lockedById).toBeUndefined();
    expect(readFileSync(listPath(), 'utf8')).not.toContain(NAME);
  });

  it('tells what was saved a moment ago and isn’t to go up by itself', async () => {
    await scene.reset({ documentEditorUploadMode: 'manual' }, slow);
    const { localPath } = await scene.edit(NAME);
    await until(() => expect(scene.entry.seenSignature).toBeTruthy());
    writeFileSync(localPath, 'Mine');
    const left = { notUploaded: [{ name: NAME }], isLeftToPerson: true };
    expect(await scene.service.quitSummary()).toMatchObject(left);
  });

  it('tells what could not be sent for long, though it is tried on', async () => {
    await scene.reset({}, { ...slow, stabilityMs: QUICK.stabilityMs });
    const { localPath } = await scene.edit(NAME);
    await scene.site.control.connection('refused');
    writeFileSync(localPath, 'Mine');
    const dueIn = () => (scene.service.getState().entries[0]?.uploadDueAt ?? 0) - Date.now();
    await until(() => expect(dueIn()).toBeGreaterThan(60_000));
    const reason = expect.stringContaining("Couldn't reach Lumivane") as string;
    expect((await scene.service.quitSummary()).notUploaded).toEqual([{ name: NAME, reason }]);
    await scene.site.control.connection('open');
  });
});

describe('before the editor is turned off', () => {
  it('sends what waits, and asks nothing', async () => {
    const { localPath } = await scene.edit(NAME);
    writeFileSync(localPath, 'First');
    await until(async () => expect((await saves()).length).toBe(1));
    writeFileSync(localPath, 'Last');
    expect(await scene.service.mayTurnOff()).toBe(true);
    expect([await saves(), scene.questions]).toEqual([['First', 'Last'].map(sha256), []]);
  });

  it.each([0, 1])('asks about what it can’t send: answer %s', async (answer) => {
    const { localPath } = await scene.edit(NAME);
    await scene.site.control.connection('refused');
    writeFileSync(localPath, 'Mine');
    scene.answer = answer;
    expect(await scene.service.mayTurnOff()).toBe(answer === 0);
    expect(scene.questions).toMatchObject([
      {
        title: `${NAME} hasn't been uploaded`,
        detail: expect.stringContaining('is off') as string,
      },
    ]);
    await scene.site.control.connection('open');
  });
});

it('keeps a list that it can’t read, and begins a new one', async () => {
  await scene.service.stop();
  writeFileSync(listPath(), '{ "entries": [{ "id"');
  await scene.startAnew();
  const aside = readdirSync(scene.userData).find((name) => name.includes('.json.unreadable-'));
  expect(readFileSync(path.join(scene.userData, aside ?? ''), 'utf8')).toContain('"id"');
  await scene.edit(NAME);
  expect(readFileSync(listPath(), 'utf8')).toContain(scene.entry.id);
});

it('takes no lock before the disk knows of it, or it would stay after a crash', async () => {
  const { control } = scene.site;
  const held = await control.fault({ path: '*/download', fault: { instead: 'hold' } });
  const write = vi.mocked(writeStateFile).getMockImplementation();
  vi.mocked(writeStateFile).mockImplementationOnce(async (...given) => {
    await pause(500);
    await write?.(...given);
  });
  const { id } = await scene.fileNamed(NAME);
  const opening = scene.service.openLink(scene.linkTo(id));
  await control.waitForRequests({ path: '*/lock.json' });
  expect(readFileSync(listPath(), 'utf8')).toContain(`"fileId": "${id}"`);
  await held.remove();
  await opening;
});

it('finds room for its list on a full disk', async () => {
  await scene.edit(NAME);
  await until(() => expect(readFileSync(listPath(), 'utf8')).toContain(scene.entry.baseHash));
  vi.mocked(writeStateFile).mockRejectedValue(Object.assign(new Error(), { code: 'ENOSPC' }));
  writeFileSync(scene.entry.localPath, 'Saved');
  await until(() => expect(readFileSync(listPath(), 'utf8')).toContain(sha256('Saved')));
  vi.mocked(writeStateFile).mockRestore();
  expect(JSON.parse(readFileSync(listPath(), 'utf8'))).toMatchObject({ version: 1 });
});

it('keeps its list when it is stopped before it has read it', async () => {
  const { id } = await scene.edit(NAME);
  await scene.service.stop();
  const started = scene.startAnew();
  await scene.service.stop();
  await started;
  expect(readFileSync(listPath(), 'utf8')).toContain(id);
});

it('takes up an upload that was under way, and drops what never arrived', async () => {
  const { localPath } = await scene.edit(NAME);
  writeFileSync(localPath, 'Away');
  await restartWith({ status: 'uploading' });
  await until(async () => expect(await saves()).toEqual([sha256('Away')]));
  await restartWith({ localPath: undefined });
  expect(scene.service.entries.size).toBe(0);
});

it('shows every file of a list in which one value is wrong', async () => {
  const { id } = await scene.edit(NAME);
  await restartWith({ openedAt: null, error: 7, version: '1', pendingUpload: [] });
  const { entries } = scene.service.getState();
  expect(entries).toMatchObject([{ id, name: NAME, openedAt: expect.any(String) as string }]);
});

it('sends at waking what was due while the computer slept', async () => {
  const { localPath } = await scene.edit(NAME);
  for (const text of ['First', 'Last']) {
    writeFileSync(localPath, text);
    await until(() => expect(scene.entry.seenHash).toBe(sha256(text)));
    await until(async () => expect((await saves()).length).toBe(1));
  }
  await until(() => expect(scene.service.getState().entries[0]?.uploadDueAt).toBeTruthy());
  vi.useFakeTimers({ toFake: ['Date'], now: Date.now() + 600_000 });
  scene.service.recheckAll();
  vi.useRealTimers();
  await until(async () => expect(await saves()).toEqual(['First', 'Last'].map(sha256)));
});

it('finds a copy again that was away, with its changes', async () => {
  const { localPath } = await scene.edit(NAME);
  const drive = path.dirname(localPath);
  await scene.service.stop();
  renameSync(drive, `${drive} (away)`);
  await scene.startAnew();
  expect(scene.entry.status).toBe('missing');
  mkdirSync(`${drive} (away)`, { recursive: true });
  writeFileSync(path.join(`${drive} (away)`, NAME), 'Changed elsewhere');
  renameSync(`${drive} (away)`, drive);
  scene.service.recheckAll();
  await until(async () => expect(await saves()).toEqual([sha256('Changed elsewhere')]));
});

it('starts though a drive doesn’t answer, and takes up its files once it does', async () => {
  const { localPath } = await scene.edit(NAME);
  await scene.service.stop();
  writeFileSync(localPath, 'Saved');
  let answer = (): void => {};
  vi.mocked(access).mockReturnValueOnce(new Promise((resolve) => (answer = resolve)));
  await scene.startAnew();
  expect([scene.entry.status, scene.service.hasWaitingUploads()]).toEqual(['synced', false]);
  answer();
  await until(async () => expect(await saves()).toEqual([sha256('Saved')]));
});

it('notices by itself that a drive is back on which it looked for a save', async () => {
  scene.service.updateSettings({ documentEditorUploadMode: 'manual' });
  const { id, localPath } = await scene.edit(NAME);
  const drive = scene.service.folder();
  writeFileSync(localPath, 'Saved');
  await until(() => expect(scene.entry.status).toBe('changed'));
  renameSync(drive, `${drive} (away)`);
  await scene.service.upload(id);
  expect(scene.entry.status).toBe('missing');
  rmSync(drive, { recursive: true });
  renameSync(`${drive} (away)`, drive);
  await until(() => expect(scene.entry.status).toBe('changed'));
});

it.each([
  ['had taken the copy’s place', 'Version 2', 2],
  ['had not taken the copy’s place yet', null, 1],
])('knows after a crash whether a download %s', async (_when, text, version) => {
  const { localPath, fileId } = await scene.edit(NAME);
  await scene.site.control.uploadVersion(ACME, Number(fileId), 'Version 2');
  if (text !== null) writeFileSync(localPath, text);
  const hash = sha256('Version 2');
  const arriving = { name: NAME, version: 2, latestVersion: 2, localPath, baseHash: hash };
  await restartWith({ arriving: { ...arriving, seenHash: hash }, status: 'synced' });
  await until(() =>
    expect(scene.entry).toMatchObject({
      status: 'synced',
      seenSignature: expect.any(String) as string,
    }),
  );
  expect(scene.entry).toMatchObject({ version, arriving: null });
  expect((await saves()).length).toBe(1);
});
