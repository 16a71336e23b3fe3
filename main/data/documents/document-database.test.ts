import { mkdir, mkdtemp, readdir, readFile, rm, stat, writeFile } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';

import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest';

import { DamagedFileError, DocumentDatabase } from './document-database';

let folder: string;
let path: string;

beforeEach(async () => {
  folder = await mkdtemp(join(tmpdir(), 'documents-'));
  path = join(folder, 'timer.db');
});
afterEach(() => rm(folder, { recursive: true, force: true }));

const INDEX_LINES = [
  '{"$$indexCreated":{"fieldName":"type","unique":false,"sparse":false}}',
  '{"$$indexCreated":{"fieldName":"date","unique":false,"sparse":false}}',
];

async function opened(options = {}): Promise<DocumentDatabase> {
  const database = new DocumentDatabase(path, { indexes: ['type', 'date'], ...options });
  await database.open();
  return database;
}

async function lines(): Promise<string[]> {
  const text = await readFile(path, 'utf8');
  expect(text === '' || text.endsWith('\n')).toBe(true);
  return text.split('\n').slice(0, -1);
}

const documentLines = (count: number): string[] =>
  Array.from({ length: count }, (_, index) => `{"_id":"${index}","type":"timer"}`);

describe('the first look', () => {
  const file = [
    '{"_id":"s","type":"settings","theme":"light"}',
    '{"_id":"old","type":"account"}',
    '{"_id":"t","type":"timer","name":"\\"type\\":\\"account\\""}',
    '{"_id":"s","type":"settings","theme":"dark"}',
    '{"_id":"new","type":"account","site":{"type":"settings"}}',
    '{"$$deleted":true,"_id":"old"}',
  ];
  const open = (): DocumentDatabase => {
    const database = new DocumentDatabase(path, { firstTypes: ['settings', 'account'] });
    void database.open();
    return database;
  };
  const settings = { _id: 's', type: 'settings' };

  it('finds documents of its types before the others are read', async () => {
    await writeFile(path, `${file.join('\n')}\n`);
    const database = open();
    const answers: string[] = [];
    const timers = database.find({ type: 'timer' }).then(() => answers.push('timers'));
    expect(await database.find({ type: 'settings' })).toEqual([{ ...settings, theme: 'dark' }]);
    expect((await database.find({ type: 'account' })).map(({ _id }) => _id)).toEqual(['new']);
    answers.push('first types');
    await timers;
    expect(answers).toEqual(['first types', 'timers']);
  });

  it('shows a change that was asked for before', async () => {
    await writeFile(path, `${file.join('\n')}\n`);
    const database = open();
    void database.update(settings, { $set: { theme: 'auto' } });
    expect(await database.find({ type: 'settings' })).toEqual([{ ...settings, theme: 'auto' }]);
  });

  it('is over with the load, whoever asks for another', async () => {
    await writeFile(path, `${file.join('\n')}\n`);
    const database = open();
    await database.open();
    database.look();
    await database.update(settings, { $set: { theme: 'auto' } });
    expect(await database.find({ type: 'settings' })).toEqual([{ ...settings, theme: 'auto' }]);
  });

  it('takes changes that are on the disk before the others are read', async () => {
    await writeFile(path, `${file.join('\n')}\n`);
    const database = new DocumentDatabase(path, { firstTypes: ['settings', 'account'] });
    database.look();
    expect(await database.changeAhead(settings, { $set: { theme: 'auto' } })).toBe(true);
    const changed = { ...settings, theme: 'auto' };
    expect(await lines()).toEqual([...file, JSON.stringify(changed)]);
    expect(await database.find({ type: 'settings' })).toEqual([changed]);
    expect(await database.find({ _id: 's' })).toEqual([changed]);
    expect(await database.count({})).toBe(3);
    expect(await database.changeAhead(settings, { $set: { theme: 'light' } })).toBe(false);
  });

  it.each([
    ['a document that it did not find', { _id: 't', type: 'timer' }, '\n'],
    ['a file whose last line a crash cut off', settings, '\n{"_id":"cut'],
  ])('leaves the file alone for a change of %s', async (_case, key, end) => {
    const text = file.join('\n') + end;
    await writeFile(path, text);
    const database = new DocumentDatabase(path, { firstTypes: ['settings', 'account'] });
    database.look();
    expect(await database.changeAhead(key, { $set: { theme: 'auto' } })).toBe(false);
    expect(await readFile(path, 'utf8')).toBe(text);
  });
});

