import type { AccountRecord } from '@common/accounts/records';
import type { ApiReply } from '@common/requests/records';
import type { SettingsRecord } from '@common/settings/records';
import { useSettingsStore } from '@shared/settings/settings-store';
import { createTestBridge } from '@shared/testing/bridge';
import { accountRecord, jsonReply } from '@shared/testing/records';
import { flushPromises } from '@vue/test-utils';
import { createPinia, setActivePinia } from 'pinia';
import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest';
import { useAccountStore } from './account-store';
import { registerAccountTimers } from './account-timers';

const account = (uuid: string, legacyUuid?: string): AccountRecord => ({
  ...accountRecord(uuid),
  _id: `id-${uuid}`,
  legacyUuid,
});

const profile = (timeFormat: string) =>
  jsonReply({
    person: { localization: { dateFormat: 'dd/mm/yyyy', timeFormat, timezoneJavaRefCode: 'X' } },
  });
const branding = (color: string) => jsonReply({ branding: { logo: 'logo.svg', theme: { color } } });

const timers = { loadTimers: vi.fn(async () => {}), deleteTimersForAccount: vi.fn(async () => {}) };

/** A page with stored accounts and a service; replies are made by path. */
async function startPage(
  stored: AccountRecord[],
  replyTo: (url: string) => ApiReply | Promise<ApiReply> = (url) =>
    url.includes('branding') ? branding('#123456') : profile('HH:MM'),
  settings: Partial<SettingsRecord> = {},
) {
  const documents = new Map(stored.map((account) => [account._id, account]));
  const bridge = createTestBridge({
    dbGetSettings: async () => ({ _id: 's', ...settings }),
    dbGetAccounts: async (query = {}) =>
      structuredClone(
        [...documents.values()].filter((document) =>
          Object.entries(query).every(([key, id]) => document[key as '_id'] === id),
        ),
      ),
    dbAddAccount: async (added) => ({ ...added, _id: 'id-new' }),
    dbEditAccount: async (edit) => {
      const edited = { ...documents.get(edit._id), ...structuredClone(edit) } as AccountRecord;
      documents.set(edit._id, edited);
      return edited;
    },
    dbDeleteById: async (id) => Number(documents.delete(id)),
    apiRequest: async ({ url }) => replyTo(url),
  });
  await useSettingsStore().loadSettings();
  const store = useAccountStore();
  await store.loadAccounts();
  bridge.sent.length = 0;
  const announced = () =>
    bridge.sent.filter(({ channel }) => /^(account-changed|all-accounts-deleted)$/.test(channel));
  return { ...bridge, store, documents, announced };
}

beforeEach(() => {
  setActivePinia(createPinia());
  registerAccountTimers(timers);
  vi.spyOn(console, 'error').mockImplementation(() => {});
});
afterEach(() => {
  vi.clearAllMocks();
  vi.restoreAllMocks();
});

it('opens on the account selected last, silently', async () => {
  const settings = { lastSelectedAccountUuid: 'b' };
  const { store, announced, desktop } = await startPage(
    [account('a'), account('b'), account('c')],
    undefined,
    settings,
  );
  expect(store.currentAccount?.uuid).toBe('b');
  expect(window.__API_ACCOUNT_STORE__?.currentAccount?.uuid).toBe('b');
  expect([announced(), desktop.apiRequest.mock.calls, store.silentMode]).toEqual([[], [], false]);
});

