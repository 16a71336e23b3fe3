import { mkdir, mkdtemp, readdir, readFile, rm, stat, writeFile } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';

import { runControl } from '@dev/desktop/controls';
import { SessionManager } from '@main/accounts/session-manager';
import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest';

import { DataManager } from '../data-manager';
import { Backups } from './backups';

const LARGEST = 8_388_608;

let folder: string;
let home: Home;
let file: string;
const log = vi.fn();

interface Home {
  user: string;
  data: DataManager;
  sessions: SessionManager;
  backups: Backups;
}

/** Opens the app's data of a computer, as a start does. */
async function openHome(name: string): Promise<Home> {
  const user = join(folder, name, 'user');
  await mkdir(user, { recursive: true });
  const data = new DataManager(join(folder, name, 'data'), undefined, user);
  await data.open();
  const sessions = new SessionManager(user);
  const flushNotes = (): Promise<void> => Promise.resolve();
  const backups = new Backups({ dataManager: data, sessions, userFolder: user, log, flushNotes });
  return { user, data, sessions, backups };
}

async function restore(home: Home, path = file): Promise<unknown> {
  await home.backups.prepare(path);
  const plan = home.backups.takePendingRestore();
  return plan && home.backups.commitRestore(plan);
}

const cookiesOf = async ({ sessions }: Home, uuid: string): Promise<string[]> =>
  (await sessions.getAccountCookies(uuid))
    .map(({ name, domain, httpOnly }) => `${name} ${domain}${httpOnly ? ' httpOnly' : ''}`)
    .sort();

/** What the user would miss. */
async function contentsOf({ data, user }: Home): Promise<unknown> {
  const documents = (await data.exportAll()).filter(({ type }) => type !== 'meta');
  const files = await readdir(user, { recursive: true });
  return {
    ids: documents.map(({ _id }) => _id).sort(),
    files: files.filter((name) => /^(notepad.*\.|tab-state|quick-)/.test(name)).sort(),
  };
}

/** What a restore works with, without the times in the names. */
async function restoreFoldersOf({ user }: Home): Promise<string[]> {
  const names = [...(await readdir(user)), ...(await readdir(join(user, '../data')))];
  const ofRestore = names.filter((name) => name.startsWith('.restore'));
  return ofRestore.map((name) => name.replace(/-\d{4}-.*/, ' aside')).sort();
}

beforeEach(async () => {
  log.mockClear();
  folder = await mkdtemp(join(tmpdir(), 'backups-'));
  file = join(folder, 'backup.json');
  home = await openHome('first');
  await home.data.db.insert([{ _id: 'account', type: 'account', uuid: 'u1' }]);
  await home.data.addTimer({ _id: 'timer', name: 'Grüße \u{1f600}' });
  await home.data.addRawEvents([{ _id: 'event', date: '2026-03-10', appName: 'Editor' }]);
  await mkdir(join(home.user, 'notepad', 'u1'), { recursive: true });
  await writeFile(join(home.user, 'notepad', 'u1', 'note.md'), 'note');
  await writeFile(join(home.user, 'tab-state.json'), '{}');
  const { cookies } = home.sessions.getAccountSession('u1');
  const url = 'https://acme.lumivane.example/';
  await cookies.set({ url, name: 'lv-auth', value: '1', httpOnly: true });
  const domain = '.lumivane.example';
  await cookies.set({ url: 'https://lumivane.example/', name: 'all', value: '2', domain });
});
afterEach(async () => {
  await runControl('storage.setKeyring', ['available']);
  await home.sessions.clearAccountCookies('u1');
  await rm(folder, { recursive: true, force: true });
});

