import type { StripTab } from '@common/tabs/records';
import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest';
import { savedTab, site, startStrip } from './testing';

beforeEach(() => void vi.useFakeTimers({ now: 1_000_000 }));
afterEach(() => void vi.useRealTimers());

const ACME = site('acme');
const BETA = site('beta');
const page = (name: string) => `${ACME}${name}`;

/** A strip with Home and a tab for each name; the last one is shown. */
function stripWith(...names: string[]) {
  const scene = startStrip();
  scene.init();
  for (const name of names) scene.strip.addTab(page(name), { title: name });
  const idOf = (name: string) =>
    scene.strip.tabs.value.find(({ url }) => url === page(name))?.id ?? '';
  return { ...scene, idOf };
}

describe('adding', () => {
  it('starts with Home, and keeps every tab that is added in the same millisecond', () => {
    const { strip, init, told } = startStrip();
    expect(told('tab-window-ready')).toHaveLength(1);
    init({ ensureTimeAssistantTab: true });
    strip.createNewTab();
    const { tabs, activeTabId } = strip;
    expect(tabs.value.map(({ title }) => title)).toEqual(['Acme', 'Time Assistant', 'New Tab']);
    expect(new Set(tabs.value.map(({ id }) => id)).size).toBe(3);
    expect(activeTabId.value).toBe(tabs.value[2]?.id);
    expect(told('tab-create')).toMatchObject([
      { url: ACME, isHomeTab: true, accountEpoch: 3, accountUuid: 'acme', pinned: false },
      { url: 'lvdesk://time-assistant', type: 'time-assistant' },
      { url: ACME, isHomeTab: false },
    ]);
  });

  it('shows the tab that has the address already, unless a second one is wanted', () => {
    const { strip, paths, activePath, emit } = stripWith('a', 'b');
    strip.addTab(page('a'));
    expect([paths(), activePath()]).toEqual([['', 'a', 'b'], page('a')]);
    emit('tab-new-window', { url: page('b') });
    expect([paths(), activePath()]).toEqual([['', 'a', 'b', 'b'], page('b')]);
    expect(strip.tabs.value[2]?.id).toBe(strip.activeTabId.value);
  });

  it('keeps a tab of another account in all accounts, and opens it once', () => {
    const { strip, emit, told } = stripWith('a');
    const other = { url: BETA, accountUuid: 'beta', pinned: true, title: 'Beta' };
    emit('tab-new-window', other);
    const tabId = strip.activeTabId.value ?? '';
    emit('tab-url-updated', { tabId, url: `${BETA}app/home` });
    strip.switchTab(strip.tabs.value[0]?.id ?? '');
    emit('tab-new-window', other);
    expect(strip.tabs.value).toHaveLength(3);
    expect(strip.activeTabId.value).toBe(strip.tabs.value[2]?.id);

    // A new tab stays on the site that the user looks at.
    strip.createNewTab();
    expect(strip.tabs.value.at(-1)).toMatchObject({ url: BETA, accountUuid: 'beta', pinned: true });
    expect(told('save-tab-state')).toHaveLength(2);
  });
});

