import { ACME } from '@dev/site/testing';
import { showNotification } from '@main/shared/notifications';
import { closeSync, existsSync, openSync, rmSync, writeFileSync, writeSync } from 'node:fs';
import { readdir, readFile } from 'node:fs/promises';
import path from 'node:path';
import { setTimeout as pause } from 'node:timers/promises';
import { afterAll, beforeAll, beforeEach, describe, expect, it, vi } from 'vitest';

import { tracesOf } from './finishing/lock-files';
import { EditorScene, sha256, until } from './testing';
import { QUICK } from './testing-account';

vi.mock('@main/shared/notifications', () => ({ showNotification: vi.fn() }));
const system = vi.hoisted(() => ({ tellsWhoHasFilesOpen: true, beforeWatch: () => {} }));
vi.mock('../files/open-files', async (original) => ({
  ...(await original<object>()),
  get tellsWhoHasFilesOpen() {
    return system.tellsWhoHasFilesOpen;
  },
}));

vi.mock('node:fs', async (original) => {
  const files = await original<{ watch: (...given: unknown[]) => unknown }>();
  const watch = (...given: unknown[]) => (system.beforeWatch(), files.watch(...given));
  return { ...files, watch };
});

// Only this process opens the documents, and a look at all others takes seconds on a busy machine.
vi.mock('node:fs/promises', async (original) => {
  const files = await original<{ readdir: typeof readdir }>();
  const read = async (folder: string, ...options: []) =>
    folder === '/proc' ? [`${process.pid}`] : files.readdir(folder, ...options);
  return { ...files, readdir: read };
});

const NAME = 'Workshop agenda.md';
const VERSION = { method: 'POST', path: '/files/*.json' };

let scene: EditorScene;

beforeAll(async () => {
  scene = await EditorScene.begin();
});
beforeEach(() => {
  system.tellsWhoHasFilesOpen = true;
  system.beforeWatch = () => {};
  return scene.reset({ documentEditorUploadDelay: 600 });
});
afterAll(() => scene.end());

const saves = async () => (await scene.versions(NAME)).slice(1);
const lockedBy = async () => (await scene.fileNamed(NAME)).lockedById;
const lockBeside = (file: string) =>
  path.join(path.dirname(file), `.~lock.${path.basename(file)}#`);

it('uploads the last save, gives the lock back and clears the folder, which the next start removes', async () => {
  const { id, localPath } = await scene.edit(NAME);
  const folder = path.dirname(localPath);
  writeFileSync(path.join(folder, '.DS_Store'), '');
  writeFileSync(localPath, 'Saved');
  expect(await scene.service.finish(id)).toEqual({ success: true, warning: null });
  const list = await readFile(path.join(scene.userData, 'document-editor.json'), 'utf8');
  expect(JSON.parse(list)).toMatchObject({ entries: [] });
  expect([await saves(), await lockedBy(), await readdir(folder)]).toEqual([
    [sha256('Saved')],
    undefined,
    [],
  ]);
  await scene.service.stop();
  await scene.startAnew();
  await until(() => expect(existsSync(folder)).toBe(false));
});

it('takes along what is saved while Done is at work', async () => {
  const { id, localPath } = await scene.edit(NAME);
  const held = await scene.site.control.fault({
    ...VERSION,
    fault: { instead: 'hold', stored: true },
  });
  writeFileSync(localPath, 'First');
  const finished = scene.service.finish(id);
  await scene.site.control.waitForRequests(VERSION);
  writeFileSync(localPath, 'Last!');
  await held.remove();
  expect(await finished).toMatchObject({ success: true });
  expect(await saves()).toEqual(['First', 'Last!'].map(sha256));
});

it.each([true, false])(
  'takes along what is saved while the lock is given back (copies kept: %s)',
  async (documentEditorKeepCopies) => {
    scene.service.updateSettings({ documentEditorKeepCopies });
    const { id, localPath } = await scene.edit(NAME);
    // Otherwise the folder goes too.
    writeFileSync(path.join(path.dirname(localPath), 'Sketch.png'), '');
    const unlock = { path: '*/unlock.json' };
    const held = await scene.site.control.fault({ ...unlock, fault: { instead: 'hold' } });
    const finished = scene.service.finish(id);
    await scene.site.control.waitForRequests(unlock);
    writeFileSync(localPath, 'Last');
    await held.remove();
    expect(await finished).toMatchObject({ success: true });
    await until(async () => expect(await saves()).toEqual([sha256('Last')]));
  },
);

