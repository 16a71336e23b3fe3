import { showNotification } from '@main/shared/notifications';
import { readFileSync, renameSync, rmSync, statSync, utimesSync, writeFileSync } from 'node:fs';
import { mkdir, rm } from 'node:fs/promises';
import path from 'node:path';
import { setTimeout as pause } from 'node:timers/promises';
import { afterAll, beforeAll, beforeEach, describe, expect, it, vi } from 'vitest';

import { setOffline } from '@dev/desktop/electron/core/connection';
import type { Fault } from '@dev/site/faults/rules';
import { MAIN_EMAIL } from '@dev/site/seed/people';
import { ACME } from '@dev/site/testing';
import { signatureOf } from '../files/file-signature';
import { isDiskFull } from '../files/free-space';
import type * as LocalCopy from './local-copy';
import { digestOf } from './local-copy';
import { EditorScene, sha256, until } from './testing';
import { MAIN_ACCOUNT, QUICK } from './testing-account';

vi.mock('@main/shared/notifications', () => ({ showNotification: vi.fn() }));
vi.mock('../files/free-space', () => ({ isDiskFull: vi.fn(() => Promise.resolve(false)) }));
vi.mock('./local-copy', async (importOriginal) => {
  const original = await importOriginal<typeof LocalCopy>();
  return { ...original, digestOf: vi.fn(original.digestOf) };
});

const NAME = 'Workshop agenda.md';
const VERSION = { method: 'POST', path: '/files/*.json' };
/** Read before each upload. */
const RECORD = { path: '/projects/api/v3/files/*.json' };
const AT_ONCE = { documentEditorUploadDelay: 0 };

let scene: EditorScene;

beforeAll(async () => {
  scene = await EditorScene.begin();
});
beforeEach(async () => {
  vi.mocked(showNotification).mockClear();
  await scene.reset(AT_ONCE);
});
afterAll(() => scene.end());

const notices = () =>
  vi.mocked(showNotification).mock.calls.map(([{ title, body }]) => `${title}: ${body}`);
const saves = async () => (await scene.versions(NAME)).slice(1);
const untilSaved = (...texts: string[]) =>
  until(async () => {
    expect(await saves()).toEqual(texts.map(sha256));
    expect(scene.entry.status).toBe('synced');
  });