describe('a backup', () => {
  it('made portable brings everything to a fresh computer', async () => {
    const summary = { accounts: 1, timers: 1, documents: 4, cookies: 2, files: 2 };
    expect(await home.backups.createBackup(file, { encrypt: false })).toEqual({
      ...summary,
      encrypted: false,
      filePath: file,
    });
    if (process.platform !== 'win32') expect((await stat(file)).mode & 0o777).toBe(0o600);
    const text = await readFile(file, 'utf8');
    expect(text).toBe(JSON.stringify(JSON.parse(text), null, 2));
    const cookies = await cookiesOf(home, 'u1');
    await home.sessions.clearAccountCookies('u1');
    await runControl('storage.setKeyring', ['other computer']);

    const other = await openHome('second');
    await writeFile(join(other.user, 'quick-notepad.md'), 'not in the backup');
    await other.data.addTimer({ _id: 'passing' });
    expect(await other.backups.inspect(file)).toMatchObject({ summary, encrypted: false });
    expect(await restore(other)).toEqual({ ok: true });

    const restarted = await openHome('second');
    expect(await contentsOf(restarted)).toEqual({
      ids: ['account', 'event', 'timer'],
      files: [join('notepad', 'u1', 'note.md'), 'tab-state.json'],
    });
    expect(await restarted.data.loadTimers()).toMatchObject([{ name: 'Grüße \u{1f600}' }]);
    expect(await cookiesOf(restarted, 'u1')).toEqual(cookies);
    expect(cookies).toEqual(['all .lumivane.example', 'lv-auth acme.lumivane.example httpOnly']);
  });

  it('made before a restore brings back what was there up to the quit', async () => {
    await home.backups.createBackup(file);
    const { safetyBackupPath } = await home.backups.prepare(file);
    await home.data.addTimer({ _id: 'last-minute' });
    const plan = home.backups.takePendingRestore();
    expect(home.backups.takePendingRestore()).toBeNull();
    if (plan) await home.backups.commitRestore(plan);

    home = await openHome('first');
    expect(await home.data.loadTimers()).toHaveLength(1);
    expect(await restore(home, safetyBackupPath)).toEqual({ ok: true });
    home = await openHome('first');
    expect((await home.data.loadTimers()).map(({ _id }) => _id)).toEqual(['last-minute', 'timer']);
  });

  it('leaves out files that are too large, unless they would be lost', async () => {
    await writeFile(join(home.user, 'notepad', 'large.md'), Buffer.alloc(LARGEST));
    await writeFile(join(home.user, 'notepad', 'too-large.md'), Buffer.alloc(LARGEST + 1));
    expect(await home.backups.createBackup(file)).toMatchObject({ files: 3 });
    const { safetyBackupPath } = await home.backups.prepare(file);
    expect(await home.backups.inspect(safetyBackupPath)).toMatchObject({ summary: { files: 4 } });
    // Encrypting that much takes its time on a busy machine.
  }, 180_000);

  it('holds the sign-in of an account that was last used in an older version', async () => {
    const url = 'https://beta.lumivane.example/';
    await home.data.db.insert([
      { _id: 'former', type: 'account', uuid: 'u2', account: { installation: { url } } },
    ]);
    const cookies = { u2: [{ name: 'lv-auth', value: '3' }] };
    await writeFile(join(home.user, 'account-cookies.json'), JSON.stringify(cookies));
    home.sessions.readAccountsWith((uuid) => home.data.getAccount({ uuid }));
    expect(await home.backups.createBackup(file)).toMatchObject({ accounts: 2, cookies: 3 });
    await home.sessions.clearAccountCookies('u2');
  });

  it('is not written unencrypted when that was not chosen', async () => {
    await writeFile(file, 'former');
    for (const keyring of ['absent', 'basic_text'] as const) {
      await runControl('storage.setKeyring', [keyring]);
      await expect(home.backups.createBackup(file)).rejects.toThrow('Encryption is not available');
    }
    expect(await readFile(file, 'utf8')).toBe('former');
  });
});