it('doesn’t end the editing of somebody who saves on and on', async () => {
  const { id, localPath } = await scene.edit(NAME);
  await scene.site.control.fault({ ...VERSION, fault: { delayMs: 400 } });
  writeFileSync(localPath, 'First');
  const saving = setInterval(() => writeFileSync(localPath, `${Date.now()}`), 120);
  const finished = await scene.service.finish(id);
  clearInterval(saving);
  expect(finished).toMatchObject({ error: expect.stringContaining('still open') as string });
  expect(existsSync(localPath)).toBe(true);
});

/** Done, though the file looks open: the person has read so, and clicks again. */
async function finishOpenFile(): Promise<string> {
  const { id, localPath } = await scene.edit(NAME);
  writeFileSync(lockBeside(localPath), '');
  const stillOpen = { error: expect.stringContaining('still open in its app') as string };
  // A double click is no second answer.
  expect(await scene.service.finish(id)).toMatchObject(stillOpen);
  expect(await scene.service.finish(id)).toMatchObject(stillOpen);
  expect((await scene.service.quitSummary()).openInApp).toEqual([{ name: NAME }]);
  await pause(QUICK.readingMs * 1.1);
  expect(await scene.service.finish(id)).toMatchObject({ success: true });
  expect([scene.service.entries.size, await lockedBy()]).toEqual([0, undefined]);
  return localPath;
}

describe('a file that is done while its app has it open', () => {
  it.each([
    ['', () => undefined],
    [
      ', also after a restart',
      async () => {
        await scene.service.stop();
        await scene.startAnew();
      },
    ],
  ])('is edited again when it is saved%s', async (_when, meanwhile) => {
    const localPath = await finishOpenFile();
    expect([existsSync(localPath), existsSync(lockBeside(localPath))]).toEqual([false, true]);
    await meanwhile();
    writeFileSync(localPath, 'Saved all the same');
    await until(async () => expect(await saves()).toEqual([sha256('Saved all the same')]));
    await until(() => expect(scene.entry).toMatchObject({ status: 'synced', version: 2 }));
    await until(async () => expect(await lockedBy()).toBe(101));
  });

  it('is edited again for a save with which the app closes', async () => {
    const localPath = await finishOpenFile();
    writeFileSync(localPath, 'Last');
    rmSync(lockBeside(localPath));
    await until(async () => expect(await saves()).toEqual([sha256('Last')]));
  });

  it('leaves nothing behind once the app lets it go, from the next start on', async () => {
    const localPath = await finishOpenFile();
    rmSync(lockBeside(localPath));
    await scene.service.stop();
    await scene.startAnew();
    await until(() => expect(existsSync(path.dirname(localPath))).toBe(false));
    await scene.service.stop();
    expect(await readFile(path.join(scene.userData, 'document-editor.json'), 'utf8')).not.toContain(
      NAME,
    );
  });

  it('is the person’s own after that, where copies are kept', async () => {
    scene.service.updateSettings({ documentEditorKeepCopies: true });
    const localPath = await finishOpenFile();
    rmSync(lockBeside(localPath));
    const list = path.join(scene.userData, 'document-editor.json');
    await until(async () => expect(await readFile(list, 'utf8')).not.toContain(NAME));
    writeFileSync(localPath, 'Private');
    await pause(QUICK.stabilityMs * 6);
    expect([scene.service.entries.size, await saves()]).toEqual([0, []]);
  });
});

/** Done, though a program has the file open: the person has read so, and clicks again. */
async function finishWrittenFile(): Promise<void> {
  const { id } = scene.entry;
  expect(await scene.service.finish(id)).toMatchObject({ success: false });
  await pause(QUICK.readingMs * 1.1);
  expect(await scene.service.finish(id)).toMatchObject({ success: true });
}