describe('closing', () => {
  it.each<[string, string, string]>([
    ['the shown tab for the one before it', 'b', 'a'],
    ['a tab in the background for none', 'a', 'b'],
  ])('changes %s', async (_what, closed, shown) => {
    const { strip, idOf, activePath } = stripWith('a', 'b', 'c');
    strip.switchTab(idOf('b'));
    await strip.closeTab(idOf(closed));
    expect(activePath()).toBe(page(shown));
  });

  it('keeps a tab whose page holds on, until its user lets it go', async () => {
    const { strip, idOf, paths, told, desktop } = stripWith('a', 'b');
    desktop.mayCloseTab.mockResolvedValueOnce(false);
    await strip.closeTab(idOf('b'));
    expect([paths(), told('tab-close')]).toEqual([['', 'a', 'b'], []]);
    const closing = strip.closeTab(idOf('b'));
    expect(paths()).toEqual(['', 'a', 'b']);
    await closing;
    expect(paths()).toEqual(['', 'a']);
  });

  it('refuses to close Home and the only tab', async () => {
    const { strip, emit, paths, told } = stripWith('a');
    await strip.closeTab(strip.tabs.value[0]?.id ?? '');
    emit('tabs-removed', { tabIds: [strip.tabs.value[0]?.id ?? ''] });
    emit('close-active-tab');
    await vi.advanceTimersByTimeAsync(0);
    expect(paths()).toEqual(['a']);
    expect(told('tab-close')).toEqual([]);
  });

  it('reopens closed pages as they were, the newest first', async () => {
    const { strip, idOf, emit, accounts, paths } = stripWith('a', 'b', 'c');
    emit('tab-menu-command', { tabId: idOf('a'), command: 'rename' });
    strip.finishRenamingTab(idOf('a'), 'Mine', 'a');
    emit('tab-url-updated', { tabId: idOf('a'), url: page('#/home') });
    await strip.closeTab(strip.tabs.value[1]?.id ?? '');
    await strip.closeTab(idOf('c'));
    const kept = strip.addTab(BETA, { ownerAccountUuid: 'beta' });
    await strip.closeTab(kept);
    await strip.closeTab(strip.openTimeAssistantTab());
    emit('tab-close-after-download', { tabId: idOf('b') });

    accounts.accounts = accounts.accounts.filter(({ uuid }) => uuid !== 'beta');
    emit('tab-key-command', { command: 'reopen-closed-tab' });
    emit('tab-key-command', { command: 'reopen-closed-tab' });
    expect(paths()).toEqual(['', 'c', 'a']);
    expect(strip.tabs.value[2]).toMatchObject({ title: 'a', customTitle: 'Mine' });
  });
});

describe('restoring', () => {
  const saved = [
    savedTab('home'),
    savedTab('a'),
    savedTab('b', { customTitle: 'Mine' }),
    savedTab('kept', { url: BETA, accountUuid: 'beta', pinned: true }),
    savedTab('t', { url: 'file:///old/time-assistant-window.html' }),
    savedTab('gone', { url: 'about:blank' }),
  ];

  it('adds the tabs one after the other, then shows the last shown one and saves them all', async () => {
    const { restore, strip, told } = startStrip();
    restore(saved, { activeTabId: 'b' });
    await vi.advanceTimersByTimeAsync(150);
    expect(strip.tabs.value.map(({ id }) => id)).toEqual(['home', 'a', 'b', 'kept', 't']);
    expect(strip.tabs.value[4]).toMatchObject({ type: 'time-assistant', title: 'Time Assistant' });
    expect(told('tab-switch')).toEqual([]);
    await vi.advanceTimersByTimeAsync(50);
    expect(told('tab-switch')).toEqual([{ tabId: 'b' }]);

    const created = told('tab-create') as { tabId: string; lazy?: boolean }[];
    const loaded = created.filter(({ lazy }) => !lazy).map(({ tabId }) => tabId);
    expect(loaded).toEqual(['b', 'kept']);

    expect(told('save-tab-state')).toEqual([]);
    await vi.advanceTimersByTimeAsync(400);
    expect(told('save-tab-state')).toMatchObject([
      {
        activeTabId: 'b',
        accountUuid: 'acme',
        tabs: [{ id: 'home' }, { id: 'a' }, { customTitle: 'Mine' }, { pinned: true }, { id: 't' }],
      },
    ]);
  });

  it('takes no longer for a long list', async () => {
    const { restore, strip } = startStrip();
    restore(Array.from({ length: 60 }, (_, index) => savedTab(`t${index}`)));
    await vi.advanceTimersByTimeAsync(300);
    expect(strip.tabs.value).toHaveLength(60);
    expect(strip.activeTabId.value).toBe('t0');
  });

  it('leaves the user on a tab that was chosen meanwhile', async () => {
    const { restore, strip } = startStrip();
    restore(saved, { activeTabId: 'b' });
    await vi.advanceTimersByTimeAsync(60);
    strip.switchTab('a');
    await vi.advanceTimersByTimeAsync(1000);
    expect(strip.activeTabId.value).toBe('a');
  });

  it('gives way to the next account, whose colour and site take the place of the old ones', async () => {
    const { restore, init, strip, told } = startStrip();
    restore(saved, { brandingColor: '#112233' });
    await vi.advanceTimersByTimeAsync(60);
    init({ accountUuid: 'beta', url: BETA, title: 'Beta', accountEpoch: 4 });
    await vi.advanceTimersByTimeAsync(1000);
    expect(strip.tabs.value).toMatchObject([{ url: BETA, accountUuid: 'beta' }]);
    expect([strip.themeColor.value, strip.accountName.value]).toEqual([null, 'Beta']);
    expect(told('save-tab-state')).toMatchObject([{ accountUuid: 'beta', tabs: [{ url: BETA }] }]);
  });

  it('loads one page of the strip’s own account beside a shown tab of another', async () => {
    const { restore, told } = startStrip();
    restore(saved, { activeTabId: 'kept' });
    await vi.advanceTimersByTimeAsync(300);
    const created = told('tab-create') as { tabId: string; lazy?: boolean }[];
    expect(created.filter(({ lazy }) => !lazy).map(({ tabId }) => tabId)).toEqual(['home', 'kept']);
  });
});

