import type { AccountRecord } from '@common/accounts/records';
import { tsToLocalDateStr } from '@common/time/local-day';
import {
  mkdir,
  mkdtemp,
  readdir,
  readFile,
  rm,
  symlink,
  utimes,
  writeFile,
} from 'node:fs/promises';
import { tmpdir } from 'node:os';
import path from 'node:path';
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { Notepad } from './notepad';

let userFolder: string;
let notepad: Notepad;

beforeEach(async () => {
  userFolder = await mkdtemp(path.join(tmpdir(), 'notepad-'));
  notepad = new Notepad({ userFolder, log: vi.fn() });
});
afterEach(async () => {
  vi.useRealTimers();
  await rm(userFolder, { recursive: true, force: true });
});

const place = (...parts: string[]): string => path.join(userFolder, 'notepad', ...parts);
const textOf = (...parts: string[]): Promise<string> => readFile(place(...parts), 'utf8');

async function put(file: string, content: string | Buffer): Promise<void> {
  await mkdir(path.dirname(file), { recursive: true });
  await writeFile(file, content);
}

/** Every file below the notes' folder, with its text. */
async function files(): Promise<Record<string, string>> {
  const entries = await readdir(place(), { recursive: true, withFileTypes: true });
  const found = entries.filter((entry) => entry.isFile());
  const texts = found.map(async ({ parentPath, name }) => {
    const file = path.join(parentPath, name);
    return [path.relative(place(), file), await readFile(file, 'utf8')] as const;
  });
  return Object.fromEntries(await Promise.all(texts));
}

it('keeps a note an account, and one for nobody', async () => {
  expect(await notepad.load('a')).toEqual({ content: '', isNew: true });
  const saves = [notepad.save('a', 'first'), notepad.save('a', 'later')];
  expect(await notepad.load('a')).toEqual({ content: 'later' });
  await Promise.all(saves);
  await notepad.save('a/../b', 'inside');
  await notepad.save(null, 'nobody');
  expect(await files()).toEqual({ 'a/notepad.md': 'later', 'a/b/notepad.md': 'inside' });
  expect(await notepad.load('')).toEqual({ content: 'nobody' });
  await put(place('a/notepad.md'), '\uFEFFmarked');
  expect(await notepad.load('a')).toEqual({ content: 'marked' });
});

it.each([
  ['an empty note', ' ', 'Call Ann', []],
  ['a note of its own', 'Mine', 'Mine', ['Call Ann']],
])(
  'gives what was written before the sign-in to an account with %s',
  async (_w, own, text, saved) => {
    await notepad.save(null, 'Call Ann');
    await notepad.save('a', own);
    expect(await notepad.load('a')).toEqual({ content: text });
    const { archives } = await notepad.listArchives('a');
    expect(archives.map(({ preview }) => preview)).toEqual(saved);
    expect(await notepad.load('')).toEqual({ content: '', isNew: true });
  },
);

const accountOf = (uuid: string, site = 1): AccountRecord =>
  ({ uuid, account: { installation: { id: site }, user: { id: 7 } } }) as AccountRecord;

it('gives who signs in again the notes of their removed accounts, and nobody else', async () => {
  const previews = async (account: string): Promise<string[]> =>
    (await notepad.listArchives(account)).archives.map(({ preview }) => preview);

  await notepad.save('a', 'Call Ann');
  notepad.keepRemovedNotes(accountOf('a'));
  // Its window is still open.
  await notepad.save('a', 'Call Ann today');
  expect(await notepad.load('other', accountOf('other', 2))).toMatchObject({ isNew: true });
  notepad = new Notepad({ userFolder, log: vi.fn() });
  await notepad.save(null, 'Written signed out');
  expect(await notepad.load('b', accountOf('b'))).toEqual({ content: 'Written signed out' });
  expect(await previews('b')).toEqual(['Call Ann today']);

  notepad.keepRemovedNotes(accountOf('b'));
  await notepad.save('a', 'Late');
  for (let load = 0; load < 2; load += 1) {
    expect(await notepad.load('c', accountOf('c'))).toEqual({ content: 'Written signed out' });
    expect((await previews('c')).sort()).toEqual(['Call Ann today', 'Late']);
  }
});

it.each(['', '{"1_7":["', 'null'])(
  'keeps a damaged list of them, and begins anew: %s',
  async (text) => {
    await put(place('removed-accounts.json'), text);
    await notepad.save('a', 'Call Ann');
    notepad.keepRemovedNotes(accountOf('a'));
    expect(await notepad.load('b', accountOf('b'))).toEqual({ content: 'Call Ann' });
    const kept = Object.entries(await files()).filter(([name]) => name.includes('.json.corrupt-'));
    expect(kept.map(([, content]) => content)).toEqual([text]);
  },
);