it.runIf(process.platform === 'linux')(
  'leaves a file to the program that writes to it, and removes it after that',
  async () => {
    const { localPath } = await scene.edit(NAME);
    const text = await readFile(localPath, 'utf8');
    const document = openSync(localPath, 'a');
    await finishWrittenFile();
    writeSync(document, 'More');
    await until(async () => expect(await saves()).toEqual([sha256(`${text}More`)]));
    await until(() => expect(scene.entry.status).toBe('synced'));
    await finishWrittenFile();
    closeSync(document);
    await until(() => expect(existsSync(localPath)).toBe(false));
  },
);

it.runIf(process.platform === 'linux').each<[string, (document: number) => unknown]>([
  ['saved', (document) => writeSync(document, 'More')],
  ['opened again', () => scene.edit(NAME)],
])('doesn’t remove a file that was %s before its program let it go', async (_what, meanwhile) => {
  const { localPath } = await scene.edit(NAME);
  const document = openSync(localPath, 'a');
  await finishWrittenFile();
  await meanwhile(document);
  closeSync(document);
  await pause(QUICK.holdPauseMs * 5);
  expect(existsSync(localPath)).toBe(true);
});

it('takes up what is saved after Done by an app that never told it had the file open', async () => {
  const first = await scene.edit(NAME);
  for (const text of ['First', 'Other']) {
    expect(await scene.service.finish(scene.entry.id)).toMatchObject({ success: true });
    writeFileSync(first.localPath, text);
    await until(() => expect(scene.entry.baseHash).toBe(sha256(text)));
    await until(() => expect(scene.entry.status).toBe('synced'));
  }
  expect(await saves()).toEqual(['First', 'Other'].map(sha256));
});

const titles = () => vi.mocked(showNotification).mock.calls.map(([{ title }]) => title);

it.runIf(process.platform === 'linux')(
  'knows a document as open whose lock file went with a failed save',
  async () => {
    scene.service.updateSettings({ documentEditorUploadDelay: 0 });
    const { id, localPath } = await scene.edit(NAME);
    writeFileSync(lockBeside(localPath), '');
    writeFileSync(localPath, 'First');
    await until(async () => expect(await saves()).toHaveLength(1));
    const document = openSync(localPath, 'r+');
    rmSync(lockBeside(localPath));
    vi.mocked(showNotification).mockClear();
    writeFileSync(localPath, 'Other');
    await until(async () => expect(await saves()).toHaveLength(2));
    expect(await scene.service.finish(id)).toMatchObject({
      error: expect.stringContaining('still open in its app') as string,
    });
    expect(titles()).not.toContain(`${NAME} is closed`);
    // Nothing changes in the folder when it is closed.
    closeSync(document);
    await until(() => expect(titles()).toContain(`${NAME} is closed`));
  },
);

it('says only what is true where nobody knows who has a file open', async () => {
  system.tellsWhoHasFilesOpen = false;
  const { localPath } = await scene.edit(NAME);
  writeFileSync(lockBeside(localPath), '');
  writeFileSync(localPath, 'Saved');
  await until(async () => expect(await saves()).toHaveLength(1));
  vi.mocked(showNotification).mockClear();
  rmSync(lockBeside(localPath));
  await until(() => expect(titles()).toContain(`Finished with ${NAME}?`));
  expect(titles()).not.toContain(`${NAME} is closed`);
  expect(scene.service.getState().entries).toMatchObject([{ closedInItsApp: false }]);
});

it.each<[string, (letGo: () => void) => Promise<void> | void]>([
  ['a moment after the last save', (letGo) => pause(300).then(letGo)],
  ['at once after it, as apps do that ask when they close', (letGo) => letGo()],
  ['while its folder is watched anew', (letGo) => void (system.beforeWatch = letGo)],
])('says that the app let the file go once its changes are there: %s', async (_when, close) => {
  const { localPath } = await scene.edit(NAME);
  const lock = lockBeside(localPath);
  writeFileSync(lock, '');
  writeFileSync(localPath, 'First');
  await until(async () => expect((await saves()).length).toBe(1));
  let savesWhenTold: string | undefined;
  vi.mocked(showNotification).mockImplementation(({ title }) => {
    if (title === `${NAME} is closed`) savesWhenTold = scene.entry.baseHash;
  });
  writeFileSync(localPath, 'Last');
  await close(() => rmSync(lock, { force: true }));
  await until(() => expect(savesWhenTold).toBe(sha256('Last')));
  expect(await saves()).toEqual(['First', 'Last'].map(sha256));
});