describe('the file', () => {
  it('is left alone until there is time to write it anew, when asked to', async () => {
    const file = ['{"_id":"a","time":1}', '{"_id":"a","time":2}'];
    await writeFile(path, `${file.join('\n')}\n`);
    const database = await opened({ compactsLater: true });
    expect(await lines()).toEqual(file);
    await database.compact();
    expect(await lines()).toEqual(['{"_id":"a","time":2}', ...INDEX_LINES]);
  });

  it('grows by a line a change and is written anew at the next load', async () => {
    const database = await opened();
    await database.insert([
      { _id: 'a', type: 'timer' },
      { _id: 'b', type: 'timer' },
    ]);
    await database.update({ _id: 'a' }, { $set: { time: 1 } });
    await database.update({ _id: 'a' }, { $set: { time: 2 } });
    await database.remove({ _id: 'a' });
    expect(await lines()).toEqual([
      ...INDEX_LINES,
      '{"_id":"a","type":"timer"}',
      '{"_id":"b","type":"timer"}',
      '{"_id":"a","type":"timer","time":1}',
      '{"_id":"a","type":"timer","time":2}',
      '{"$$deleted":true,"_id":"a"}',
    ]);

    await opened();
    expect(await lines()).toEqual(['{"_id":"b","type":"timer"}', ...INDEX_LINES]);
  });

  it('keeps the indexes that a file declares, and withdraws those it removes', async () => {
    const kept = '{"$$indexCreated":{"fieldName":"uuid","unique":false,"sparse":true}}';
    const gone = '{"$$indexCreated":{"fieldName":"old"}}\n{"$$indexRemoved":"old"}';
    await writeFile(path, `${kept}\n${gone}\n`);
    await opened();
    expect(await lines()).toEqual([kept, ...INDEX_LINES]);
  });

  it.runIf(process.platform !== 'win32')('is readable by the user alone, always', async () => {
    await writeFile(path, '', { mode: 0o644 });
    await writeFile(`${path}~`, '', { mode: 0o644 });
    const database = await opened();
    expect((await stat(path)).mode & 0o777).toBe(0o600);
    await database.insert([{ _id: 'a' }]);
    await database.drop(() => true);
    expect((await stat(path)).mode & 0o777).toBe(0o600);
  });

  it('comes from the copy when only that is there', async () => {
    await writeFile(`${path}~`, '{"_id":"a"}\n');
    const database = await opened();
    expect(await database.find({})).toEqual([{ _id: 'a' }]);
    expect(await readdir(folder)).toEqual(['timer.db']);
  });

  it('keeps texts with characters that end lines elsewhere', async () => {
    const description = 'a\u2028b\u2029c\u0085d\ne\r\u{1f600}';
    await (await opened()).insert([{ _id: 'a', description }]);
    await opened();
    expect(await (await opened()).find({})).toEqual([{ _id: 'a', description }]);
  });

  it('keeps its first document when an editor has put a byte-order mark before it', async () => {
    await writeFile(path, '\uFEFF{"_id":"a"}\n{"_id":"b"}\n');
    expect(await (await opened()).count({})).toBe(2);
  });

  it('loses no neighbour of a line that was cut off', async () => {
    await writeFile(path, [...documentLines(20), '{"_id":"cut'].join('\n'));
    // A folder in the copy's place keeps the file from being written anew.
    const onCompactionFailure = vi.fn();
    await mkdir(`${path}~`);
    const database = await opened({ onCompactionFailure });
    expect(onCompactionFailure).toHaveBeenCalledOnce();
    await database.insert([{ _id: 'next' }]);

    await rm(`${path}~`, { recursive: true });
    expect(await (await opened()).count({})).toBe(21);
  });
});

