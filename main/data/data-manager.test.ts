import { mkdtemp, readFile, rm, writeFile } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';

import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest';

import type { NewAccount } from '@common/accounts/records';
import type { SettingsFields } from '@common/settings/records';
import type { ManualMergeRange, SuggestedLogState } from '@common/time-assistant/records/edits';
import type { TimerEdit } from '@common/timers/records';

import { DataManager } from './data-manager';

let folder: string;
let data: DataManager;

const DAY = '2026-03-10';
const at = (hour: number, day = DAY): number =>
  new Date(`${day}T${String(hour).padStart(2, '0')}:00:00`).getTime();

const site: NewAccount['account'] = {
  installation: { id: 1, name: 'Acme', url: '', apiEndPoint: '', region: 'EU', code: '' },
  user: { id: 1, firstName: 'Ada', lastName: 'Fox', email: '', avatar: '' },
  EU: true,
};

const log = vi.fn();

async function openManager(): Promise<DataManager> {
  const manager = new DataManager(join(folder, 'data'), log);
  await manager.open();
  await manager.quiesce();
  return manager;
}

const linesOf = async (): Promise<string[]> =>
  (await readFile(join(folder, 'data', 'timer.db'), 'utf8')).trim().split('\n');

beforeEach(async () => {
  folder = await mkdtemp(join(tmpdir(), 'data-manager-'));
  data = await openManager();
});
afterEach(async () => {
  vi.restoreAllMocks();
  await rm(folder, { recursive: true, force: true });
});

describe('accounts and timers', () => {
  it('edit only what is given, and answer null for an unknown account', async () => {
    const account = await data.addAccount({ uuid: 'u1', account: site });
    const extra = { dateFormat: 'd.m.y' };
    expect(await data.editAccount({ _id: account._id, extra })).toEqual({ ...account, extra });
    expect(await data.editAccount({ _id: 'unknown', extra })).toBeNull();
    expect(await data.getAccounts()).toHaveLength(1);
  });

  it('have every part that the app reads, also where an older version stored none', async () => {
    await data.db.insert([{ type: 'account', uuid: 'u1' }]);
    await data.db.insert([{ type: 'account', uuid: 'u2', account: { installation: { id: 7 } } }]);
    const installation = { name: '', url: '', apiEndPoint: '', region: 'US', code: '' };
    expect((await data.getAccounts({ uuid: 'u1' }))[0]?.account).toMatchObject({
      installation: { ...installation, id: '' },
      user: { id: '', firstName: '', avatar: '' },
    });
    expect((await data.getAccounts({ uuid: 'u2' }))[0]?.account).toMatchObject({
      installation: { ...installation, id: 7 },
    });
  });

  it('are apart: a query reaches only its own type', async () => {
    const account = await data.addAccount({ uuid: 'u1', account: site });
    expect(await data.loadTimers({ type: 'account' })).toEqual([]);
    expect(await data.editTimer({ _id: account._id, name: 'x' })).toBe(0);
  });

  it('save empties the fields that a timer lacks, but leaves its sync as it is', async () => {
    await data.addTimer({ _id: '1', name: 'Old', task: 'T', isSynced: true, lumivaneTimerId: 7 });
    await data.saveTimers([
      { _id: '1', name: 'New', hasOwnTask: true },
      { _id: 'unknown', name: 'Nobody' },
    ]);
    expect(await data.loadTimers()).toEqual([
      {
        ...{ _id: '1', type: 'timer', name: 'New' },
        ...{ isSynced: true, lumivaneTimerId: 7, hasOwnTask: true },
      },
    ]);
  });

  it('save every timer that can be saved and then report the first error', async () => {
    await data.addTimer({ _id: '1' });
    await data.addTimer({ _id: '2' });
    const circular: Record<string, unknown> = {};
    circular['self'] = circular;
    const broken = { _id: '1', description: circular } as unknown as TimerEdit;
    await expect(data.saveTimers([broken, { _id: '2', name: 'Two' }])).rejects.toThrow('circular');
    expect(log).toHaveBeenCalledWith('ERROR', 'Error saving timer', expect.anything());
    expect(await data.loadTimers({ name: 'Two' })).toHaveLength(1);
  });

  it('delete needs an id', async () => {
    await data.addTimer({ _id: '1' });
    expect(await data.deleteById('1')).toBe(1);
    expect(await data.deleteById('1')).toBe(0);
    await expect(data.deleteById('')).rejects.toThrow('No ID provided');
  });
});