it('says after "Save as" that the new file isn’t uploaded', async () => {
  const { localPath } = await scene.edit(NAME);
  const lock = lockBeside(localPath);
  writeFileSync(lock, '');
  writeFileSync(localPath, 'First');
  await until(async () => expect(await saves()).toHaveLength(1));
  const next = path.join(path.dirname(localPath), 'New name.docx');
  writeFileSync(next, 'More');
  writeFileSync(lockBeside(next), '');
  rmSync(lock);
  await until(() =>
    expect(showNotification).toHaveBeenCalledWith(
      expect.objectContaining({
        title: `${NAME} is closed`,
        body: expect.stringContaining("New name.docx isn't") as string,
      }),
      expect.anything(),
    ),
  );
});

it('keeps what the person put beside the file, and what the setting keeps', async () => {
  const first = await scene.edit(NAME);
  const own = path.join(path.dirname(first.localPath), 'Sketch.png');
  writeFileSync(own, '');
  expect(await scene.service.finish(first.id)).toMatchObject({
    warning: 'Other files were left in its folder on this computer: Sketch.png.',
  });
  scene.service.updateSettings({ documentEditorKeepCopies: true });
  const { id, localPath } = await scene.edit(NAME);
  writeFileSync(localPath, 'Kept');
  await scene.service.finish(id);
  expect([await readFile(localPath, 'utf8'), existsSync(own)]).toEqual(['Kept', true]);

  // The next edit starts from the service's version, and replaces no copy that was kept.
  await scene.site.control.uploadVersion(ACME, (await scene.fileNamed(NAME)).id, 'New');
  expect(await readFile((await scene.edit(NAME)).localPath, 'utf8')).toBe('New');
  const kept = (await readdir(path.dirname(localPath))).find((item) => item.includes('(kept '));
  expect(await readFile(path.join(path.dirname(localPath), kept ?? ''), 'utf8')).toBe('Kept');
});

it('puts discarded changes into the trash', async () => {
  const { id, localPath } = await scene.edit(NAME);
  writeFileSync(localPath, 'Unwanted');
  expect(await scene.service.discard(id)).toEqual({ success: true, warning: null });
  expect([await saves(), await lockedBy(), existsSync(localPath)]).toEqual([[], undefined, false]);
  const [trashed = ''] = await readdir(path.join(scene.site.home, 'trash'));
  expect(await readFile(path.join(scene.site.home, 'trash', trashed), 'utf8')).toBe('Unwanted');
});

it('sends nothing that is discarded while it goes up', async () => {
  const { id, localPath } = await scene.edit(NAME);
  const bytes = { method: 'PUT', path: '/lumivane-uploads/*' };
  await scene.site.control.fault({ ...bytes, fault: { instead: 'hold' } });
  writeFileSync(localPath, 'Given up');
  void scene.service.upload(id);
  await scene.site.control.waitForRequests(bytes);
  vi.mocked(showNotification).mockClear();
  expect(await scene.service.discard(id)).toMatchObject({ success: true });
  expect(await scene.versions(NAME)).toHaveLength(1);
  expect(vi.mocked(showNotification)).not.toHaveBeenCalled();
});

it('waits for no download that is given up, and opens nothing', async () => {
  const download = { method: 'GET', path: '*/download' };
  await scene.site.control.fault({ ...download, fault: { instead: 'hold' } });
  const before = scene.opened().length;
  const opening = scene.clickEditFile(NAME);
  await scene.site.control.waitForRequests(download);
  vi.mocked(showNotification).mockClear();
  expect(await scene.service.discard(scene.entry.id)).toMatchObject({ success: true });
  expect(await opening).toMatchObject({ success: false });
  expect([scene.opened().length, scene.service.entries.size]).toEqual([before, 0]);
  expect(await lockedBy()).toBeUndefined();
  expect(vi.mocked(showNotification)).not.toHaveBeenCalled();
});

