import {
  mkdir,
  mkdtemp,
  readdir,
  readFile,
  rename,
  rm,
  rmdir,
  stat,
  writeFile,
} from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';

import type { GuessMemoryEntry } from '@common/time-assistant/records/guesses';
import type { GuessRule } from '@common/time-assistant/records/rules';
import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest';

import { GuessRulesStore } from './guess-rules-store';
import { ProjectGuessStore } from './project-guess-store';

let folder: string;
let path: string;
const log = vi.fn();

beforeEach(async () => {
  folder = await mkdtemp(join(tmpdir(), 'guess-stores-'));
  path = join(folder, 'store.json');
  log.mockClear();
});
afterEach(() => rm(folder, { recursive: true, force: true }));

const openRules = () => new GuessRulesStore(path, { log });
const openGuesses = () => new ProjectGuessStore(path, { log, writeDelayMs: 5 });
const rule = (pattern: string, given = {}) => ({ pattern, target: { projectId: 7 }, ...given });
const patterns = (rules: readonly GuessRule[]) => rules.map(({ pattern }) => pattern);

it('keeps each account’s rules in their order, with their own ids and times', async () => {
  const store = openRules();
  await store.saveRules('bob', [rule('theirs', { id: 'taken' })], 1);
  const [first] = await store.saveRules('ada', [rule('a'), rule('b', { id: 'x' })], 1);
  const saved = await store.saveRules(
    'ada',
    [rule('c', { id: 'x' }), first, rule('d', { id: 'x' }), rule('e', { id: 'taken' })],
    2,
  );
  expect(patterns(saved)).toEqual(['c', 'a', 'd', 'e']);
  expect(saved.map(({ createdAt, updatedAt }) => [createdAt, updatedAt])).toEqual([
    [1, 2],
    [1, 1],
    [2, 2],
    [2, 2],
  ]);
  expect(new Set([...saved.map(({ id }) => id), 'taken']).size).toBe(5);

  const again = openRules();
  expect(again.getRules('ada')).toEqual(saved);
  await again.moveAccount('ada', 'bob');
  await again.deleteAccount('ada');
  expect(patterns(openRules().getRules('bob'))).toEqual(['theirs', 'c', 'a', 'd', 'e']);
  if (process.platform !== 'win32') expect((await stat(path)).mode & 0o777).toBe(0o600);
});

it.each([
  ['', [], 'No account to save the rules for.'],
  ['ada', {}, 'Rules must be a list.'],
  ['ada', Array.from({ length: 201 }, () => rule('a')), 'An account can have up to 200 rules.'],
  ['ada', [rule('a'), rule('a', { target: {} })], 'Rule 2: Choose the project'],
  ['ada', [null], 'Rule 1: Not a rule.'],
])('refuses to save for "%s"', async (accountUuid, rules, message) => {
  const store = openRules();
  await store.saveRules('ada', [rule('kept')]);
  await expect(store.saveRules(accountUuid, rules)).rejects.toThrow(message);
  expect(patterns(store.getRules('ada'))).toEqual(['kept']);
});

it('keeps a damaged file beside the new one', async () => {
  await writeFile(path, '{"version":1,"rules":[{"pat');
  const store = openRules();
  expect(store.getRules('ada')).toEqual([]);
  expect(await readdir(folder)).toEqual(['store.json']);
  await store.saveRules('ada', [rule('new')]);
  await store.saveRules('ada', [rule('newer')]);
  const [copy = '', ...others] = (await readdir(folder)).filter((name) => name !== 'store.json');
  expect([copy, others]).toEqual([expect.stringMatching(/^store\.json\.corrupt-\d+$/), []]);
  expect(await readFile(join(folder, copy), 'utf8')).toContain('[{"pat');
});

it('neither answers nor saves while the disk refuses the file, and then reads it', async () => {
  await openRules().saveRules('ada', [rule('kept')]);
  await rename(path, `${path}.away`);
  await mkdir(path);
  const store = openRules();
  expect(() => store.getRules('ada')).toThrow();
  await expect(store.saveRules('ada', [rule('new')])).rejects.toThrow();
  await rmdir(path);
  await rename(`${path}.away`, path);
  expect(patterns(store.getRules('ada'))).toEqual(['kept']);
});

it('tells when rules could not be saved, and goes on', async () => {
  const store = openRules();
  await mkdir(`${path}.tmp`);
  await expect(store.saveRules('ada', [rule('a')])).rejects.toThrow();
  expect(log).toHaveBeenCalledWith('WARN', 'Could not save the Time Assistant rules', {
    error: expect.any(String),
  });
  await expect(store.moveAccount('ada', 'bob')).rejects.toThrow();
  await rmdir(`${path}.tmp`);
  await store.saveRules('eve', [rule('b')]);
  expect(patterns(openRules().getRules('bob'))).toEqual(['a']);
});

const SITE = 'https://acme.lumivane.example/app';
const NOON = new Date(2026, 2, 5, 12).getTime();
const show = (page: string | null, ts: number, title = 'Page') => ({
  accountUuid: page === null ? null : 'ada',
  url: page === null ? null : `${SITE}/${page}`,
  title,
  ts,
});
const memoryOf = (given: Partial<GuessMemoryEntry> = {}): GuessMemoryEntry => ({
  accountUuid: 'ada',
  suggestionId: 'sug-wb-2026-03-05-1',
  keys: [{ key: 'title:x:secret plan', weight: 1, label: 'Secret plan' }],
  projectId: '7',
  projectName: null,
  taskId: null,
  taskName: null,
  at: NOON,
  ...given,
});