it.each([
  ['a zero byte', Buffer.from('a\0b'), 'NUL_BYTES'],
  ['another encoding', Buffer.from([0x47, 0xfc, 0x6e]), 'NOT_UTF8'],
])('never overwrites a note with %s', async (_what, bytes, code) => {
  await put(place('a/notepad.md'), bytes);
  expect(await notepad.load('a')).toEqual({ error: 'unreadable', code });
  const refused = { success: false, error: 'note-not-loaded' };
  expect([await notepad.save('a', 'new'), await notepad.archive('a')]).toEqual([refused, refused]);
  expect(await readFile(place('a/notepad.md'))).toEqual(bytes);

  const aside = await notepad.setAside('a');
  expect(aside.success && (await readFile(aside.archivePath))).toEqual(bytes);
  expect(await notepad.load('a')).toEqual({ content: '', isNew: true });
  expect(await notepad.save('a', 'new')).toEqual({ success: true });
});

it('can read everything again that it saved', async () => {
  await notepad.save('a', 'a\0b');
  expect(await notepad.load('a')).toEqual({ content: 'a\uFFFDb' });
});

it('counts a note as unsaved while images are missing in it', async () => {
  const unsaved: boolean[] = [];
  for (const lacksImages of [true, false]) {
    await notepad.save('a', 'With a plan', { lacksImages });
    unsaved.push(notepad.hasUnsavedNotes);
  }
  expect(unsaved).toEqual([true, false]);
  // Its window closed without them: the next one has nothing to lose.
  await notepad.save('a', 'With a plan', { lacksImages: true });
  await notepad.load('a');
  expect(notepad.hasUnsavedNotes).toBe(false);
});

it('leaves the former note when the new one can not be written', async () => {
  await notepad.save('a', 'former');
  await rm(place('a/notepad.md'));
  await mkdir(place('a/notepad.md/in the way'), { recursive: true });
  expect([await notepad.save('a', 'new'), notepad.hasUnsavedNotes]).toMatchObject([
    { success: false },
    true,
  ]);
  expect(await readdir(place('a'))).toEqual(['notepad.md']);
});

it('files what another program wrote into an open note, once', async () => {
  await notepad.save('a', 'mine');
  // As a program that copies files does.
  await utimes(place('a/notepad.md'), 1, 1);
  await notepad.save('a', 'mine 1');
  await put(place('a/notepad.md'), 'theirs');
  await Promise.all([notepad.save('a', 'mine 2'), notepad.save('a', 'mine 3')]);
  expect(await textOf('a/notepad.md')).toBe('mine 3');
  const { archives } = await notepad.listArchives('a');
  expect(archives.map(({ preview }) => preview)).toEqual(['theirs']);
});

it('files notes by day, with what they were linked to, newest first', async () => {
  vi.useFakeTimers({ now: new Date('2027-03-04T12:15:30Z'), toFake: ['Date'] });
  const link = { type: 'notebook', id: 7 } as never;
  await notepad.save('a', ' \n');
  expect(await notepad.archive('a')).toEqual({ success: true, message: 'No content to archive' });
  for (const text of ['first\nline', 'second']) {
    await notepad.save('a', text);
    await notepad.keepLink('a', link);
    expect(await notepad.archive('a')).toMatchObject({ success: true });
  }
  expect([await textOf('a/notepad.md'), notepad.meta('a')]).toEqual(['', {}]);
  await put(place('a/archives/2027/03/04/notepad-x-unreadable.md'), 'odd');

  const today = tsToLocalDateStr(Date.now());
  const list = await notepad.listArchives('a');
  expect(list.archives.map(({ timestamp, date, preview }) => [timestamp, date, preview])).toEqual([
    ['2027-03-04T12:15:31', today, 'second'],
    ['2027-03-04T12:15:30', today, 'first line'],
    ['', '2027-03-04', 'odd'],
  ]);
  const [newest] = list.archives;
  if (!newest) throw new Error('Nothing was archived');
  expect(await notepad.loadArchive('a', newest.path)).toEqual({
    success: true,
    content: 'second',
    linkedResource: link,
  });
  expect(await notepad.deleteArchive('a', newest.path)).toEqual({ success: true });
  expect(Object.keys(await files()).filter((file) => file.includes('12-15-31'))).toEqual([]);
});

it('opens and deletes nothing outside the account’s notes', async () => {
  await notepad.save('other', 'private');
  const refused = { success: false, error: 'Invalid archive path' };
  expect(await notepad.loadArchive('a', '../other/notepad.md')).toEqual(refused);
  expect(await notepad.deleteArchive('a', place('other/notepad.md'))).toEqual(refused);
  expect(await textOf('other/notepad.md')).toBe('private');
});