describe('a file that can not be restored', () => {
  const payload = { documents: [] };
  const envelope = { magic: 'lumivane-desktop-backup', formatVersion: 1, payload };
  it.each([
    { text: 'no JSON', reason: 'That file is not a Lumivane Desktop backup.' },
    { text: '{"magic":"other"}', reason: 'That file is not a Lumivane Desktop backup.' },
    {
      text: JSON.stringify({ ...envelope, formatVersion: 2 }),
      reason: 'written by a newer version of the app (format 2)',
    },
    { text: JSON.stringify({ ...envelope, payload: {} }), reason: 'missing its contents' },
    { text: JSON.stringify({ ...envelope, encrypted: true }), reason: 'missing its contents' },
    {
      text: JSON.stringify({ ...envelope, encrypted: true, payload: 'AAAA' }),
      reason: 'encrypted for a different computer or user account',
    },
    {
      text: JSON.stringify({ ...envelope, payload: { documents: [{ _id: 'a' }, { _id: 'a' }] } }),
      reason: 'already stored',
    },
  ])('changes nothing and says why: $reason', async ({ text, reason }) => {
    const before = await contentsOf(home);
    await writeFile(file, text);
    await expect(home.backups.prepare(file)).rejects.toThrow(reason);
    expect(home.backups.takePendingRestore()).toBeNull();
    expect(await contentsOf(home)).toEqual(before);
    expect(await readdir(join(folder, 'first', 'data'))).not.toContain('.restore-staging');
    // The next one has its chance.
    await home.backups.createBackup(file);
    expect(await restore(home)).toEqual({ ok: true });
  });

  it('was cut short', async () => {
    await home.backups.createBackup(file, { encrypt: false });
    await writeFile(file, (await readFile(file, 'utf8')).slice(0, -100));
    await expect(home.backups.inspect(file)).rejects.toThrow('not a Lumivane Desktop backup');
  });
});

