import type { SavedTab, TabToSave } from '@common/tabs/records';
import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterEach, beforeEach, expect, it } from 'vitest';
import type { TabWindowParts } from '../parts';
import { unloadedPlaceholder } from '../state';
import { addTestTab, createTestParts } from '../testing';
import { TabStateManager } from './tab-state-manager';

let folder: string;
let store: TabStateManager;
let parts: TabWindowParts;

const siteOf = (account: string): string => `https://${account}.lumivane.example/`;

beforeEach(() => {
  folder = mkdtempSync(join(tmpdir(), 'live-tabs-'));
  store = new TabStateManager({ folder, log() {}, isQuitting: () => false });
  parts = createTestParts({ context: { tabStateManager: store } });
  show('acme');
});
afterEach(() => rmSync(folder, { recursive: true, force: true }));

function show(account: string): void {
  const { state } = parts;
  Object.assign(state, {
    accountUuid: account,
    accountName: account.toUpperCase(),
    initialUrl: siteOf(account),
  });
}

interface Page {
  path?: string;
  title?: string;
  account?: string;
}

function open(id: string, { path = id, title = id, account = 'acme' }: Page = {}): void {
  addTestTab(parts, id, { url: siteOf(account) + path, title, accountUuid: account });
}

function openHome(id: string, account = 'acme'): void {
  parts.state.homeTabIds.add(id);
  open(id, { path: 'app/inbox', title: 'Inbox', account });
}

function saved(id: string, accountUuid = 'acme', more: Partial<TabToSave> = {}): TabToSave {
  const url = siteOf(accountUuid) + id;
  const tab = { id, url, title: id, isHomeTab: false, projectColor: null, type: null, accountUuid };
  return { ...tab, ...more };
}

/** "id path title" of each saved tab. */
const tabsOf = (account: string): string[] =>
  (store.getAccountTabState(account)?.tabs ?? []).map(
    ({ id, url, title }) => `${id} ${url.replace(siteOf(account), '/')} ${title}`,
  );

it('saves the tabs as their pages are, with what only the strip knows', () => {
  const mine = saved('a', 'acme', { customTitle: 'Mine', projectColor: '#00ff00' });
  store.saveAccountTabState('acme', [saved('1', 'acme', { isHomeTab: true }), mine], '1');
  openHome('1');
  open('new');
  open('a', { path: 'moved', title: 'Moved' });
  const { browserViews, pendingTabCreations } = parts.state;
  browserViews.set('lazy', unloadedPlaceholder({ url: `${siteOf('acme')}lazy`, title: 'Lazy' }));
  const url = `${siteOf('acme')}coming`;
  const pending = { url, type: null, accountUuid: 'acme', epoch: 0, spared: false };
  pendingTabCreations.set('coming', pending);
  parts.state.activeTabId = 'new';

  parts.liveTabs.saveTabStateFromBrowserViews();
  expect(tabsOf('acme')).toEqual([
    '1 / 1',
    'a /moved Moved',
    'new /new new',
    'lazy /lazy Lazy',
    'coming /coming acme.lumivane.example/coming',
  ]);
  const state = store.getAccountTabState('acme');
  expect(state?.activeTabId).toBe('new');
  expect(state?.tabs[1]).toMatchObject({ customTitle: 'Mine', projectColor: '#00ff00' });
});

it('keeps the tabs that the strip has not restored yet', () => {
  store.saveAccountTabState('acme', [saved('home'), saved('a'), saved('b')], 'b');
  openHome('home');
  parts.liveTabs.saveTabStateFromBrowserViews();
  expect(tabsOf('acme')).toEqual(['home / home', 'a /a a', 'b /b b']);
  expect(store.getAccountTabState('acme')?.activeTabId).toBe('b');
});

it('saves no tab that was just closed, and no page of another site', () => {
  store.saveAccountTabState('acme', [saved('home'), saved('a'), saved('b')], 'b');
  openHome('home');
  open('a');
  addTestTab(parts, 'b', {
    accountUuid: 'acme',
    accountRootUrl: siteOf('acme'),
    url: 'https://id.example/authorize',
    title: 'Sign in',
  });
  parts.registry.forgetClosedTab('a');
  parts.closing.closeTab('a');
  parts.liveTabs.saveTabStateFromBrowserViews();
  expect(tabsOf('acme')).toEqual(['home / home', 'b /b b']);
});

it('mixes no accounts while the window changes from one to another', () => {
  for (const account of ['acme', 'north']) {
    store.saveAccountTabState(account, [saved('home', account), saved(account, account)], null);
  }
  openHome('home');
  open('acme');
  open('new');
  show('north');
  parts.liveTabs.saveTabStateFromBrowserViews();
  expect(tabsOf('acme')).toEqual(['home /home home', 'acme /acme acme', 'new /new new']);
  expect(tabsOf('north')).toEqual(['home /home home', 'north /north north']);
});

it('starts the strip with Home at the root of the site', () => {
  expect(parts.liveTabs.restoredTabs()).toBeNull();
  const url = 'https://acme-before-it-moved.lumivane.example/';
  const home = saved('17', 'acme', { url, isHomeTab: true, title: 'Acme Inc.' });
  store.saveAccountTabState('acme', [saved('a'), home], 'a');
  const restored = parts.liveTabs.restoredTabs();
  expect(restored?.activeTabId).toBe('a');
  expect(restored?.tabs).toMatchObject([
    { id: 'home', url: siteOf('acme'), title: 'Acme Inc.', isHomeTab: true, order: 0 },
    { id: 'a', order: 1 },
  ] satisfies Partial<SavedTab>[]);

  store.saveAccountTabState('north', [saved('n', 'north', { pinned: true })], null);
  show('south');
  expect(parts.liveTabs.restoredTabs()).toMatchObject({
    tabs: [{ id: 'home', url: siteOf('south'), title: 'SOUTH' }, { id: 'n' }],
    activeTabId: 'home',
  });
});