it('writes where the cursor stood once, and at once when the app ends', async () => {
  notepad.setMeta('a', { scrollTop: 5 });
  notepad.setMeta('a', { cursorPosition: { from: 1, to: 2 } });
  await expect(readdir(place('a'))).rejects.toThrow('ENOENT');
  await notepad.flushAllNotepadMeta();
  notepad.setMeta('a', { scrollTop: 9 });
  notepad.writeMetaAtOnce();
  expect(JSON.parse(await textOf('a/meta.json'))).toEqual({
    scrollTop: 9,
    cursorPosition: { from: 1, to: 2 },
  });
});

it('has the link to an export on the disk at once', async () => {
  await notepad.keepLink('a', { type: 'notebook', id: 7 } as never);
  expect(await textOf('a/meta.json')).toContain('"id":7');
});

it('has the cursor’s place on the disk as soon as the text', async () => {
  notepad.setMeta('a', { cursorPosition: { from: 4, to: 4 } });
  await notepad.save('a', 'Call');
  await vi.waitFor(async () => expect(await textOf('a/meta.json')).toContain('"from":4'));
});

const written = new Date('2027-03-04T10:15:30Z');
// The folder is that of the day here.
const folder = `archives/${tsToLocalDateStr(written.getTime()).replaceAll('-', '/')}`;
const day = `${folder}/notepad-2027-03-04T10-15-30`;
const later = `${folder}/notepad-2027-03-04T10-15-31`;

it.each<[string, Record<string, string>, Record<string, string>]>([
  [
    'the same note',
    { 'old/notepad.md': 'x', 'new/notepad.md': 'x', 'old/meta.json': '{}' },
    { 'new/notepad.md': 'x', 'new/meta.json': '{}' },
  ],
  [
    'a blank note in the way',
    { 'old/notepad.md': 'x', 'old/meta.json': '1', 'new/notepad.md': ' ', 'new/meta.json': '2' },
    { 'new/notepad.md': 'x', 'new/meta.json': '1' },
  ],
  [
    'another note, with the link to its notebook',
    {
      'old/notepad.md': 'x',
      'old/meta.json': '{"linkedResource":{"id":7}}',
      'new/notepad.md': 'y',
    },
    {
      'new/notepad.md': 'y',
      [`new/${day}.md`]: 'x',
      [`new/${day}.json`]: '{"linkedResource":{"id":7}}',
    },
  ],
  [
    'a saved note that both have',
    { [`old/${day}.md`]: 's', [`old/${day}.json`]: 'l', [`new/${day}.md`]: 's' },
    { [`new/${day}.md`]: 's', [`new/${day}.json`]: 'l' },
  ],
  [
    'two saved notes of one second',
    { [`old/${day}.md`]: 's', [`old/${day}.json`]: 'l', [`new/${day}.md`]: 't' },
    { [`new/${day}.md`]: 't', [`new/${later}.md`]: 's', [`new/${later}.json`]: 'l' },
  ],
  [
    'other files',
    { 'old/notes.txt': 'x', 'new/notes.txt': 'y' },
    { 'new/notes.txt': 'y', 'new/notes-1.txt': 'x' },
  ],
  ['nothing', { 'other/notepad.md': 'x' }, { 'other/notepad.md': 'x' }],
])('moves %s to an account’s new id', async (_what, before, after) => {
  for (const [file, text] of Object.entries(before)) await put(place(file), text);
  if ('old/notepad.md' in before) await utimes(place('old/notepad.md'), written, written);
  await notepad.moveAccountNotes('old', 'new');
  expect(await files()).toEqual(after);
});

it('moves a text that is still being written, too', async () => {
  const saving = notepad.save('old', 'Call Ann');
  await notepad.moveAccountNotes('old', 'new');
  expect(await saving).toEqual({ success: true });
  expect(await files()).toEqual({ 'new/notepad.md': 'Call Ann' });
});

it('keeps both notes when they differ, also in bytes that are no text', async () => {
  await put(place('old/notepad.md'), Buffer.from([0xfc]));
  await put(place('new/notepad.md'), Buffer.from([0xfd]));
  await notepad.moveAccountNotes('old', 'new');
  expect(Object.keys(await files())).toHaveLength(2);
});

it('finishes a move that was cut short, and moves nothing for a wrong id', async () => {
  await expect(notepad.moveAccountNotes('con', 'new')).rejects.toThrow('Invalid account id');
  await put(place('old/notepad.md'), 'x');
  await put(place('old/archives/kept.md'), 'y');
  await symlink('nowhere', place('old/link'));
  await expect(notepad.moveAccountNotes('old', 'new')).rejects.toThrow('ENOTEMPTY');
  await rm(place('old/link'));
  await notepad.moveAccountNotes('old', 'new');
  expect(await files()).toEqual({ 'new/notepad.md': 'x', 'new/archives/kept.md': 'y' });
  expect(await readdir(place())).toEqual(['new']);
});