it('opens what was saved after Done, not the version before it', async () => {
  const { id, localPath } = await scene.edit(NAME);
  await scene.service.finish(id);
  const { control } = scene.site;
  const record = { method: 'GET', path: '/projects/api/v3/files/*.json' };
  await control.clearRequests();
  const held = await control.fault({ ...record, skip: 1, times: 1, fault: { instead: 'hold' } });
  const opening = scene.clickEditFile(NAME);
  await control.waitForRequests(record, { count: 2 });
  writeFileSync(localPath, 'Saved later');
  await until(async () => expect(await saves()).toEqual([sha256('Saved later')]));
  await held.release();
  expect(await opening).toMatchObject({ success: true });
  expect(await readFile(localPath, 'utf8')).toBe('Saved later');
});

it('keeps no lock that comes after Done', async () => {
  const { id, fileId } = await scene.edit(NAME);
  const session = await scene.site.signedIn();
  await session.put(`/projects/api/v3/files/${fileId}/unlock.json`);
  await scene.site.control.clearRequests();
  const lock = { path: '*/lock.json' };
  await scene.site.control.fault({ ...lock, fault: { delayMs: 600 } });
  await scene.service.openLocal(id);
  await scene.site.control.waitForRequests(lock);
  await scene.service.finish(id);
  await scene.site.control.waitForRequests({ path: '*/unlock.json' });
  await until(async () => expect(await lockedBy()).toBeUndefined());
});

it('locks a file anew that is opened again while Done gives its lock back', async () => {
  const { id } = await scene.edit(NAME);
  const unlock = { path: '*/unlock.json' };
  await scene.site.control.fault({ ...unlock, fault: { delayMs: 600 } });
  const finished = scene.service.finish(id);
  await scene.site.control.waitForRequests(unlock);
  await scene.edit(NAME);
  await finished;
  await until(async () => expect(await lockedBy()).toBe(101));
});

it.each([{ status: 503 }, { body: '<html>' }])(
  'gives the lock back once the service can be reached again, after %j',
  async (answer) => {
    const { id } = await scene.edit(NAME);
    const unlock = { path: '*/unlock.json' };
    await scene.site.control.fault({ ...unlock, times: 1, fault: { answer } });
    await scene.service.finish(id);
    await until(async () => expect(await lockedBy()).toBeUndefined());
  },
);

it('gives the lock back after a restart too', async () => {
  const { id } = await scene.edit(NAME);
  const unlock = { path: '*/unlock.json' };
  await scene.site.control.fault({ ...unlock, fault: { answer: { status: 500 } } });
  await scene.service.finish(id);
  await scene.service.stop();
  await scene.site.control.clearFaults();
  expect(await lockedBy()).toBe(101);
  await scene.startAnew();
  await until(async () => expect(await lockedBy()).toBeUndefined());
});

it('keeps the lock for which it waited to give it back, once the file is opened again', async () => {
  const { id } = await scene.edit(NAME);
  const unlock = { path: '*/unlock.json' };
  const refused = await scene.site.control.fault({ ...unlock, fault: { answer: { status: 500 } } });
  await scene.service.finish(id);
  await scene.service.stop();
  await refused.remove();
  await scene.site.control.fault({ ...unlock, fault: { delayMs: 300 } });
  await scene.startAnew();
  await scene.edit(NAME);
  await until(() =>
    expect(scene.logged).toContainEqual(
      expect.objectContaining({ message: 'Deferred unlock made' }),
    ),
  );
  await until(async () => expect(await lockedBy()).toBe(101));
});

it.each([
  ['Plan.docx', '~$Plan.docx', true],
  ['Annual plan.docx', '~$nual plan.docx', true],
  ['Plan.docx', '~$Other.docx', false],
  ['Plan.dwg', 'plan.dwl', true],
  ['Plan.indd', '~plan~k3x.idlk', true],
  ['Plan.vsdx', '~$$Plan.~vsdx', true],
  ['Plan.odt', '.~lock.Plan.odt#', true],
  ['Plan.odt', '.~lock.Plan 2.odt#', false],
])('knows %s with %s beside it as open: %s', (document, item, isOpen) => {
  const { isHeld, ownerFiles } = tracesOf(document, [document, item]);
  expect(isHeld || ownerFiles.length > 0).toBe(isOpen);
});