it('saves where a tab can begin anew, not the pages it only passed', () => {
  const { emit, strip, idOf, told } = stripWith('a', 'b');
  const tabId = idOf('a');
  emit('tab-url-updated', { tabId, url: page('tasks/1') });
  emit('tab-url-updated', { tabId, url: page('#/home') });
  emit('tab-url-updated', { tabId, url: page('#/idle') });
  // At once: a quit that follows knows no order but the saved one.
  strip.reorderTabs(1, 2);
  const [state] = told('save-tab-state') as { tabs: StripTab[] }[];
  expect(state?.tabs.map(({ url }) => url)).toEqual([ACME, page('b'), page('tasks/1')]);
});

it.each([
  ['the account changes', 'account'],
  ['the page goes', 'unload'],
])('loses no late change when %s', (_name, end) => {
  const { strip, accounts, idOf, told } = stripWith('a', 'b');
  strip.switchTab(idOf('a'));
  if (end === 'account') accounts.setCurrentAccount(accounts.accounts[1], true);
  else window.dispatchEvent(new Event('beforeunload'));
  expect(told('save-tab-state')).toMatchObject([{ accountUuid: 'acme' }]);
});

describe('the tab menu', () => {
  it('keeps a tab in all accounts and gives a kept one back to its own', () => {
    const { strip, idOf, emit, told } = stripWith('a');
    const own = idOf('a');
    emit('tab-menu-command', { tabId: own, command: 'toggle-pin' });
    expect(told('tab-set-pinned')).toEqual([{ tabId: own, pinned: true }]);

    const tabId = strip.addTab(BETA, { ownerAccountUuid: 'beta', title: 'Beta' });
    told('save-tab-state');
    emit('tab-menu-command', { tabId, command: 'toggle-pin' });
    expect(told('tab-return-to-account')).toMatchObject([
      { tab: { id: tabId, url: BETA, accountUuid: 'beta' } },
    ]);
    expect([strip.activeTabId.value, told('tab-close')]).toEqual([own, []]);
    expect(told('save-tab-state')).toHaveLength(1);
  });

  it('closes the others but Home and the kept ones, and duplicates a tab beside it', async () => {
    const { strip, idOf, emit, paths, told } = stripWith('a', 'b', 'kept');
    emit('tab-menu-command', { tabId: idOf('kept'), command: 'toggle-pin' });
    emit('tab-menu-command', { tabId: idOf('a'), command: 'duplicate' });
    expect(paths()).toEqual(['', 'a', 'a', 'b', 'kept']);
    strip.switchTab(idOf('b'));
    told('tab-switch');
    emit('tab-menu-command', { tabId: idOf('a'), command: 'close-others' });
    await vi.advanceTimersByTimeAsync(0);
    expect(paths()).toEqual(['', 'a', 'kept']);
    // No page in between was loaded only to be closed.
    expect(told('tab-switch')).toEqual([{ tabId: idOf('a') }]);
  });
});