it.each([
  {
    what: 'half a line',
    end: Buffer.from('{"_id":"cut","name":"é').subarray(0, -1),
    found: ['first'],
  },
  {
    what: 'a line without its end',
    end: Buffer.from('{"_id":"whole","name":"é"}'),
    found: ['first', 'whole'],
  },
  { what: 'zeros', end: Buffer.alloc(40), found: ['first'] },
])('a small file opens ever after a power cut left $what', async ({ end, found }) => {
  await writeFile(path, Buffer.concat([Buffer.from('{"_id":"first"}\n'), end]));
  for (const _id of ['next', 'last']) {
    await (await opened({ compactsLater: true })).insert([{ _id }]);
  }
  const database = await opened({ compactsLater: true });
  const ids = (await database.find({})).map((document) => document._id);
  expect(ids).toEqual([...found, 'next', 'last']);
  expect((await lines()).every((line) => JSON.parse(line) as unknown)).toBe(true);
});

describe('a damaged file', () => {
  it.each([
    { good: 9, unreadable: ['noise', ''], loads: true },
    { good: 8, unreadable: ['noise', 'null', ''], loads: false },
    { good: 4, unreadable: ['noise', ''], loads: false },
    { good: 8, unreadable: ['{"name":"no id"}', '[]', ''], loads: false },
    // Cut off by a crash: a user with few documents must not lose them for that.
    { good: 1, unreadable: ['{"_id":"cut'], loads: true },
    { good: 0, unreadable: ['{"_id":"cut'], loads: true },
    { good: 4, unreadable: ['noise', '{"_id":"cut'], loads: false },
    // Zeros in the place of what a power cut kept from the disk.
    { good: 1, unreadable: ['{"_id":"\0\0\0"}', ''], loads: true },
  ])('of $good good lines and $unreadable loads: $loads', async ({ good, unreadable, loads }) => {
    const text = [...documentLines(good), '', ...unreadable].join('\n');
    await writeFile(path, text);
    const database = new DocumentDatabase(path);
    const waiting = database.find({});
    await expect(waiting).rejects.toThrow('has not been opened');

    const loading = database.open();
    const issuedMeanwhile = database.count({});
    if (loads) {
      await loading;
      expect(await issuedMeanwhile).toBe(good);
    } else {
      await expect(loading).rejects.toThrow(DamagedFileError);
      await expect(issuedMeanwhile).rejects.toThrow(DamagedFileError);
      await expect(database.insert([{}])).rejects.toThrow(DamagedFileError);
      expect(await readFile(path, 'utf8')).toBe(text);
    }
  });

  it('still gives what the first look found, whatever somebody tries to save', async () => {
    const settings = { _id: 's', type: 'settings' };
    await writeFile(path, `${JSON.stringify(settings)}\nnoise\nnoise\n`);
    const database = new DocumentDatabase(path, { firstTypes: ['settings', 'account'] });
    await expect(database.open()).rejects.toThrow(DamagedFileError);
    await expect(database.update({ _id: 's' }, { $set: { a: 1 } })).rejects.toThrow('66 %');
    expect(await database.find({ type: 'settings' })).toEqual([settings]);
    await expect(database.find({ type: 'account' })).rejects.toThrow(DamagedFileError);
    await expect(database.find({})).rejects.toThrow(DamagedFileError);
  });

  it('gives what can be read when its owner accepts any damage', async () => {
    await writeFile(path, '{"_id":"a"}\nnoise\nnoise\n');
    expect(await (await opened({ unreadableShare: 1 })).find({})).toEqual([{ _id: 'a' }]);
  });
});

