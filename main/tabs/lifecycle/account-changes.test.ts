import { expect, it, vi } from 'vitest';
import type { TabWindowParts } from '../parts';
import { openTestWindow } from './testing';

const URL = 'https://acme.lumivane.example/app/tasks/1';

/** Tabs of two accounts, some without a page, in the window of "acme". */
async function openTabs(parts: TabWindowParts): Promise<void> {
  await parts.creation.createTab('home', URL, { isHomeTab: true });
  await parts.creation.createTab('pin', URL, { pinned: true });
  await parts.creation.createTab('lazy-pin', URL, { pinned: true, lazy: true });
  await parts.creation.createTab('other', URL, { accountUuid: 'beta', pinned: true });
  await parts.activation.switchTab('pin');
}

const changeAccount = (parts: TabWindowParts): void =>
  parts.accountChanges.destroyAllBrowserViews({
    spare: (tabId) => parts.registry.isTabPinned(tabId),
  });

it('keeps the pages of pinned tabs through a change of account, for the strip to ask for', async () => {
  const { parts, told, beforePage } = openTestWindow();
  await openTabs(parts);
  const pin = parts.activeView;
  const home = parts.getLiveView('home');
  let load = (): void => {};
  beforePage.mockClear();
  beforePage.mockReturnValueOnce(new Promise((resolve) => (load = resolve)));
  void parts.creation.createTab('waiting', URL, { pinned: true });
  changeAccount(parts);
  parts.state.accountUuid = 'beta';

  await vi.waitFor(() => expect(home?.page.isDestroyed()).toBe(true));
  expect(parts.state).toMatchObject({ activeTabId: null, accountEpoch: 1 });
  expect([...parts.state.browserViews.keys()].sort()).toEqual(['lazy-pin', 'other', 'pin']);
  expect(parts.state.homeTabIds.size).toBe(0);

  load();
  const request = { accountEpoch: 1, accountUuid: 'acme', pinned: true };
  await parts.creation.createTab('pin', 'https://elsewhere.example/', request);
  expect(parts.getLiveView('pin')).toBe(pin);
  expect(pin).toMatchObject({ spared: false });
  expect(told()).toContainEqual(['tab-url-updated', { tabId: 'pin', url: URL }]);
  // Asked for before the change, and still wanted.
  expect(beforePage.mock.calls).toEqual([['waiting']]);
  expect(parts.getLiveView('waiting')).toMatchObject({ spared: true });
});

it('closes the tabs of a deleted account, of the current one only those kept in all accounts', async () => {
  const { parts, told } = openTestWindow();
  await openTabs(parts);
  parts.accountChanges.closeTabsOfDeletedAccount('beta');
  expect(told()).toContainEqual(['tabs-removed', { tabIds: ['other'] }]);
  parts.accountChanges.closeTabsOfDeletedAccount('acme');
  expect([...parts.state.browserViews.keys()]).toEqual(['home']);
});

it('ends all pages of a deleted account with it, and clears what they still wrote', async () => {
  const destroyAccountSession = vi.fn(async () => true);
  const sessionManager = { destroyAccountSession, stopWatchingForReauthentication() {} };
  const { parts } = openTestWindow({ sessionManager });
  await openTabs(parts);
  parts.accountChanges.closeTabsOfDeletedAccount('acme');
  const home = parts.getLiveView('home');
  const leave = vi.spyOn(parts.leftPages, 'leave');
  changeAccount(parts);
  expect(destroyAccountSession).not.toHaveBeenCalled();
  await vi.waitFor(() => expect(destroyAccountSession).toHaveBeenCalledWith('acme'));
  expect(home?.page.isDestroyed()).toBe(true);
  expect(leave).not.toHaveBeenCalled();
});

it.each<[string, (parts: TabWindowParts) => string]>([
  [
    'under the new id of that',
    (parts) => {
      parts.accountChanges.accountIdChanged('acme', 'acme-2');
      changeAccount(parts);
      return 'home';
    },
  ],
  [
    'when its tab is kept in this one no more',
    (parts) => {
      const fields = { title: '', projectColor: null, customTitle: null };
      parts.registry.returnTabToAccount({ id: 'pin', url: URL, accountUuid: null, ...fields });
      return 'pin';
    },
  ],
])('has a page that holds on wait for its account, %s', async (_how, leave) => {
  const tabStateManager = { accountIdChanged() {}, returnTabToOwner() {} };
  const { parts } = openTestWindow({ tabStateManager });
  vi.spyOn(parts.unsavedInput, 'endsUnasked').mockResolvedValue(false);
  await openTabs(parts);
  const pages = new Map(parts.liveViews());
  const tabId = leave(parts);
  expect(parts.getLiveView(tabId)).toBeNull();
  await parts.creation.createTab(tabId, URL, { accountUuid: pages.get(tabId)?.accountUuid });
  expect(parts.getLiveView(tabId)).toBe(pages.get(tabId));
});

it('has kept tabs follow their account to its new id', async () => {
  const { parts } = openTestWindow();
  vi.spyOn(parts.unsavedInput, 'endsUnasked').mockResolvedValue(true);
  await openTabs(parts);
  const before = parts.activeView;
  parts.accountChanges.accountIdChanged('acme', 'acme-2');
  expect(parts.state.browserViews.get('lazy-pin')).toMatchObject({ accountUuid: 'acme-2' });
  await vi.waitFor(() => expect(parts.activeView).toMatchObject({ accountUuid: 'acme-2' }));
  expect(parts.state.activeTabId).toBe('pin');
  expect(parts.registry.isTabPinned('pin')).toBe(true);
  expect(before?.page.isDestroyed()).toBe(true);
});

it('prepares the session of another account once for all its tabs, for 5 seconds at most', async () => {
  vi.useFakeTimers();
  try {
    const signInStoredAccount = vi.fn(() => new Promise<never>(() => {}));
    const { parts } = openTestWindow({ sessionManager: { signInStoredAccount } });
    const created = Promise.all(
      ['one', 'two'].map((tabId) => parts.creation.createTab(tabId, URL, { accountUuid: 'beta' })),
    );
    await vi.advanceTimersByTimeAsync(4999);
    expect(parts.liveViews()).toEqual([]);
    await vi.advanceTimersByTimeAsync(1);
    await created;
    expect(parts.liveViews()).toHaveLength(2);
    expect(signInStoredAccount).toHaveBeenCalledOnce();
  } finally {
    vi.useRealTimers();
  }
});