describe('names', () => {
  it.each<[string, string | null, string | null]>([
    ['takes the typed name, cleaned', '  Sprint   board ', 'Sprint board'],
    ['goes back to the page’s title', 'Page', null],
    ['goes back to it when nothing is typed', ' ', null],
    ['changes nothing without an answer', null, 'Old'],
  ])('%s', async (_name, typed, expected) => {
    const { strip, idOf, told } = stripWith('a');
    const tabId = idOf('a');
    const tab = () => strip.tabs.value[1];
    strip.startRenamingTab(tab());
    strip.finishRenamingTab(tabId, 'Old', 'Page');
    told('save-tab-state');
    told('tab-rename-editing');

    strip.startRenamingTab(tab());
    strip.finishRenamingTab(tabId, typed, 'Page', { focusPage: false });
    expect(tab()?.customTitle).toBe(expected);
    expect(told('save-tab-state')).toHaveLength(typed === null ? 0 : 1);
    expect(told('tab-rename-editing')).toEqual([
      { editing: true },
      { editing: false, focusPage: false },
    ]);
  });

  it('gives the keyboard back when the renamed tab goes, or there is none to rename', async () => {
    const { strip, idOf, emit, told } = stripWith('a', 'b');
    strip.startRenamingTab(strip.tabs.value[1]);
    emit('tabs-removed', { tabIds: [idOf('a')] });
    await vi.advanceTimersByTimeAsync(0);
    expect(strip.renamingTabId.value).toBeNull();
    emit('tab-menu-command', { tabId: 'gone', command: 'rename' });
    emit('tab-menu-command', { tabId: strip.tabs.value[0]?.id ?? '', command: 'rename' });
    const ended = { editing: false };
    expect(told('tab-rename-editing')).toEqual([{ editing: true }, ended, ended, ended]);
  });
});

it('walks the tabs by key in the order in which the strip shows them', () => {
  const { strip, emit, activePath } = stripWith('a', 'b');
  const press = (command: string, index?: number) => {
    emit('tab-key-command', { command, index });
    return activePath()?.replace(ACME, '');
  };
  expect(press('next-tab')).toBe('');
  expect(press('previous-tab')).toBe('b');
  expect(press('go-to-tab', 1)).toBe('a');
  expect(press('go-to-tab', 6)).toBe('a');
  expect(press('last-tab')).toBe('b');
  emit('tab-key-command', { command: 'new-tab' });
  expect(strip.tabs.value).toHaveLength(4);
});

it('forgets the tabs with the last account, also those that are still on their way', async () => {
  const { strip, accounts, restore, init, paths } = startStrip();
  accounts.currentAccount = accounts.accounts[0] ?? null;
  restore(['home', 'a', 'b', 'c'].map((id) => savedTab(id)));
  accounts.currentAccount = null;
  await vi.advanceTimersByTimeAsync(1000);
  expect([paths(), strip.activeTabId.value]).toEqual([[], null]);
  init();
  expect(paths()).toEqual(['']);
});

it('follows an account whose id changes, with its tabs', async () => {
  const { strip, emit, told } = stripWith('a');
  emit('tabs-account-id-changed', { fromId: 'acme', toId: 'new' });
  strip.closeWindow();
  expect(told('save-tab-state')).toMatchObject([
    { accountUuid: 'new', tabs: [{ accountUuid: 'new' }, { accountUuid: 'new' }] },
  ]);
  expect(told('close-web-view-window')).toHaveLength(1);
});