describe('making an account current', () => {
  it('saves, updates and announces the user’s choice', async () => {
    const { store, announced, documents, desktop } = await startPage([account('a'), account('b')]);
    store.setCurrentAccount(store.accounts[1]);
    await flushPromises();
    expect(desktop.dbSaveSettings).toHaveBeenCalledWith({ _id: 's', lastSelectedAccountUuid: 'b' });
    expect(documents.get('id-b')).toMatchObject({
      extra: { dateFormat: 'DD/MM/YYYY', timeFormat: 'HH:mm', timezoneJavaRefCode: 'X' },
      branding: { logo: 'logo.svg', theme: { color: '#123456' } },
    });
    expect(desktop.sendToTabWindows).toHaveBeenCalledWith('branding-color-updated', '#123456');
    expect(timers.loadTimers.mock.calls).toEqual([['b']]);
    const change = {
      url: 'https://b.lumivane.example/',
      accountUuid: 'b',
      accountName: 'b',
      brandingColor: '#123456',
    };
    expect(announced()).toEqual([{ channel: 'account-changed', args: [change] }]);
  });

  it('waits for a site that hangs no longer than 2 seconds', async () => {
    const { store, announced } = await startPage(
      [account('a'), account('b')],
      () => new Promise(() => {}),
    );
    vi.useFakeTimers();
    store.setCurrentAccount(store.accounts[1]);
    await vi.advanceTimersByTimeAsync(1999);
    expect(announced()).toEqual([]);
    await vi.advanceTimersByTimeAsync(1);
    expect(announced()).toMatchObject([{ args: [{ accountUuid: 'b' }] }]);
    vi.useRealTimers();
  });

  it('takes the whole app along although nothing can be saved', async () => {
    const { store, announced, desktop } = await startPage([account('a'), account('b')]);
    const full = new Error('ENOSPC');
    desktop.dbSaveSettings.mockRejectedValue(full);
    desktop.dbEditAccount.mockRejectedValue(full);
    timers.loadTimers.mockRejectedValueOnce(full);
    store.setCurrentAccount(store.accounts[1]);
    await flushPromises();
    expect(announced()).toMatchObject([{ args: [{ accountUuid: 'b', brandingColor: '#123456' }] }]);
    expect(desktop.logWrite).toHaveBeenCalledWith(expect.objectContaining({ level: 'ERROR' }));
  });

  it('follows silently, and is loud again the next time', async () => {
    const { store, announced, desktop } = await startPage([account('a'), account('b')]);
    store.setCurrentAccount(store.accounts[1], true);
    await flushPromises();
    expect([announced(), desktop.apiRequest.mock.calls, desktop.dbSaveSettings.mock.calls]).toEqual(
      [[], [], []],
    );
    store.setCurrentAccount(store.accounts[0]);
    await flushPromises();
    expect(announced()).toMatchObject([{ args: [{ accountUuid: 'a' }] }]);
  });

  it('announces and loads only the newest of two choices', async () => {
    const held: ((reply: ApiReply) => void)[] = [];
    const { store, announced } = await startPage(
      [account('a'), account('b'), account('c')],
      (url) =>
        url.startsWith('https://b.') ? new Promise((resolve) => held.push(resolve)) : jsonReply({}),
    );
    store.setCurrentAccount(store.accounts[1]);
    await flushPromises();
    store.setCurrentAccount(store.accounts[2]);
    await flushPromises();
    for (const reply of held) reply(jsonReply({}));
    await flushPromises();
    expect(held).toHaveLength(2);
    expect(timers.loadTimers.mock.calls).toEqual([['c']]);
    expect(announced()).toMatchObject([{ args: [{ accountUuid: 'c', brandingColor: null }] }]);
  });

  it('keeps the formats that it knows when the service tells none, else takes plain ones', async () => {
    const extra = { dateFormat: 'DD/MM/YYYY', timeFormat: 'h:mmA' };
    const refused = { ...jsonReply({}), status: 503, statusText: 'Unavailable' };
    const { store, announced, documents } = await startPage(
      [account('a'), account('b'), { ...account('c'), extra }, { ...account('d'), extra }],
      (url) =>
        url.startsWith('https://d.') ? jsonReply({ person: { localization: {} } }) : refused,
    );
    for (const next of store.accounts.slice(1)) {
      store.setCurrentAccount(next);
      await flushPromises();
    }
    const plain = { dateFormat: 'YYYY-MM-DD', timeFormat: 'HH:mm' };
    expect(['b', 'c', 'd'].map((id) => documents.get(`id-${id}`)?.extra)).toEqual([
      plain,
      extra,
      extra,
    ]);
    expect(announced()).toHaveLength(3);
  });
});