describe('commands', () => {
  const documents = [
    { _id: 'a', type: 'account', uuid: 'u1', uuidsToCarryFrom: ['old1', 'old2'] },
    { _id: 'b', type: 'timer', uuid: 'u1', date: '2026-01-02' },
    { _id: 'c', type: 'timer', uuid: null, date: '2026-01-03' },
  ];

  it.each([
    { query: {}, found: 'abc' },
    { query: { type: 'timer' }, found: 'bc' },
    { query: { type: 'timer', uuid: 'u1' }, found: 'b' },
    { query: { uuidsToCarryFrom: 'old2' }, found: 'a' },
    { query: { uuid: null }, found: 'c' },
    { query: { uuid: undefined }, found: '' },
    { query: { _id: { $in: ['c', 'x', 'a'] } }, found: 'ca' },
    { query: { type: { $nin: ['account'] } }, found: 'bc' },
    { query: { date: { $exists: false } }, found: 'a' },
    { query: { date: { $lt: '2026-01-03' } }, found: 'b' },
    { query: { type: 'timer', $or: [{ uuid: 'u1' }, { uuid: null }] }, found: 'bc' },
    { query: { $and: [{ uuid: 'u1' }, { type: 'timer' }] }, found: 'b' },
  ])('find "$found" for $query', async ({ query, found }) => {
    const database = await opened();
    await database.insert(documents);
    expect((await database.find(query)).map(({ _id }) => _id).join('')).toBe(found);
  });

  it('change nested fields by name, and stored values only through commands', async () => {
    const database = await opened();
    const given = { _id: 'a', notify: { start: true, idle: true }, old: 1 };
    const [answered] = await database.insert([given]);
    given.notify.idle = false;
    if (answered) answered.notify.idle = false;

    const change = { $set: { 'notify.start': false, 'new.inner': 2 }, $unset: { old: true } };
    expect(await database.update({ _id: 'a' }, change)).toBe(1);
    const stored = { _id: 'a', notify: { start: false, idle: true }, new: { inner: 2 } };
    expect(await database.find({})).toEqual([stored]);
    await database.update({}, { $set: { '__proto__.polluted': true } });
    expect({}).not.toHaveProperty('polluted');
  });

  it('let other work run while they go through many documents', async () => {
    await writeFile(path, `${documentLines(20_000).join('\n')}\n`);
    const database = await opened();
    const turnsDuring = async (command: () => Promise<unknown>): Promise<number> => {
      let turns = 0;
      let next = setImmediate(function turn() {
        turns += 1;
        next = setImmediate(turn);
      });
      await command();
      clearImmediate(next);
      return turns;
    };
    const few = await turnsDuring(() => database.find({ _id: '1' }));
    expect(await turnsDuring(() => database.find({ type: 'timer' }))).toBeGreaterThan(few + 15);
    expect(await turnsDuring(() => database.count({}))).toBeGreaterThan(few + 5);
    expect(await turnsDuring(() => database.drop(() => true))).toBeGreaterThan(few + 15);
  });

  it('find changed documents by their new values', async () => {
    const database = await opened();
    await database.insert(documents);
    await database.update({ uuid: null }, { $set: { date: '2026-02-01' } });
    expect(await database.count({ date: '2026-01-03' })).toBe(0);
    expect(await database.count({ date: '2026-02-01' })).toBe(1);
  });

  it('upsert into the document with the key, or a new one of key and values', async () => {
    const database = await opened();
    await database.upsert({ type: 'meta', key: 'k' }, { done: false });
    await database.upsert({ type: 'meta', key: 'k' }, { done: true });
    const [meta, ...others] = await database.find({});
    expect(others).toEqual([]);
    expect(meta).toEqual({
      _id: expect.stringMatching(/^.{16}$/),
      type: 'meta',
      key: 'k',
      done: true,
    });
  });

  it('that fail change nothing, in memory or in the file', async () => {
    const database = await opened();
    await database.insert([{ _id: 'a' }]);
    const before = await lines();
    await expect(database.insert([{ _id: 'b' }, { _id: 'a' }])).rejects.toThrow('already stored');
    await expect(database.insert([{ $$deleted: true }])).rejects.toThrow('$$deleted');
    await expect(database.update({}, { $set: { _id: 'z' } })).rejects.toThrow("can't be changed");

    await rm(path);
    await mkdir(path);
    await expect(database.insert([{ _id: 'c' }])).rejects.toThrow('EISDIR');
    await expect(database.remove({ _id: 'a' })).rejects.toThrow('EISDIR');
    await rm(path, { recursive: true });
    await writeFile(path, `${before.join('\n')}\n`);
    expect(await database.find({})).toEqual([{ _id: 'a' }]);
  });

  it('drop documents without leaving a trace of them in the file', async () => {
    const database = await opened();
    await database.insert(documents);
    expect(await database.drop(({ type }) => type === 'timer')).toEqual(['b', 'c']);
    expect(await lines()).toEqual([JSON.stringify(documents[0]), ...INDEX_LINES]);
  });
});