describe('the settings document', () => {
  it('stays the only one, also when two windows make it at once', async () => {
    const fields: Partial<SettingsFields> = { volume: 1 };
    const [one, two] = await Promise.all([data.createSettings(fields), data.createSettings()]);
    expect(one).toEqual(two);
    expect(one).toMatchObject({ volume: 1, type: 'settings' });
    expect(one.columns?.filter(({ visible }) => visible).map(({ name }) => name)).toEqual([
      'name',
      'project',
      'tasklist',
      'task',
      'company',
      'time',
    ]);
    const saved = await data.saveSettings({ theme: 'dark' });
    expect(saved).toEqual({ ...one, theme: 'dark' });
  });

  it('takes a patch by id, its dotted keys one nested field at a time', async () => {
    const notify = { start: true, idle: true, long: true, delete: true };
    const { _id } = await data.createSettings({ notify });
    expect(await data.saveSettings({ id: _id, 'notify.start': false })).toMatchObject({
      notify: { ...notify, start: false },
    });
    expect(await data.saveSettings({ _id: 'unknown', theme: 'dark' })).not.toHaveProperty('theme');
    await expect(data.saveSettings(null)).rejects.toThrow('No settings provided');
  });

  it('is made from the first patch when there is none', async () => {
    const settings = await data.saveSettings({ 'notify.start': false });
    expect(settings).toMatchObject({ notify: { start: false }, columns: expect.any(Array) });
  });
});

