import { ACME } from '@dev/site/testing';
import { showNotification } from '@main/shared/notifications';
import { existsSync, rmSync, writeFileSync } from 'node:fs';
import { readdir, readFile } from 'node:fs/promises';
import path from 'node:path';
import { setTimeout as pause } from 'node:timers/promises';
import { afterAll, beforeAll, beforeEach, expect, it, vi } from 'vitest';

import { tracesOf } from './finishing/lock-files';
import { EditorScene, sha256 } from './testing';

vi.mock('@main/shared/notifications', () => ({ showNotification: vi.fn() }));

const NAME = 'Workshop agenda.md';
const VERSION = { method: 'POST', path: '/files/*.json' };

let scene: EditorScene;

beforeAll(async () => {
  scene = await EditorScene.begin();
});
beforeEach(() => scene.reset({ documentEditorUploadDelay: 600 }));
afterAll(() => scene.end());

const saves = async () => (await scene.versions(NAME)).slice(1);
const lockedBy = async () => (await scene.fileNamed(NAME)).lockedById;
const until = (check: () => unknown) => vi.waitFor(check, { timeout: 8000, interval: 20 });

it('uploads the last save, gives the lock back and clears the folder', async () => {
  const { id, localPath } = await scene.edit(NAME);
  const folder = path.dirname(localPath);
  writeFileSync(path.join(folder, '.DS_Store'), '');
  writeFileSync(localPath, 'Saved');
  expect(await scene.service.finish(id)).toEqual({ success: true, warning: null });
  expect([await saves(), await lockedBy(), existsSync(folder)]).toEqual([
    [sha256('Saved')],
    undefined,
    false,
  ]);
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

it('asks to close the app first, once', async () => {
  const { id, localPath } = await scene.edit(NAME);
  writeFileSync(path.join(path.dirname(localPath), `.~lock.${NAME}#`), '');
  const refused = await scene.service.finish(id);
  expect(refused).toMatchObject({
    error: expect.stringContaining('still open in its app') as string,
  });
  expect((await scene.service.quitSummary()).openInApp).toEqual([{ name: NAME }]);
  expect(await scene.service.finish(id)).toMatchObject({ success: true });
});

it('says so when the app let the file go, with everything uploaded', async () => {
  const { localPath } = await scene.edit(NAME);
  const lock = path.join(path.dirname(localPath), `.~lock.${NAME}#`);
  writeFileSync(lock, '');
  // The look at the folder comes a second after the last change in it.
  await pause(1200);
  writeFileSync(localPath, 'First');
  await until(async () => expect((await saves()).length).toBe(1));
  writeFileSync(localPath, 'Last');
  await until(() => expect(scene.entry.status).toBe('changed'));
  rmSync(lock);
  await until(async () => expect(await saves()).toEqual(['First', 'Last'].map(sha256)));
  const titles = () => vi.mocked(showNotification).mock.calls.map(([{ title }]) => title);
  await until(() => expect(titles()).toContain(`${NAME} is closed`));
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
  const held = await scene.site.control.fault({ ...bytes, fault: { instead: 'hold' } });
  writeFileSync(localPath, 'Given up');
  void scene.service.upload(id);
  await scene.site.control.waitForRequests(bytes);
  vi.mocked(showNotification).mockClear();
  const discarded = scene.service.discard(id);
  await held.remove();
  expect(await discarded).toMatchObject({ success: true });
  expect(await scene.versions(NAME)).toHaveLength(1);
  expect(vi.mocked(showNotification)).not.toHaveBeenCalled();
});

it('gives the lock back later when the service can’t be reached', async () => {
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
