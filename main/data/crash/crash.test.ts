import { mkdir, readdir, readFile, writeFile } from 'node:fs/promises';
import { join } from 'node:path';

import { afterAll, beforeAll, expect, it } from 'vitest';

import { DataManager } from '../data-manager';
import { CrashStage } from './crash-stage';

let stage: CrashStage;

beforeAll(async () => {
  stage = await CrashStage.build(new URL('scenes.ts', import.meta.url));
});
afterAll(() => stage.remove());

async function reopen(home: string): Promise<DataManager> {
  const data = new DataManager(join(home, 'data'));
  expect(await data.open()).toBe(true);
  return data;
}

const idsOf = (documents: readonly { _id?: string }[]): string[] =>
  documents.flatMap(({ _id }) => _id ?? []).sort();

const line = (document: object): string => `${JSON.stringify(document)}\n`;

it('loses nothing that it acknowledged, in the database and the day files', async () => {
  const kills = await stage.killAtEveryChange(
    'writes',
    (home) => writeFile(join(home, 'data', 'timer.db'), line({ _id: 'kept-first', type: 'timer' })),
    async ({ path, acknowledged }) => {
      const data = await reopen(path);
      const stored = new Set(idsOf(await data.exportAll()));
      const wrong = ['kept-first', ...acknowledged].filter(
        (id) => stored.has(id) !== id.startsWith('kept'),
      );
      expect(wrong).toEqual([]);
    },
  );
  expect(kills).toBeGreaterThan(10);
}, 60_000);

it('keeps lines that it can not read, and every other one', async () => {
  const good = Array.from({ length: 20 }, (_, index) => line({ _id: `${index}`, type: 'timer' }));
  const kills = await stage.killAtEveryChange(
    'damage',
    (home) => writeFile(join(home, 'data', 'timer.db'), [...good, 'noise\n', ...good].join('')),
    async ({ path, acknowledged }) => {
      const data = await reopen(path);
      await data.compact();
      const names = (await readdir(join(path, 'data'))).filter((name) => name.startsWith('timer'));
      const texts = names.map((name) => readFile(join(path, 'data', name), 'utf8'));
      const damaged = (await Promise.all(texts)).filter((text) => text.includes('noise'));
      expect(damaged).toHaveLength(1);
      expect(damaged[0]?.startsWith(good.join(''))).toBe(true);
      const ids = idsOf(await data.loadTimers());
      expect(ids).toEqual(expect.arrayContaining(acknowledged));
      expect(ids.length).toBeGreaterThanOrEqual(good.length);
    },
  );
  expect(kills).toBeGreaterThan(4);
}, 60_000);

it('keeps every event once while they move out of the database', async () => {
  const events = ['2026-03-10', '2026-03-11', 'no day'].flatMap((date, day) =>
    [1, 2].map((ts) => ({ _id: `${day}-${ts}`, type: 'rawEvent', appName: 'Editor', date, ts })),
  );
  const kills = await stage.killAtEveryChange(
    'move',
    (home) =>
      writeFile(
        join(home, 'data', 'timer.db'),
        [{ _id: 'timer', type: 'timer' }, ...events].map(line).join(''),
      ),
    async ({ path }) => {
      const data = await reopen(path);
      expect(idsOf(await data.getRawEvents())).toEqual(idsOf(events));
      expect(await data.ensureRawEventsMigrated()).toMatchObject({ status: 'done' });
      expect(idsOf(await data.getRawEvents())).toEqual(idsOf(events));
      expect(await data.db.count({ type: 'rawEvent' })).toBe(0);
      expect(await data.loadTimers()).toHaveLength(1);
    },
  );
  expect(kills).toBeGreaterThan(10);
}, 60_000);

it('has all of the former data or all of the restored after a cut-off restore', async () => {
  const documents = (name: string): object[] => [
    { _id: name, type: 'timer' },
    { _id: `${name}-event`, type: 'rawEvent', date: '2026-03-10' },
  ];
  const kills = await stage.killAtEveryChange(
    'restore',
    async (home) => {
      const [timer = {}, event = {}] = documents('former');
      await writeFile(join(home, 'data', 'timer.db'), line(timer));
      await mkdir(join(home, 'data', 'raw-events'));
      await writeFile(join(home, 'data', 'raw-events', '2026-03-10.db'), line(event));
      await mkdir(join(home, 'user', 'notepad'));
      await writeFile(join(home, 'user', 'notepad', 'former.md'), 'former');
      await writeFile(join(home, 'user', 'tab-state.json'), 'former');
      const restored = Buffer.from('restored').toString('base64');
      const files = { 'tab-state.json': restored, 'notepad/restored.md': restored };
      const payload = { documents: documents('restored'), cookiesByAccount: {}, files };
      await writeFile(join(home, 'payload.json'), JSON.stringify(payload));
    },
    async ({ path }) => {
      const data = await reopen(path);
      const tabs = await readFile(join(path, 'user', 'tab-state.json'), 'utf8');
      const stored = (await data.exportAll()).filter(({ type }) => type !== 'meta');
      expect(idsOf(stored)).toEqual([tabs, `${tabs}-event`]);
      expect(await readdir(join(path, 'user', 'notepad'))).toEqual([`${tabs}.md`]);
    },
  );
  expect(kills).toBeGreaterThan(10);
}, 60_000);