describe('edits of a day', () => {
  it('keep each boundary once, in order, and write only changes', async () => {
    await Promise.all([3, 1, 2, 1].map((time) => data.addManualBlockBoundary(DAY, 'u1', time)));
    expect(await data.getManualBlockBoundaries(DAY, 'u1')).toEqual([1, 2, 3]);
    const before = await linesOf();
    expect(await data.addManualBlockBoundary(DAY, 'u1', 2)).toEqual([1, 2, 3]);
    expect(await data.removeManualBlockBoundary(DAY, 'u1', 9)).toEqual([1, 2, 3]);
    expect(await linesOf()).toEqual(before);
    expect(await data.removeManualBlockBoundary(DAY, 'u1', 2)).toEqual([1, 3]);
    expect(await data.getManualBlockBoundaries(DAY, null)).toEqual([]);
  });

  it.each([
    { added: [20, 30], ranges: ['10-20', '20-30', '40-50'], why: 'touching is no overlap' },
    { added: [15, 45], ranges: ['10-45', '40-50'], why: 'the first overlapped range widens' },
    { added: [10, 20], ranges: ['10-20', '40-50'], why: 'the same range is there already' },
    { added: [10, 30], ranges: ['10-30', '40-50'], why: 'the same start can end later' },
    { added: [1, 5], ranges: ['1-5', '10-20', '40-50'], why: 'ranges are in order' },
  ])(
    'merge $added into the stored ranges: $why',
    async ({ added: [start = 0, end = 0], ranges }) => {
      await data.addManualBlockMerge(DAY, 'u1', 10, 20);
      await data.addManualBlockMerge(DAY, 'u1', 40, 50);
      const stored = await data.addManualBlockMerge(DAY, 'u1', start, end);
      expect(stored.map((range) => `${range.startTime}-${range.endTime}`)).toEqual(ranges);
    },
  );

  it('replace the merges that a span overlaps', async () => {
    await data.addManualBlockMerge(DAY, 'u1', 10, 20);
    await data.addManualBlockMerge(DAY, 'u1', 40, 50);
    const replacement = { startTime: 12, endTime: 14, createdAt: 1 };
    expect(await data.replaceManualBlockMergesWithin(DAY, 'u1', 15, 40, [replacement])).toEqual([
      replacement,
      expect.objectContaining({ startTime: 40 }),
    ]);
  });

  it('leave out a merge that the file holds broken', async () => {
    const broken = null as unknown as ManualMergeRange;
    await data.replaceManualBlockMergesWithin(DAY, 'u1', 10, 20, [broken]);
    await data.addManualBlockMerge(DAY, 'u1', 10, 20);
    expect(await data.getManualBlockMerges(DAY, 'u1')).toMatchObject([{ startTime: 10 }]);
  });

  it('keep one suggestion state for each id and account', async () => {
    const state: SuggestedLogState = { id: 's', accountUuid: null, date: DAY, startTime: at(9) };
    await data.upsertSuggestedLogState(state);
    await data.upsertSuggestedLogState({ ...state, status: 'logged' });
    await data.upsertSuggestedLogState({ ...state, accountUuid: 'u1', startTime: at(8) });
    const states = await data.getSuggestedLogs({ date: DAY });
    expect(states.map(({ accountUuid, status }) => [accountUuid, status])).toEqual([
      ['u1', undefined],
      [null, 'logged'],
    ]);
    await expect(data.upsertSuggestedLogState({ id: 's' } as SuggestedLogState)).rejects.toThrow(
      'A suggestion state needs an id and an accountUuid',
    );
    await expect(data.clearSuggestedLogStates({ id: 's' })).rejects.toThrow('needs an accountUuid');
    expect(await data.clearSuggestedLogStates({ id: 's', accountUuid: null })).toBe(1);
  });

  it('move the stamps of the days that they touch, and no others', async () => {
    const state: SuggestedLogState = { id: 's', accountUuid: 'u1', date: '2026-03-09' };
    await data.upsertSuggestedLogState(state);
    const stamps = (): string[] =>
      ['2026-03-09', DAY, '2026-03-11'].map((day) => data.timeAssistantDayStamp(day));
    expect(stamps()).toEqual(['0.1', '0.0', '0.0']);
    await data.upsertSuggestedLogState({ ...state, date: DAY });
    expect(stamps()).toEqual(['0.2', '0.1', '0.0']);
    await data.addRawEvents([{ date: '2026-03-11' }]);
    expect(stamps()).toEqual(['0.2', '0.1', '0.1']);
    await data.moveAccountData('u1', 'u2');
    expect(stamps()).toEqual(['1.0', '1.0', '1.0']);
  });

  it('get the day of their time once, after an update from a version that mixed them up', async () => {
    await data.upsertSuggestedLogState({
      id: 's',
      accountUuid: 'u1',
      date: '2026-01-01',
      startTime: at(9),
    });
    const day = async (): Promise<unknown> => (await data.getSuggestedLogs())[0]?.date;

    await data.db.remove({ type: 'meta' });
    data = await openManager();
    expect(await day()).toBe(DAY);
    await data.upsertSuggestedLogState({ id: 's', accountUuid: 'u1', date: '2026-01-01' });
    data = await openManager();
    expect(await day()).toBe('2026-01-01');
  });
});