describe('a save reaches the service', () => {
  it.each<[string, (file: string) => Promise<void> | void]>([
    ['written in place', (file) => writeFileSync(file, 'Saved')],
    [
      'written beside and renamed over',
      (file) => {
        writeFileSync(`${file}.tmp`, 'Saved');
        renameSync(`${file}.tmp`, file);
      },
    ],
    [
      'deleted and written anew, between lock files',
      async (file) => {
        const lock = path.join(path.dirname(file), `.~lock.${path.basename(file)}#`);
        writeFileSync(lock, '');
        renameSync(file, `${file}.bak`);
        await pause(150);
        writeFileSync(file, 'Saved');
        rmSync(`${file}.bak`);
        rmSync(lock);
      },
    ],
    [
      'emptied, and written after a pause',
      async (file) => {
        writeFileSync(file, '');
        await pause(250);
        writeFileSync(file, 'Saved');
      },
    ],
    [
      'in a folder that was made anew',
      async (file) => {
        const folder = path.dirname(file);
        await rm(folder, { recursive: true });
        await mkdir(folder);
        writeFileSync(file, 'Saved');
        scene.service.recheckAll();
      },
    ],
  ])('when it is %s', async (_name, save) => {
    await save((await scene.edit(NAME)).localPath);
    await untilSaved('Saved');
  });

  it('whole, also when the app saves ten times a second, in pieces', async () => {
    const { id, localPath } = await scene.edit(NAME);
    const half = 'x'.repeat(40_000);
    const texts = Array.from({ length: 15 }, (_, index) => `${index}${half}${index}`);
    for (const [index, text] of texts.entries()) {
      writeFileSync(localPath, text.slice(0, 20_000));
      if (index % 4 === 0) void scene.service.upload(id);
      await pause(30);
      writeFileSync(localPath, text);
      await pause(70);
    }
    const last = sha256(texts.at(-1) ?? '');
    await until(async () => expect((await saves()).at(-1)).toBe(last));
    const whole = texts.map(sha256);
    expect((await saves()).filter((save) => !whole.includes(save ?? ''))).toEqual([]);
  });

  it('after the one that is under way', async () => {
    const { localPath } = await scene.edit(NAME);
    const held = await scene.site.control.fault({
      ...VERSION,
      fault: { instead: 'hold', stored: true },
    });
    writeFileSync(localPath, 'First');
    await scene.site.control.waitForRequests(VERSION);
    writeFileSync(localPath, 'Other');
    await pause(300);
    await held.remove();
    await untilSaved('First', 'Other');
  });

  it('from a program that keeps the file’s time and length', async () => {
    const { localPath } = await scene.edit(NAME);
    for (const saves of [['First'], ['First', 'Other']]) {
      writeFileSync(localPath, saves.at(-1) ?? '');
      utimesSync(localPath, 1_700_000_000, 1_700_000_000);
      await untilSaved(...saves);
    }
  });

  it('with those of the delay as one', async () => {
    await scene.reset({ documentEditorUploadDelay: 30 });
    const { id, localPath } = await scene.edit(NAME);
    writeFileSync(localPath, 'At once');
    await untilSaved('At once');
    for (const text of ['Later', 'Last']) {
      writeFileSync(localPath, text);
      await until(() => expect(scene.entry.seenHash).toBe(sha256(text)));
    }
    const [row] = scene.service.getState().entries;
    expect((row?.uploadDueAt ?? 0) - Date.now()).toBeGreaterThan(25_000);
    scene.service.updateSettings({ documentEditorUploadDelay: 0 });
    await untilSaved('At once', 'Last');
    expect(await scene.service.upload(id)).toEqual({ success: true, unchanged: true });
  });

  it('when the person says so, in manual mode', async () => {
    await scene.reset({ documentEditorUploadMode: 'manual' });
    const { localPath } = await scene.edit(NAME);
    writeFileSync(localPath, 'Mine');
    await until(() => expect(scene.entry.status).toBe('changed'));
    expect((await scene.service.quitSummary()).notUploaded).toMatchObject([{ name: NAME }]);
    expect(await saves()).toEqual([]);
    scene.service.updateSettings(AT_ONCE);
    await untilSaved('Mine');
  });
});

