import { mkdir, mkdtemp, readdir, rm, stat, writeFile } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';

import { afterEach, beforeEach, expect, it, vi } from 'vitest';

import type { NewRawEvent } from './raw-event';
import { RawEventStore } from './raw-event-store';

let folder: string;
let dir: string;
const log = vi.fn();
const onChange = vi.fn();
const newStore = (): RawEventStore =>
  new RawEventStore(dir, { log, onChange, todayKey: () => '2026-03-01' });

let store: RawEventStore;

beforeEach(async () => {
  vi.clearAllMocks();
  folder = await mkdtemp(join(tmpdir(), 'raw-events-'));
  dir = join(folder, 'raw-events');
  store = newStore();
});
afterEach(() => rm(folder, { recursive: true, force: true }));

const event = (_id: string, date?: string, more: NewRawEvent = {}): NewRawEvent => ({
  _id,
  date,
  ts: 5,
  appName: 'Editor',
  ...more,
});
const ids = async (query = {}, from = store): Promise<string> =>
  (await from.find(query)).map(({ _id }) => _id).join('');

it('files events by day, each id once, and finds them after a restart', async () => {
  const stored = await store.insert([
    event('b', '2026-03-02'),
    event('a', '2026-03-01'),
    event('b', '2026-03-02', { appName: 'Later' }),
    event('c', '02.03.2026'),
    event('d'),
  ]);
  expect(stored.map(({ _id }) => _id)).toEqual(['b', 'a', 'c', 'd']);
  expect(onChange.mock.calls).toEqual([[['2026-03-02', '2026-03-01', 'undated']]]);
  expect(await store.insert([event('a', '2026-03-01')])).toEqual([]);
  expect(await store.insert([{ date: '2026-03-01' }, { date: '2026-03-01' }])).toHaveLength(2);

  expect(await readdir(dir)).toEqual(['2026-03-01.db', '2026-03-02.db', 'undated.db']);
  if (process.platform !== 'win32') {
    expect((await stat(dir)).mode & 0o777).toBe(0o700);
    expect((await stat(join(dir, 'undated.db'))).mode & 0o777).toBe(0o600);
  }
  store = newStore();
  expect(await ids({ date: '2026-03-02' })).toBe('b');
  expect(await ids({ appName: 'Editor' })).toBe('abcd');
  expect(await store.countIds('2026-03-01', ['a', 'b'])).toBe(1);
  expect(await ids({ date: '2026-03-09' })).toBe('');
  expect(await readdir(dir)).toHaveLength(3);
});

it('writes nothing for events that are no longer current', async () => {
  const write = store.insert([event('a', '2026-03-01')], { isCurrent: () => false });
  await expect(write).rejects.toMatchObject({ code: 'RAW_EVENTS_SUPERSEDED' });
  await expect(readdir(dir)).rejects.toThrow('ENOENT');
});

it('tells of the days that were written before one failed, and goes on', async () => {
  await mkdir(join(dir, '2026-03-02.db'), { recursive: true });
  const batch = [event('a', '2026-03-01'), event('b', '2026-03-02')];
  await expect(store.insert(batch)).rejects.toThrow('EISDIR');
  expect(onChange.mock.calls).toEqual([[['2026-03-01']]]);
  onChange.mockImplementationOnce(() => {
    throw new Error('listener');
  });
  expect(await store.insert([event('c', '2026-03-01')])).toHaveLength(1);
  expect(log).toHaveBeenCalledWith('WARN', 'A raw-events change listener failed', {
    error: 'Error: listener',
  });
});

it('keeps four days in memory, today always and none for a passing look', async () => {
  const days = [1, 2, 3, 4, 5, 6].map((day) => `2026-03-0${day}`);
  await newStore().insert(days.map((day, index) => event(`${index + 1}`, day)));
  for (const day of days.slice(0, 5)) await ids({ date: day });
  await store.find({ date: days[5] }, { transient: true });
  // What is still answered without the files was in memory.
  for (const day of days) await writeFile(join(dir, `${day}.db`), '');
  const remembered = await store.find({}, { transient: true });
  expect(remembered.map(({ _id }) => _id).join('')).toBe('1345');
});

it.each([
  ['noise', 'noise'],
  ['zeros', '\0\0\0'],
])('keeps one copy of a day with %s and goes on with what can be read', async (_what, damage) => {
  await mkdir(dir);
  const path = join(dir, '2026-03-02.db');
  const copies = async (): Promise<string[]> =>
    (await readdir(dir)).filter((name) => name.startsWith('2026-03-02.db.corrupt-'));
  for (let start = 0; start < 2; start += 1) {
    await writeFile(path, `{"_id":"a"}\n${damage}\n{"_id":"b"}\n`);
    expect(await ids({}, newStore())).toBe('ab');
  }
  expect(await copies()).toHaveLength(1);
  expect(log).toHaveBeenCalledOnce();

  // What is deleted must not live on in the copy, also when another account's events stay.
  const deletion = store.removeFromDay('2026-03-02', ({ _id }) => _id === 'a');
  expect(await deletion).toEqual({ removed: 1, kept: 1 });
  expect(await copies()).toEqual([]);
});

it('removes days by their date, and never the events without one', async () => {
  await store.insert([event('a', '2026-03-01'), event('b', '2026-03-02'), event('c')]);
  expect(await store.removeBefore('NaN-NaN-NaN')).toBe(0);
  expect(await store.removeBefore('2026-03-02')).toBe(1);
  expect(await store.removeFromDay('undated', () => true)).toEqual({ removed: 0, kept: 0 });
  expect(await store.removeFromDay('2026-03-02', () => true)).toEqual({ removed: 1, kept: 0 });
  expect(await readdir(dir)).toEqual(['undated.db']);
  expect(await store.clear()).toEqual(new Set(['c']));
  expect(await readdir(dir)).toEqual([]);
});

it('cleans events without an app name in every day, sooner or later', async () => {
  const blank = (ts?: number): NewRawEvent => ({ appName: '', ts });
  await store.insert([event('a', '2026-03-01', blank(10)), event('b', '2026-03-01', blank())]);
  await newStore().insert([event('c', '2026-03-02', blank(10)), event('d', '2026-03-02')]);
  await writeFile(join(dir, 'state.json'), '{"other":1}');

  expect(await store.cleanBlank(20)).toBe(2);
  expect(await ids()).toBe('d');
  await store.insert([event('e', '2026-03-01', blank(3)), event('f', '2026-03-01', blank(30))]);
  expect(await store.cleanBlank(5)).toBe(1);
  expect(await newStore().blankCleanBefore()).toBe(20);
  await store.insert([event('g', '2026-03-01', blank(10))]);
  expect(await store.cleanBlankIn(['2026-03-01', '2026-03-09'])).toBe(1);
  expect(await ids()).toBe('fd');
});
