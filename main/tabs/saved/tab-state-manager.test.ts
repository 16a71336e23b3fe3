import type { AccountRecord } from '@common/accounts/records';
import type { SavedTab, TabState, TabToSave } from '@common/tabs/records';
import { mkdirSync, mkdtempSync, readdirSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest';
import { TabStateManager } from './tab-state-manager';

let folder: string;
let isQuitting: boolean;
const log = vi.fn();

beforeEach(() => {
  folder = mkdtempSync(join(tmpdir(), 'tab-state-'));
  isQuitting = false;
  log.mockClear();
  vi.useFakeTimers();
});
afterEach(() => {
  vi.useRealTimers();
  rmSync(folder, { recursive: true, force: true });
});

/** Each is a start of the app on the same folder. */
const start = (): TabStateManager =>
  new TabStateManager({ folder, log, isQuitting: () => isQuitting });

const fileText = (name = 'tab-state.json'): string => readFileSync(join(folder, name), 'utf8');
const onDisk = (name?: string): Record<string, TabState> => JSON.parse(fileText(name));
const putOnDisk = (states: unknown, name = 'tab-state.json'): void =>
  writeFileSync(join(folder, name), typeof states === 'string' ? states : JSON.stringify(states));

const siteOf = (account: string): string => `https://${account}.lumivane.example/`;

function tab(id: string, accountUuid = 'acme', more: Partial<TabToSave> = {}): TabToSave {
  return {
    id,
    url: `${siteOf(accountUuid)}app/tasks/${id}`,
    title: id,
    isHomeTab: false,
    projectColor: null,
    type: null,
    accountUuid,
    ...more,
  };
}
const home = (accountUuid = 'acme', more: Partial<TabToSave> = {}): TabToSave =>
  tab('home', accountUuid, { url: siteOf(accountUuid), isHomeTab: true, ...more });
const pin = (id: string, accountUuid: string): TabToSave => tab(id, accountUuid, { pinned: true });

const idsOf = (state: TabState | null): string[] | undefined => state?.tabs.map(({ id }) => id);

describe('the tabs of an account', () => {
  it('come back after a restart, pins of other accounts where they stood', () => {
    const tabs = start();
    tabs.saveAccountTabState('north', [home('north'), tab('n', 'north')], 'n');
    const named = tab('a', 'acme', { customTitle: ` ${'x'.repeat(150)}`, projectColor: '#ff0000' });
    tabs.saveAccountTabState('acme', [home(), pin('p', 'north'), named], 'a');
    tabs.flushSync();

    expect(onDisk().acme).toMatchObject({
      tabs: [
        { id: 'home', order: 0 },
        { id: 'a', order: 1, customTitle: 'x'.repeat(100), projectColor: '#ff0000' },
      ],
      activeTabId: 'a',
      pinSlots: { p: 1 },
    });
    expect(onDisk().north?.tabs.at(-1)).toMatchObject({ id: 'p', pinned: true, order: 2 });

    const next = start();
    expect(idsOf(next.getAccountTabState('acme'))).toEqual(['home', 'p', 'a']);
    expect(idsOf(next.getAccountTabState('north'))).toEqual(['home', 'n', 'p']);
    expect(next.getAccountTabState('new')).toMatchObject({
      tabs: [{ id: 'p' }],
      activeTabId: null,
    });
  });

  it('keep their last page while they are on one that signs in or out', () => {
    const tabs = start();
    const login = `${siteOf('acme')}launchpad/login?continue=x`;
    const signingIn = (id: string, pinned = false) => tab(id, 'acme', { url: login, pinned });
    tabs.saveAccountTabState('acme', [home(), tab('a'), pin('p', 'acme')], 'a');
    tabs.saveAccountTabState(
      'acme',
      [home(), signingIn('a'), signingIn('p', true), signingIn('new')],
      'a',
    );
    const { tabs: saved = [] } = tabs.getAccountTabState('acme') ?? {};
    expect(saved.map(({ url }) => url)).toEqual([home().url, tab('a').url, tab('p').url]);
  });

  it('stay as they were when nothing of what the strip shows can be saved', () => {
    const tabs = start();
    tabs.saveAccountTabState('acme', [home(), tab('a')], 'a');
    tabs.saveAccountTabState('acme', [tab('x', 'acme', { url: '' }), pin('p', 'north')], 'x');
    expect(idsOf(tabs.getAccountTabState('acme'))).toEqual(['home', 'a', 'p']);
  });

  it('get a Home tab once', () => {
    const tabs = start();
    tabs.saveAccountTabState('acme', [pin('p', 'north')], null);
    for (const title of ['North', 'Again']) {
      tabs.ensureAccountHome('north', { url: siteOf('north'), title });
    }
    expect(tabs.getAccountTabState('north')).toMatchObject({
      tabs: [
        { id: 'home', title: 'North', order: 0 },
        { id: 'p', order: 1 },
      ],
      activeTabId: 'home',
    });
  });

  it('take a pin back, and forget a closed one', () => {
    const tabs = start();
    tabs.saveAccountTabState('acme', [home(), pin('p', 'north'), pin('q', 'north')], null);
    const { id, title, url, projectColor } = tab('p', 'north');
    tabs.returnTabToOwner({
      id,
      title,
      url,
      projectColor,
      customTitle: null,
      accountUuid: 'north',
    });
    expect(onDisk().north?.tabs[0]).not.toHaveProperty('pinned');
    expect(idsOf(tabs.getAccountTabState('acme'))).toEqual(['home', 'q']);
    tabs.forgetPinnedTab('q', 'north');
    expect(idsOf(tabs.getAccountTabState('acme'))).toEqual(['home']);
    expect(idsOf(tabs.getAccountTabState('north'))).toEqual(['p']);
  });
});

describe('an account', () => {
  it('that is deleted leaves nothing behind, and its pages save no more', () => {
    const tabs = start();
    tabs.saveAccountTabState('north', [home('north'), tab('n', 'north')], 'n');
    tabs.saveAccountTabState('acme', [home(), pin('p', 'north'), tab('a')], 'a');
    tabs.flushSync();
    tabs.clearAccountTabState('north');
    for (const name of ['tab-state.json', 'tab-state.json.bak']) {
      expect(fileText(name)).not.toMatch(/north|"p"/);
      expect(idsOf(onDisk(name).acme ?? null)).toEqual(['home', 'a']);
    }
    tabs.saveAccountTabState('north', [home('north')], null);
    tabs.saveAccountTabState('acme', [home(), pin('p', 'north')], null);
    tabs.flushSync();
    expect(fileText()).not.toMatch(/north|"p"/);
  });

  it.each([
    ['that holds nothing', [], ['home', 'a']],
    ['that holds a lone Home tab', [home('new')], ['home', 'a']],
    ['that holds more', [home('new'), tab('n', 'new')], ['home', 'n']],
  ])('moves its tabs to a new id %s', (_what, present, ids) => {
    const tabs = start();
    tabs.saveAccountTabState('old', [home('old'), tab('a', 'old')], 'a');
    tabs.saveAccountTabState('new', present, null);
    tabs.moveAccountEntry('old', 'new');
    tabs.accountIdChanged('old', 'new');
    expect(Object.keys(onDisk())).toEqual(['new']);
    expect(idsOf(tabs.getAccountTabState('new'))).toEqual(ids);
    expect(fileText()).not.toContain('"old"');

    // The strip learns of the new id later.
    tabs.saveAccountTabState('new', [home('old'), tab('late', 'old', { pinned: true })], null);
    const late = { id: 'late', accountUuid: 'new' };
    expect(tabs.getAccountTabState('new')?.tabs.at(-1)).toMatchObject(late);
  });
});

describe('older files', () => {
  const account = (uuid: string, name: string, site = uuid) =>
    ({ uuid, account: { installation: { name, url: siteOf(site) } } }) as AccountRecord;
  const entry = (...tabs: TabToSave[]) => ({ tabs, activeTabId: null, lastUpdated: '' });

  it('give the tabs kept under the name of a site to its account', () => {
    const assistant = tab('t', 'Acme', { type: 'time-assistant', url: 'lvdesk://time-assistant' });
    const inNorth = { accountUuid: 'Acme' };
    putOnDisk({
      Gone: entry(tab('g', 'gone')),
      Renamed: entry(tab('r', 'south')),
      Acme: entry(home('north', inNorth), tab('a', 'acme'), tab('n', 'north', inNorth), assistant),
      South: entry(tab('s', 'south')),
    });
    const accounts = [account('acme', 'Acme'), account('north', 'Acme'), account('south', 'South')];
    const tabs = start();
    expect(tabs.migrateToAccountIds(accounts)).toEqual({ moved: 2, dropped: 2 });
    expect(Object.keys(onDisk()).sort()).toEqual(['north', 'south']);
    expect(onDisk().north?.tabs.map(({ id, accountUuid }) => `${id} ${accountUuid}`)).toEqual([
      'home north',
      'n north',
      't north',
    ]);
    expect(idsOf(onDisk().south ?? null)).toEqual(['s']);
  });

  it('stay as they are while it is not known whose they are', async () => {
    putOnDisk({ Acme: entry(tab('a')) });
    for (const accounts of [[], [account('acme', 'Acme'), account('', 'Acme')]]) {
      const tabs = start();
      expect(tabs.migrateToAccountIds(accounts)).toEqual({ moved: 0, dropped: 0 });
      await tabs.repairTabOwners(accounts, () => Promise.resolve(true));
      expect(onDisk()).toEqual({ Acme: entry(tab('a')) });
    }
  });

  it('leave the tabs of an account that may only be out of sight to it', async () => {
    const unseen = '0f8e2a4c-51d7-4b6e-9c3a-7e12d4f5a680';
    const pinnedHome = home(unseen, { pinned: true, id: 'h' });
    putOnDisk({
      acme: entry(home('acme'), tab('a', unseen), pinnedHome),
      [unseen]: entry(tab('u')),
    });
    const tabs = start();
    const accounts = [account('acme', 'Acme')];
    expect(tabs.migrateToAccountIds(accounts)).toEqual({ moved: 0, dropped: 0 });
    await tabs.repairTabOwners(accounts, () => Promise.resolve(false));
    expect(Object.keys(onDisk())).toEqual(['acme', unseen]);
    const owners = onDisk().acme?.tabs.map(({ id, accountUuid }) => `${id} ${accountUuid}`);
    expect(owners).toEqual(['home acme', `a ${unseen}`, `h ${unseen}`]);
  });

  it('are rid of lost owners and of pinned Home tabs', async () => {
    putOnDisk({
      acme: {
        ...entry(
          home('north', { pinned: true }),
          tab('a', 'gone'),
          home('acme', { id: '17' }),
          home('acme', { id: '18', pinned: true }),
        ),
        pinSlots: { home: 2 },
      },
      north: entry(tab('n', 'north')),
    });
    const tabs = start();
    const accounts = [account('acme', 'Acme'), account('north', 'North')];
    await tabs.repairTabOwners(accounts, () => Promise.resolve(true));
    const list = (uuid: string): string[] | undefined =>
      start()
        .getAccountTabState(uuid)
        ?.tabs.map((saved: SavedTab) => `${saved.id} ${saved.accountUuid}`);
    expect(list('acme')).toEqual(['17 acme', 'a acme', 'pinned-root-north north', '18 acme']);
    expect(list('north')).toEqual(['home north', 'n north', 'pinned-root-north north', '18 acme']);
  });
});

describe('the file', () => {
  const save = (tabs: TabStateManager, id: string): void =>
    tabs.saveAccountTabState('acme', [home(), tab(id)], id);

  it('is written once for a burst of changes, and at once when the app quits', () => {
    const tabs = start();
    save(tabs, 'a');
    vi.advanceTimersByTime(1500);
    save(tabs, 'b');
    vi.advanceTimersByTime(1999);
    expect(fileText).toThrow('ENOENT');
    vi.advanceTimersByTime(1);
    expect(fileText()).toContain('"b"');

    save(tabs, 'c');
    isQuitting = true;
    tabs.flushSync();
    expect(fileText()).toContain('"c"');
    save(tabs, 'd');
    expect(fileText()).toContain('"d"');
    putOnDisk('{"restored": {}}');
    vi.advanceTimersByTime(10_000);
    tabs.finish();
    expect(fileText()).toBe('{"restored": {}}');
  });

  it('is not touched before somebody asks for the tabs: a restore may still replace it', () => {
    const tabs = start();
    tabs.flushSync();
    putOnDisk({ acme: { tabs: [home(), tab('restored')], activeTabId: null } });
    expect(idsOf(tabs.getAccountTabState('acme'))).toEqual(['home', 'restored']);
  });

  it('comes from its backup when it is damaged, and leaves the backup whole', () => {
    const tabs = start();
    save(tabs, 'a');
    tabs.flushSync();
    save(tabs, 'b');
    tabs.flushSync();
    const damaged = '{"acme": {"tabs": [';
    putOnDisk(damaged);

    const next = start();
    expect(idsOf(next.getAccountTabState('acme'))).toEqual(['home', 'a']);
    next.flushSync();
    expect(idsOf(onDisk('tab-state.json.bak').acme ?? null)).toEqual(['home', 'a']);
    expect(idsOf(onDisk().acme ?? null)).toEqual(['home', 'a']);

    // Somebody may still mend it, until an account is to leave nothing.
    const unread = (): string[] =>
      readdirSync(folder).filter((name) => name.startsWith('tab-state.json.unreadable-'));
    expect(unread().map((name) => readFileSync(join(folder, name), 'utf8'))).toEqual([damaged]);
    next.clearAccountTabState('other');
    expect(unread()).toEqual([]);
  });

  it('is never emptied by the way', () => {
    putOnDisk({ acme: { tabs: [tab('a')] } });
    const tabs = start();
    tabs.forgetPinnedTab('a', 'acme');
    tabs.flushSync();
    expect(idsOf(onDisk().acme ?? null)).toEqual(['a']);
    tabs.clearAllTabStates();
    expect([onDisk(), onDisk('tab-state.json.bak')]).toEqual([{}, {}]);
  });

  it('is written by the next change when the disk refused it', () => {
    const tabs = start();
    save(tabs, 'a');
    mkdirSync(join(folder, 'tab-state.json', 'in the way'), { recursive: true });
    tabs.flushSync();
    expect(log).toHaveBeenCalledWith('ERROR', 'Error saving tab state', expect.anything());
    rmSync(join(folder, 'tab-state.json'), { recursive: true });
    tabs.flushSync();
    expect(idsOf(start().getAccountTabState('acme'))).toEqual(['home', 'a']);
  });
});