describe('adding', () => {
  it('renews the account of the same person on the same site', async () => {
    const { store, desktop } = await startPage([account('a', '1_1'), account('b', '1_2')]);
    await store.add({ ...account('fresh', '1_2') });
    expect(desktop.dbAddAccount).not.toHaveBeenCalled();
    expect(store.accounts.map(({ _id, uuid }) => [_id, uuid])).toEqual([
      ['id-a', 'a'],
      ['id-b', 'fresh'],
    ]);
    expect(store.currentAccount?.uuid).toBe('fresh');
  });

  it('knows an account of an older version by its site and person', async () => {
    const { store, desktop } = await startPage([account('a')]);
    await store.add({ ...account('fresh', '1_12') });
    expect(desktop.dbAddAccount).not.toHaveBeenCalled();
    expect(store.accounts).toMatchObject([{ _id: 'id-a', uuid: 'fresh', legacyUuid: '1_12' }]);
  });

  it('gives an account that has lost its id a new one; until then there is none', async () => {
    const { store } = await startPage([account('', '1_1')]);
    expect([store.hasAccounts, store.currentAccount]).toEqual([false, null]);
    await store.refreshAccounts();
    expect(store.hasAccounts).toBe(false);
    await store.add(account('fresh', '1_1'));
    expect(store.accounts).toMatchObject([{ _id: 'id-', uuid: 'fresh' }]);
  });

  it('stores any other account as a new one', async () => {
    const { store, desktop } = await startPage([account('a')]);
    await store.add(account('b'));
    expect(desktop.dbAddAccount).toHaveBeenCalledOnce();
    expect(store.currentAccount?._id).toBe('id-new');
    await expect(store.add(null)).rejects.toThrow('Error adding account.');
  });
});

describe('removing', () => {
  it('goes on with the first account left, and says when none is', async () => {
    const { store, announced, desktop } = await startPage([account('a'), account('b')]);
    const settings = useSettingsStore();
    expect(await store.deleteAccount(store.currentAccount)).toBe(true);
    expect([store.currentAccount?.uuid, settings.lastSelectedAccountUuid]).toEqual(['b', 'b']);
    expect(timers.deleteTimersForAccount.mock.calls).toEqual([['a']]);
    expect(desktop.clearAccountTabState).toHaveBeenCalledWith('a');
    await flushPromises();

    expect(await store.deleteAccount(store.currentAccount)).toBe(true);
    expect([store.currentAccount, settings.lastSelectedAccountUuid]).toEqual([null, null]);
    expect(announced().map(({ channel }) => channel)).toEqual([
      'account-changed',
      'all-accounts-deleted',
    ]);
  });

  it('keeps an account that the data store did not remove', async () => {
    const { store, desktop } = await startPage([account('a')]);
    desktop.dbDeleteById.mockResolvedValue(0);
    expect(await store.deleteAccount(store.currentAccount)).toBe(false);
    expect(store.accounts).toHaveLength(1);
  });

  it('counts as done although the selection could not be saved', async () => {
    const { store, desktop } = await startPage([account('a'), account('b')]);
    desktop.dbSaveSettings.mockRejectedValue(new Error('disk full'));
    expect(await store.deleteAccount(store.currentAccount)).toBe(true);
  });
});

it('keeps the current account over a refresh, by either id', async () => {
  const { store, documents, announced } = await startPage([account('a'), account('b')]);
  store.setCurrentAccount(store.accounts[1], true);
  documents.set('id-b', { ...account('renewed'), _id: 'id-b' });
  await store.refreshAccounts({ silent: true });
  expect(store.currentAccount?.uuid).toBe('renewed');
  documents.clear();
  await store.refreshAccounts({ silent: true });
  expect(store.currentAccount).toBe(null);
  expect(announced().map(({ channel }) => channel)).toEqual(['all-accounts-deleted']);
});

it('keeps preferences with their account', async () => {
  const { store, documents } = await startPage([account('a')]);
  expect(store.getAccountPreference('quickAddLastProjectId')).toBe(null);
  await store.saveAccountPreference('quickAddLastProjectId', 12);
  await store.saveAccountPreference('quickAddTasklistByProject', { 12: 7 });
  expect(store.getAccountPreference('quickAddLastProjectId')).toBe(12);
  expect(documents.get('id-a')?.preferences).toEqual({
    quickAddLastProjectId: 12,
    quickAddTasklistByProject: { 12: 7 },
  });
});