describe('a save that meets trouble', () => {
  it.each<[string, { method?: string; path: string }, Fault, RegExp]>([
    ['the check', RECORD, { instead: 'close' }, /reach Lumivane/],
    ['the address', { path: '*/presignedurl.json' }, { answer: { status: 500 } }, /prepare/],
    [
      'the bytes',
      { method: 'PUT', path: '/lumivane-uploads/*' },
      { answer: { status: 503 } },
      /storage refused/,
    ],
    [
      'the way to the storage',
      { method: 'PUT', path: '/lumivane-uploads/*' },
      { instead: 'close' },
      /reach Lumivane\. Check your connection\. It will/,
    ],
    ['the version', VERSION, { answer: { status: 500 } }, /didn't save/],
    [
      'the version, by a page that says OK,',
      VERSION,
      { answer: { body: '<html>' } },
      /didn't save/,
    ],
    ['the version, which seems taken,', VERSION, { answer: { body: {} } }, /didn't save/],
    ['the answer', VERSION, { instead: 'close', stored: true }, /never said/],
  ])('goes up once, though %s fails at first', async (step, rule, fault, sentence) => {
    const { localPath } = await scene.edit(NAME);
    await scene.site.control.fault({ ...rule, times: 1, fault });
    writeFileSync(localPath, 'Saved');
    await untilSaved('Saved');
    const said = notices().filter((notice) => sentence.test(notice));
    expect(said.length).toBe(step === 'the answer' ? 0 : 1);
  });

  it.each([{ body: '' }, { body: {} }])(
    'goes up once when its record is slow to tell of it, answered by %o',
    async (answer) => {
      const { localPath, version } = await scene.edit(NAME);
      const merge = { file: { latestFileVersionNo: version } };
      // It is read twice before the new version is made.
      await scene.site.control.fault({ ...RECORD, skip: 2, times: 2, fault: { merge } });
      await scene.site.control.fault({ ...VERSION, times: 1, fault: { answer, stored: true } });
      writeFileSync(localPath, 'Saved');
      await untilSaved('Saved');
      await pause(1000);
      expect(await saves()).toHaveLength(1);
      expect(notices().filter((notice) => !notice.includes('uploaded'))).toEqual([]);
    },
  );

  it.each([
    ['its sign-in has ended', VERSION, 401, /sign-in to Acme has expired/],
    ['the file was deleted there', RECORD, 404, /doesn't exist, or your Lumivane account/],
  ])('stays here and says so when %s', async (_what, rule, status, sentence) => {
    const { localPath } = await scene.edit(NAME);
    await scene.site.control.fault({ ...rule, fault: { answer: { status } } });
    writeFileSync(localPath, 'Saved');
    await until(() => expect(scene.entry.error?.message).toMatch(sentence));
    expect(scene.service.getState().entries[0]).toMatchObject({
      status: 'error',
      uploadDueAt: null,
    });
    expect((await scene.service.quitSummary()).notUploaded).toMatchObject([{ name: NAME }]);
    await scene.site.control.clearFaults();
    await scene.service.upload(scene.entry.id);
    await untilSaved('Saved');
  });

  it('waits for its account', async () => {
    const { localPath } = await scene.edit(NAME);
    scene.service.setAccounts([]);
    writeFileSync(localPath, 'Saved');
    await until(() => expect(scene.entry.error?.message).toMatch(/no longer signed in/));
    expect(scene.service.getState().entries[0]?.accountLabel).toBe('Signed-out account');
    // Signed in again, under another id.
    await scene.site.signIn('account-2');
    scene.service.setAccounts([{ ...MAIN_ACCOUNT, uuid: 'account-2' }]);
    await untilSaved('Saved');
  });

  it('is tried again by itself, then left to the person', async () => {
    const { localPath } = await scene.edit(NAME);
    await scene.site.control.connection('refused');
    writeFileSync(localPath, 'Saved');
    await until(() =>
      expect(scene.logged.filter(({ message }) => message === 'Upload failed').length).toBe(4),
    );
    await until(() => expect(scene.service.hasWaitingUploads()).toBe(false));
    expect(notices()).toEqual([
      expect.stringContaining('It will try again by itself.'),
      expect.not.stringContaining('It will try again by itself.'),
    ]);
    await scene.site.control.connection('open');
    writeFileSync(localPath, 'Saved again');
    await untilSaved('Saved again');
  });

  it('is told of once, also when it came while the file was looked at', async () => {
    const { localPath } = await scene.edit(NAME);
    await scene.site.control.fault({ ...VERSION, fault: { answer: { status: 403 } } });
    vi.mocked(digestOf).mockImplementationOnce((file) => {
      writeFileSync(file, 'Saved');
      return digestOf(file);
    });
    utimesSync(localPath, 1_700_000_000, 1_700_000_000);
    await until(() => {
      expect(scene.entry.seenSignature).toBe(signatureOf(statSync(localPath)));
      expect(scene.entry.status).toBe('error');
    });
    expect(notices()).toHaveLength(1);
  });

  it('goes up when uploads are no longer manual, also after one that failed', async () => {
    const { id, localPath } = await scene.edit(NAME);
    scene.service.updateSettings({ documentEditorUploadMode: 'manual' });
    writeFileSync(localPath, 'Saved');
    await until(() => expect(scene.entry.status).toBe('changed'));
    await scene.site.control.fault({ ...VERSION, times: 1, fault: { answer: { status: 500 } } });
    expect(await scene.service.upload(id)).toMatchObject({ success: false });
    scene.service.updateSettings(AT_ONCE);
    await untilSaved('Saved');
  });

  it('is forgotten when the person undoes it', async () => {
    const { localPath } = await scene.edit(NAME);
    const text = readFileSync(localPath, 'utf8');
    await scene.site.control.fault({ ...VERSION, fault: { answer: { status: 403 } } });
    writeFileSync(localPath, 'Saved');
    await until(() => expect(scene.entry.status).toBe('error'));
    writeFileSync(localPath, text);
    await until(() => expect(scene.entry.status).toBe('synced'));
  });

  it('is no failure once its file was deleted', async () => {
    const { localPath } = await scene.edit(NAME);
    await scene.site.control.connection('refused');
    writeFileSync(localPath, 'Saved');
    await until(() => expect(scene.entry.status).toBe('error'));
    vi.mocked(showNotification).mockClear();
    renameSync(localPath, `${localPath}.away`);
    await until(() => expect(scene.service.hasWaitingUploads()).toBe(false));
    expect([scene.entry.status, ...notices()]).toEqual(['missing']);
    await scene.site.control.connection('open');
    renameSync(`${localPath}.away`, localPath);
    await untilSaved('Saved');
  });

  it('is looked at again when its network drive fails for a moment', async () => {
    const { localPath } = await scene.edit(NAME);
    const failure = Object.assign(new Error('i/o error, read'), { code: 'EIO' });
    vi.mocked(digestOf).mockRejectedValueOnce(failure);
    writeFileSync(localPath, 'Saved');
    await untilSaved('Saved');
  });

  describe('on a full disk, which may have cut it short,', () => {
    beforeEach(async () => {
      const { id, localPath } = await scene.edit(NAME);
      vi.mocked(isDiskFull).mockResolvedValue(true);
      // What was there before is whole.
      expect(await scene.service.upload(id)).toEqual({ success: true, unchanged: true });
      writeFileSync(localPath, 'Hal');
      await until(() => expect(scene.entry.error?.message).toMatch(/out of disk space/));
      vi.mocked(isDiskFull).mockResolvedValue(false);
    });

    it('waits for the next one, also after a restart', async () => {
      expect(await scene.service.finish(scene.entry.id)).toMatchObject({ success: false });
      expect(await scene.service.quitSummary()).toMatchObject({ isLeftToPerson: true });
      await scene.service.stop();
      await scene.startAnew(AT_ONCE);
      await until(() => expect(scene.entry.seenSignature).toBeTruthy());
      await until(() => expect(scene.entry.error?.message).toMatch(/out of disk space/));
      expect(await saves()).toEqual([]);
      writeFileSync(scene.entry.localPath, 'Whole');
      await untilSaved('Whole');
    });

    it('goes up when the person says so', async () => {
      await scene.service.upload(scene.entry.id);
      await untilSaved('Hal');
    });
  });

  it('may have been cut short, though the disk has room again once the file rests', async () => {
    const { localPath } = await scene.edit(NAME);
    vi.mocked(isDiskFull).mockImplementation(async () => scene.service.hasWaitingUploads());
    writeFileSync(localPath, 'Hal');
    await until(() => expect(scene.entry.error?.message).toMatch(/out of disk space/));
    vi.mocked(isDiskFull).mockResolvedValue(false);
    expect(await saves()).toEqual([]);
  });

  it('may have been cut short, though there was room when the person sent it at once', async () => {
    const { id, localPath } = await scene.edit(NAME);
    // The upload asks first, then the watch on the file.
    vi.mocked(isDiskFull).mockResolvedValue(true).mockResolvedValueOnce(false);
    writeFileSync(localPath, 'Hal');
    const sent = await scene.service.upload(id);
    vi.mocked(isDiskFull).mockResolvedValue(false);
    expect(sent).toMatchObject({ error: expect.stringContaining('out of disk space') as string });
    expect(await saves()).toEqual([]);
  });

  describe('after one whose answer was lost', () => {
    const patient = { ...QUICK, answerLimitMs: 60_000 };

    it.each([
      ['waits until that one is there', 'First'],
      ['leaves the choice to the person when a colleague came first', null],
    ])('%s', async (_name, late) => {
      await scene.reset(AT_ONCE, patient);
      const { localPath, fileId } = await scene.edit(NAME);
      const { control } = scene.site;
      await control.fault({ ...VERSION, times: 1, fault: { answer: { status: 504 } } });
      writeFileSync(localPath, 'First');
      await control.waitForRequests(VERSION);
      writeFileSync(localPath, 'Other');
      const { length } = await control.requests(RECORD);
      await control.waitForRequests(RECORD, { count: length + 10 });
      expect(await saves()).toEqual([]);
      const email = late ? MAIN_EMAIL : undefined;
      await control.uploadVersion(ACME, Number(fileId), late ?? 'Theirs', email);
      if (late) await untilSaved(late, 'Other');
      else await until(() => expect(scene.entry.status).toBe('conflict'));
    });

    it('waits for none that never left', async () => {
      await scene.reset(AT_ONCE, patient);
      const { localPath } = await scene.edit(NAME);
      const { control } = scene.site;
      const look = { ...RECORD, method: 'GET' };
      await control.clearRequests();
      const held = await control.fault({ ...look, skip: 1, times: 1, fault: { instead: 'hold' } });
      writeFileSync(localPath, 'Saved');
      await control.waitForRequests(look, { count: 2 });
      await setOffline(true);
      await held.release();
      await until(() => expect(scene.entry.status).toBe('error'));
      await setOffline(false);
      await untilSaved('Saved');
    });

    it('goes up when that one doesn’t come', async () => {
      const { localPath } = await scene.edit(NAME);
      await scene.site.control.fault({ ...VERSION, times: 1, fault: { instead: 'close' } });
      writeFileSync(localPath, 'First');
      await scene.site.control.waitForRequests(VERSION);
      writeFileSync(localPath, 'Other');
      await untilSaved('Other');
    });
  });

  it('is on the disk before the service hears of it', async () => {
    const { localPath } = await scene.edit(NAME);
    const list = path.join(scene.userData, 'document-editor.json');
    rmSync(list);
    await mkdir(path.join(list, 'in the way'), { recursive: true });
    writeFileSync(localPath, 'Saved');
    await until(() => expect(scene.entry.status).toBe('error'));
    expect(await scene.site.control.requests(VERSION)).toEqual([]);
    rmSync(list, { recursive: true });
    await untilSaved('Saved');
  });

  it('is taken back too, when the one before may have arrived', async () => {
    await scene.reset({ documentEditorUploadMode: 'manual' });
    const { id, localPath } = await scene.edit(NAME);
    const text = readFileSync(localPath, 'utf8');
    const { control } = scene.site;
    await control.fault({ ...VERSION, times: 1, fault: { instead: 'close', stored: true } });
    const record = { path: '/projects/api/v3/files/*.json', skip: 2, times: 1 };
    await control.fault({ ...record, fault: { instead: 'close' } });
    writeFileSync(localPath, 'Saved');
    expect(await scene.service.upload(id)).toMatchObject({ success: false });
    writeFileSync(localPath, text);
    await until(() => expect(scene.entry.status).toBe('changed'));
    await scene.service.upload(id);
    await untilSaved('Saved', text);
  });
});

describe('a colleague’s newer version', () => {
  async function conflict(): Promise<string> {
    const { id, localPath } = await scene.edit(NAME);
    const file = await scene.fileNamed(NAME);
    await scene.site.control.uploadVersion(ACME, file.id, 'Theirs');
    writeFileSync(localPath, 'Mine');
    await until(() => expect(scene.entry.status).toBe('conflict'));
    expect(scene.entry.conflict).toMatchObject({ latestVersion: 2 });
    expect(await scene.service.finish(id)).toMatchObject({
      error: 'Choose which version to keep first.',
    });
    return id;
  }

  it('is followed by the person’s own', async () => {
    expect(await scene.service.resolveConflict(await conflict(), 'upload')).toMatchObject({
      version: 3,
    });
    await untilSaved('Theirs', 'Mine');
  });

  it('is followed by it too when that goes up only later, with another save', async () => {
    const id = await conflict();
    await scene.site.control.connection('refused');
    expect(await scene.service.resolveConflict(id, 'upload')).toMatchObject({ success: false });
    writeFileSync(scene.entry.localPath, 'Mine, later');
    await until(() => expect(scene.entry.seenHash).toBe(sha256('Mine, later')));
    await scene.site.control.connection('open');
    await untilSaved('Theirs', 'Mine, later');
  });

  it('is noticed when it comes while the save goes up', async () => {
    const { localPath, fileId } = await scene.edit(NAME);
    const bytes = { method: 'PUT', path: '/lumivane-uploads/*' };
    const held = await scene.site.control.fault({
      ...bytes,
      fault: { instead: 'hold', stored: true },
    });
    writeFileSync(localPath, 'Mine');
    await scene.site.control.waitForRequests(bytes);
    await scene.site.control.uploadVersion(ACME, Number(fileId), 'Theirs');
    await held.remove();
    await until(() => expect(scene.entry.status).toBe('conflict'));
    expect(await saves()).toEqual([sha256('Theirs')]);
  });

  it.each([
    ['', 200],
    [', whose answer gets lost', 504],
  ])('is told of when it comes between the last look and the person’s own%s', async (_, status) => {
    const { localPath, fileId } = await scene.edit(NAME);
    const { control } = scene.site;
    const fault = { answer: { status }, instead: 'hold' } as const;
    const held = await control.fault({ ...VERSION, times: 1, fault });
    writeFileSync(localPath, 'Mine');
    await control.waitForRequests(VERSION);
    await control.uploadVersion(ACME, Number(fileId), 'Theirs');
    // In place of the held request, which stores nothing.
    await control.uploadVersion(ACME, Number(fileId), 'Mine', MAIN_EMAIL);
    await held.release();
    await untilSaved('Theirs', 'Mine');
    writeFileSync(localPath, 'Mine, later');
    await untilSaved('Theirs', 'Mine', 'Mine, later');
    const told = notices().filter((notice) => notice.startsWith(`${NAME} may lack changes`));
    expect(told).toEqual([expect.stringContaining('Version 2 was uploaded just before')]);
  });

  it('takes the place of the copy', async () => {
    await scene.service.resolveConflict(await conflict(), 'download');
    await untilSaved('Theirs');
    expect(scene.entry).toMatchObject({ version: 2, baseHash: sha256('Theirs'), conflict: null });
    expect(scene.entry.lastUploadedAt).toBeNull();
  });

  it('takes along what was wrong with the copy', async () => {
    const id = await conflict();
    vi.mocked(isDiskFull).mockResolvedValue(true);
    writeFileSync(scene.entry.localPath, 'Hal');
    await until(() => expect(scene.entry.seenHash).toBe(sha256('Hal')));
    vi.mocked(isDiskFull).mockResolvedValue(false);
    await scene.service.resolveConflict(id, 'download');
    expect(await scene.service.finish(id)).toMatchObject({ success: true });
  });

  it('takes no place of what was saved after the choice', async () => {
    const id = await conflict();
    const download = { method: 'GET', path: '*/download' };
    const held = await scene.site.control.fault({ ...download, fault: { instead: 'hold' } });
    const resolved = scene.service.resolveConflict(id, 'download');
    await scene.site.control.waitForRequests(download, { count: 2 });
    writeFileSync(scene.entry.localPath, 'Mine, later');
    await held.remove();
    expect(await resolved).toMatchObject({ success: true });
    expect(scene.entry.status).toBe('conflict');
    await scene.service.resolveConflict(id, 'upload');
    await untilSaved('Theirs', 'Mine, later');
  });
});