describe('recorded activity', () => {
  const event = (
    _id: string,
    ts: number,
    more = {},
  ): Record<string, unknown> & { _id: string } => ({
    _id,
    type: 'rawEvent',
    date: DAY,
    ts,
    appName: 'Editor',
    ...more,
  });

  it('is read from both places, once each and in order', async () => {
    await data.addRawEvents([event('b', 2), event('a', 2)]);
    await data.db.insert([event('a', 2), event('old', 1), event('blank', 1, { appName: '' })]);
    await data.cleanBlankAppEvents();
    expect((await data.getRawEvents({ date: DAY })).map(({ _id }) => _id)).toEqual([
      'old',
      'a',
      'b',
    ]);
  });

  it('gets its ids before it is stored, so that a second try adds nothing', async () => {
    const batch = [{ date: DAY, appName: 'Editor' }];
    await data.addRawEvents(batch);
    await data.addRawEvents(batch);
    expect(await data.getRawEvents()).toHaveLength(1);
  });

  it('is kept for the retention time', async () => {
    await data.db.insert([event('old', 1, { date: '2026-01-01' }), event('new', 2)]);
    await data.addRawEvents([event('older', 1, { date: '2025-12-31' }), event('newer', 3)]);
    expect(await data.deleteOldRawEvents('NaN-NaN-NaN')).toBe(0);
    expect(await data.deleteOldRawEvents(DAY)).toBe(2);
    expect((await data.getRawEvents()).map(({ _id }) => _id)).toEqual(['new', 'newer']);
  });

  it('names the recent apps by their latest event', async () => {
    const today = new Date();
    const dayOf = (back: number): { date: string; ts: number } => {
      const time = new Date(today.getFullYear(), today.getMonth(), today.getDate() - back, 0, 1);
      return { date: time.toLocaleDateString('sv'), ts: time.getTime() };
    };
    await data.addRawEvents([
      { ...dayOf(0), appName: 'Editor', processPath: 'C:\\new\\editor2.exe' },
      { ...dayOf(1), appName: ' Editor ', processPath: '/old/editor' },
      { ...dayOf(1), appName: 'Mail' },
      { ...dayOf(1), appName: 7 as never },
      { ...dayOf(8), appName: 'Forgotten' },
    ]);
    const apps = [
      { appName: 'Editor', exeName: 'editor2.exe', lastSeen: dayOf(0).ts },
      { appName: 'Mail', exeName: null, lastSeen: dayOf(1).ts },
    ];
    expect(await data.getRecentApps()).toEqual(apps);
    expect(await data.getRecentApps()).toEqual(apps);
    await data.addRawEvents([{ ...dayOf(2), appName: 'Chat' }]);
    expect(await data.getRecentApps()).toHaveLength(3);
  });

  it('is moved once a run, and again after everything was cleared underneath the move', async () => {
    await data.db.insert([event('old', 1)]);
    let clearing: Promise<number> | undefined;
    const afterStep = (): void => {
      clearing ??= data.clearAllTimeAssistantData();
    };
    const move = data.ensureRawEventsMigrated({ afterStep });
    expect(await move).toMatchObject({ status: 'superseded' });
    expect(await clearing).toBe(1);
    expect(await data.getRawEvents()).toEqual([]);

    const next = await data.ensureRawEventsMigrated();
    expect(next).toMatchObject({ status: 'done', moved: 0 });
    expect(await data.ensureRawEventsMigrated()).toBe(next);
  });

  it('goes with all other Time Assistant data, and nothing else does', async () => {
    await data.addRawEvents([event('a', 1)]);
    await data.db.insert([event('a', 1), event('b', 1), { type: 'approvedLog' }]);
    await data.addTimer({ _id: '1' });
    await data.upsertAppInfo('Editor', { icon: null });
    await data.upsertCalendarEventState({ id: 'c', accountUuid: 'u1' });
    expect(await data.clearAllTimeAssistantData()).toBe(4);
    const types = (await data.exportAll()).map(({ type }) => type);
    expect(types.filter((type) => type !== 'meta').sort()).toEqual([
      'timeAssistantAppInfo',
      'timer',
    ]);
  });
});