describe('a restore', () => {
  it('writes no file outside of what it manages', async () => {
    const files = { '../../evil.md': '', 'notepad/../evil.md': '', 'evil.md': '', notepad: '' };
    const payload = { documents: [], files: { ...files, 'notepad/good.md': '' } };
    await writeFile(file, JSON.stringify({ magic: 'lumivane-desktop-backup', payload }));
    expect(await restore(home)).toEqual({ ok: true });
    const message = 'Skipped a backup entry outside what a restore manages';
    const skipped = log.mock.calls.filter(([, text]) => text === message);
    expect(skipped.map(([, , data]) => data.relative)).toEqual(Object.keys(files));
    expect(await contentsOf(await openHome('first'))).toEqual({
      ids: [],
      files: [join('notepad', 'good.md')],
    });
  });

  it('mends a damaged database, after saving what can still be read of it', async () => {
    await home.backups.createBackup(file);
    const database = join(folder, 'first', 'data', 'timer.db');
    const readable = JSON.stringify({ _id: 'newer', type: 'timer' });
    await writeFile(database, `${readable}\ngarbage\n`);
    home = await openHome('first');
    await expect(home.backups.createBackup(join(folder, 'half.json'))).rejects.toThrow('50 %');
    const { safetyBackupPath } = await home.backups.prepare(file);
    const plan = home.backups.takePendingRestore();
    expect(plan && (await home.backups.commitRestore(plan))).toEqual({ ok: true });

    home = await openHome('first');
    expect(await home.data.loadTimers()).toMatchObject([{ _id: 'timer' }]);
    expect(await home.backups.inspect(safetyBackupPath)).toMatchObject({ summary: { timers: 1 } });
  });

  it('is the only one, and keeps its files from housekeeping', async () => {
    await home.backups.createBackup(file);
    const first = home.backups.prepare(file);
    await expect(home.backups.prepare(file)).rejects.toThrow('A restore is already under way.');
    const plan = await first;
    expect(await home.backups.removeRestoreLeftovers()).toMatchObject({ removed: false });
    await expect(home.backups.prepare(file)).rejects.toThrow('A restore is already under way.');
    expect(await home.backups.commitRestore(plan)).toEqual({ ok: true });

    home = await openHome('first');
    expect(await home.backups.removeRestoreLeftovers()).toMatchObject({ removed: true });
    expect(await restoreFoldersOf(home)).toEqual([]);
  });

  it('that is called off leaves nothing, and another one its chance', async () => {
    await home.backups.createBackup(file);
    await home.backups.prepare(file);
    await home.backups.dropPendingRestore();
    expect(home.backups.takePendingRestore()).toBeNull();
    expect(await restoreFoldersOf(home)).toEqual([]);
    expect(await restore(home)).toEqual({ ok: true });
  });

  it('that can not swap the files puts back everything, cookies included', async () => {
    await home.backups.createBackup(file);
    const { cookies } = home.sessions.getAccountSession('u1');
    await cookies.set({ url: 'https://acme.lumivane.example/', name: 'newer', value: '1' });
    const [before, cookiesBefore] = [await contentsOf(home), await cookiesOf(home, 'u1')];
    const plan = await home.backups.prepare(file);
    // A file in the place of the folder for the former ones.
    await writeFile(join(home.user, '.restore-previous'), '');
    expect(await home.backups.commitRestore(plan)).toMatchObject({ ok: false, rolledBack: true });
    await rm(join(home.user, '.restore-previous'));
    home = await openHome('first');
    expect(await contentsOf(home)).toEqual(before);
    expect(await cookiesOf(home, 'u1')).toEqual(cookiesBefore);
  });

  it('that is killed before the files are swapped gives the former cookies back', async () => {
    await home.backups.createBackup(file);
    const { cookies } = home.sessions.getAccountSession('u1');
    await cookies.set({ url: 'https://acme.lumivane.example/', name: 'newer', value: '1' });
    const [before, cookiesBefore] = [await contentsOf(home), await cookiesOf(home, 'u1')];
    const plan = await home.backups.prepare(file);
    await new Promise<void>((resolve) => {
      // The last that this run of the app does.
      vi.spyOn(home.sessions, 'flush').mockImplementation(() => new Promise(() => resolve()));
      void home.backups.commitRestore(plan);
    });
    expect(await cookiesOf(home, 'u1')).not.toEqual(cookiesBefore);

    home = await openHome('first');
    await home.backups.undoInterruptedRestore();
    expect(await contentsOf(home)).toEqual(before);
    expect(await cookiesOf(home, 'u1')).toEqual(cookiesBefore);
    expect(await restore(home)).toEqual({ ok: true });
  });

  it('goes on after one that could not put everything back, and keeps its files', async () => {
    await home.backups.createBackup(file);
    const data = join(folder, 'first', 'data');
    const journal = join(data, '.restore-journal.json');
    await mkdir(join(data, '.restore-previous'));
    await writeFile(journal, '{"units":[]}');
    await expect(home.backups.prepare(file)).rejects.toThrow('An earlier restore did not finish');
    await writeFile(journal, '{"units":[],"rollbackFailed":true}');
    expect(await home.backups.removeRestoreLeftovers()).toMatchObject({ interrupted: true });
    expect(await restore(home)).toEqual({ ok: true });
    expect(
      (await readdir(data)).filter((name) => /^\.restore-previous-\d/.test(name)),
    ).toHaveLength(1);
  });

  it.each([
    { journal: '{"units":[{"roo', hasDatabase: true },
    { journal: 'null', hasDatabase: true },
    { journal: '{"units":[null]}', hasDatabase: true },
    { journal: '{"units":[{"roo', hasDatabase: false },
  ])('with a damaged journal, $journal, locks no data away', async ({ journal, hasDatabase }) => {
    await home.backups.createBackup(file);
    const before = await contentsOf(home);
    const data = join(folder, 'first', 'data');
    for (const root of [home.user, data]) {
      for (const name of ['previous', 'staging']) await mkdir(join(root, `.restore-${name}`));
    }
    await writeFile(join(data, '.restore-journal.json'), journal);
    if (!hasDatabase) await rm(join(data, 'timer.db'));

    home = await openHome('first');
    const aside = ['journal.json', 'previous', 'previous', 'staging', 'staging'].map(
      (name) => `.restore-${name} aside`,
    );
    if (hasDatabase) {
      expect(await contentsOf(home)).toEqual(before);
      expect(await restoreFoldersOf(home)).toEqual(aside);
    } else {
      // An empty database would hide that the data may lie in one of the folders.
      await expect(home.data.whenLoaded()).rejects.toThrow('.restore-journal.json');
      expect(await readdir(data)).not.toContain('timer.db');
    }
    expect(await restore(home)).toEqual({ ok: true });
    home = await openHome('first');
    expect(await contentsOf(home)).toEqual(before);
    await home.backups.removeRestoreLeftovers();
    expect(await restoreFoldersOf(home)).toEqual(aside);
  });
});