describe('with the clock at noon', () => {
  beforeEach(() => vi.useFakeTimers({ now: NOON, toFake: ['Date'] }));
  afterEach(() => vi.useRealTimers());

  it('records each page once, in the order of time', async () => {
    const store = openGuesses();
    store.recordVisit(show('tasks/1', NOON - 100, 'First'));
    store.recordVisit(show('tasks/1', NOON - 90, 'Better'));
    store.recordVisit(show('home', NOON - 50));
    store.recordVisit(show(null, NOON - 40));
    store.recordVisit(show('projects/2', NOON - 60));
    const visits = store.getVisits(NOON - 55, NOON);
    expect(
      visits.map(({ ts, taskId, projectId, title }) => [NOON - ts, taskId, projectId, title]),
    ).toEqual([
      [100, '1', null, 'Better'],
      [50, undefined, undefined, undefined],
      [50, null, '2', 'Page'],
    ]);
    expect(store.getVisits(NOON - 200, NOON - 70)).toHaveLength(1);
    await store.flush();
    expect(openGuesses().getVisits(NOON - 55, NOON)).toEqual(visits);
  });

  it('remembers what changed', () => {
    const store = openGuesses();
    const moved = memoryOf({ projectId: '8', at: NOON + 5 });
    expect(store.remember([memoryOf(), memoryOf({ suggestionId: '' })])).toBe(1);
    expect(store.remember([memoryOf({ at: NOON + 5 })])).toBe(0);
    expect(store.remember([memoryOf({ taskId: '9', at: NOON + 5 })])).toBe(1);
    expect(store.getMemory('ada')).toMatchObject([{ taskId: '9', at: NOON }]);
    store.remember([moved]);
    expect(store.getMemory('ada')).toEqual([moved]);
  });

  it('keeps remembered work of which the file holds a part broken', async () => {
    const [entry, lost] = [memoryOf(), memoryOf({ suggestionId: 'other' })];
    const memory = [
      { ...entry, keys: [null, ...entry.keys] },
      { ...lost, keys: null },
    ];
    await writeFile(path, JSON.stringify({ memory }));
    expect(openGuesses().getMemory('ada')).toEqual([entry, { ...lost, keys: [] }]);
  });

  it('lets go of the oldest', async () => {
    const memory = Array.from({ length: 400 }, (_, index) =>
      memoryOf({ suggestionId: `${index}`, at: NOON - index }),
    );
    const month = 30 * 86_400_000;
    const visits = [{ ts: NOON - month - 1 }, { ts: NOON - month }];
    await writeFile(path, JSON.stringify({ version: 1, memory, visits, backfilled: 'ada' }));
    const store = openGuesses();
    expect(
      store
        .getMemory('ada')
        .map(({ at }) => at)
        .at(-1),
    ).toBe(NOON - 299);
    expect(store.getVisits(0, NOON)).toHaveLength(1);
    expect(store.isBackfilled('ada')).toBe(false);
  });

  it('leaves nothing of a forgotten day anywhere', async () => {
    await writeFile(path, '{"visits":[{"title":"Secret plan"');
    const store = openGuesses();
    store.recordVisit(show('tasks/1', NOON, 'Secret plan'));
    store.remember([memoryOf(), memoryOf({ suggestionId: 'sug-wb-2026-03-04-1', projectId: '8' })]);
    await store.flush();
    expect(await readdir(folder)).toHaveLength(2);
    const day = [new Date(2026, 2, 5).getTime(), new Date(2026, 2, 6).getTime()] as const;
    expect(await store.forgetVisits('bob', ...day)).toBe(0);
    expect(await store.forgetVisits('ada', ...day)).toBe(1);
    expect(await readdir(folder)).toEqual(['store.json']);
    expect(openGuesses().getVisits(0, NOON)).toEqual([{ ts: NOON }]);
    expect(
      openGuesses()
        .getMemory('ada')
        .map(({ projectId }) => projectId),
    ).toEqual(['8']);
  });

  it('follows accounts that move and go', async () => {
    const store = openGuesses();
    store.recordVisit(show('tasks/1', NOON));
    store.remember([memoryOf()]);
    store.markBackfilled('ada');
    store.moveAccount('ada', 'bob');
    expect([store.getMemory('bob').length, store.isBackfilled('ada')]).toEqual([1, false]);
    store.deleteAccount('bob');
    expect([store.getMemory('bob'), store.getVisits(0, NOON)]).toEqual([[], [{ ts: NOON }]]);
    await store.clear();
    expect(JSON.parse(await readFile(path, 'utf8'))).toEqual({
      version: 1,
      visits: [],
      memory: [],
      backfilled: [],
    });
  });
});

it('writes some time after a change, and tells when a day may not be forgotten', async () => {
  const store = openGuesses();
  store.recordVisit(show('tasks/1', Date.now()));
  await vi.waitFor(() => stat(path));
  await mkdir(`${path}.tmp`);
  await expect(store.forgetVisits('ada', 0, Infinity)).rejects.toThrow();
  await rmdir(`${path}.tmp`);
  await store.flush();
  expect(await readFile(path, 'utf8')).not.toContain('"ada"');
});