describe('the data of one account', () => {
  beforeEach(async () => {
    const carrying = { uuidsToCarryFrom: ['own-old'] };
    await data.addAccount({ uuid: 'own', account: site, ...carrying });
    await data.addAccount({ uuid: 'other', account: site, uuidsToCarryFrom: ['other-old'] });
  });

  it('goes from a day under all its ids, but not what is logged or belongs to another', async () => {
    const ids = ['own', 'own-old', 'other', 'other-old', null];
    await data.addRawEvents(ids.map((accountUuid) => ({ date: DAY, accountUuid })));
    for (const accountUuid of ['own', 'own-old', 'other-old']) {
      await data.upsertSuggestedLogState({ id: 'open', accountUuid, date: DAY });
      await data.upsertSuggestedLogState({ id: 'logged', accountUuid, date: DAY, timeLogId: 5 });
      await data.upsertSuggestedLogState({ id: 'dayless', accountUuid, startTime: at(12) });
    }
    // A part of a split, whose id doesn't tell its day.
    const target = { projectId: '1', projectName: null, taskId: null, taskName: null };
    const keys = [{ key: 'title:code:#', weight: 1, label: 'Secret plan' }];
    const part = { accountUuid: 'own', suggestionId: 'open', keys, ...target, at: at(12) };
    data.projectGuess.remember([part]);
    const counts = {
      date: DAY,
      events: 3,
      otherAccountEvents: 2,
      suggestions: 4,
      loggedKept: 2,
    };
    expect(await data.previewDayDeletion(DAY, 'own')).toEqual(counts);
    expect(await data.deleteTimeAssistantDay(DAY, 'own')).toEqual({ ...counts, visits: 0 });
    expect(await data.getRawEvents()).toHaveLength(2);
    expect(await data.getSuggestedLogs()).toHaveLength(5);
    expect(data.projectGuess.getMemory('own')).toEqual([]);
  });

  it.each([
    { day: '10.03.2026', account: 'own', error: 'Not a day: 10.03.2026' },
    { day: DAY, account: '', error: 'Deleting a day needs an account' },
    { day: DAY, account: 'own-old', error: 'Deleting a day needs an account that exists' },
  ])('stays on "$error"', async ({ day, account, error }) => {
    await expect(data.previewDayDeletion(day, account)).rejects.toThrow(error);
    await expect(data.deleteTimeAssistantDay(day, account)).rejects.toThrow(error);
  });

  it('is deleted only when no stored account answers to the id', async () => {
    for (const accountUuid of ['own-old', 'gone']) {
      await data.upsertSuggestedLogState({ id: 's', accountUuid, date: DAY });
      await data.upsertCalendarEventState({ id: 'c', accountUuid });
    }
    expect(await data.deleteAccountTimeAssistantData('own-old')).toBe(0);
    expect(await data.deleteAccountTimeAssistantData('')).toBe(0);
    expect(await data.deleteAccountTimeAssistantData('gone')).toBe(2);
  });

  it('moves to a new id, and a second move changes nothing', async () => {
    await data.addTimer({ _id: '1', uuid: 'old' });
    await data.createSettings({ lastSelectedAccountUuid: 'old' });
    await data.upsertSuggestedLogState({ id: 's', accountUuid: 'old', date: DAY });
    await data.addManualBlockBoundary(DAY, 'old', 1);
    await data.addManualBlockBoundary(DAY, 'old', 2);
    await data.addManualBlockBoundary(DAY, 'new', 2);
    await data.addManualBlockBoundary('2026-03-11', 'old', 7);
    await data.db.insert([{ type: 'rawEvent', accountUuid: 'old' }]);

    for (let move = 0; move < 2; move += 1) {
      await data.moveAccountData('old', 'new');
      expect(await data.loadTimers({ uuid: 'new' })).toHaveLength(1);
      expect(await data.loadSettings()).toMatchObject({ lastSelectedAccountUuid: 'new' });
      expect(await data.getSuggestedLogs({ accountUuid: 'new' })).toHaveLength(1);
      expect(await data.getManualBlockBoundaries(DAY, 'new')).toEqual([2, 1]);
      expect(await data.getManualBlockBoundaries('2026-03-11', 'new')).toEqual([7]);
      expect((await data.db.find({ accountUuid: 'old' })).map(({ type }) => type)).toEqual([
        'rawEvent',
      ]);
    }
  });
});

it('leaves a damaged database alone and answers every operation with the reason', async () => {
  const file = join(folder, 'data', 'timer.db');
  await writeFile(file, 'not a database\n');
  const damaged = new DataManager(join(folder, 'data'), log);
  expect(await damaged.open()).toBe(false);
  expect(log).toHaveBeenCalledWith('ERROR', 'Database load error', expect.anything());
  await expect(damaged.loadSettings()).rejects.toThrow("can't be read");
  await expect(damaged.createSettings()).rejects.toThrow("can't be read");
  expect(await readFile(file, 'utf8')).toBe('not a database\n');
});
