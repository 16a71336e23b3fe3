import { mkdtemp, rm } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';

import type { AccountRecord, NewAccount } from '@common/accounts/records';
import { apiCache } from '@main/accounts/requests/api-cache';
import { DataManager } from '@main/data/data-manager';
import type { IpcContext } from '@main/shell/contexts';
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { register } from './data';

const main = vi.hoisted(() => ({
  handlers: new Map<string, (event: unknown, ...args: unknown[]) => unknown>(),
  app: { isPackaged: true, getVersion: () => '3.1.9' },
}));
vi.mock('electron', () => ({ app: main.app }));
vi.mock('@main/notepad', () => ({
  keepRemovedNotes: () => undefined,
  moveAccountNotes: () => undefined,
}));
vi.mock('@main/shared/registration', () => ({
  handle: (channel: string, handler: () => unknown) => main.handlers.set(channel, handler),
}));

const ask = async (channel: string, ...args: unknown[]): Promise<unknown> =>
  main.handlers.get(channel)?.({}, ...args);

let folder: string;
let dataManager: DataManager;
let account: AccountRecord;
const setupMenu = vi.fn(() => Promise.resolve());
const refreshDocumentEditorAccounts = vi.fn(() => Promise.resolve());
const tabStateManager = { moveAccountEntry: vi.fn(), accountIdChanged: vi.fn() };
const sessionManager = { endFormerSession: vi.fn(() => Promise.resolve()) };
const tabWindowManager = { isValid: vi.fn(() => true), accountIdChanged: vi.fn() };

beforeEach(async () => {
  vi.clearAllMocks();
  folder = await mkdtemp(join(tmpdir(), 'data-ipc-'));
  dataManager = new DataManager(folder);
  await dataManager.open();
  register({
    dataManager,
    sessionManager,
    setupMenu,
    refreshDocumentEditorAccounts,
    tabStateManager,
    tabWindowManager,
    logger: { log: vi.fn() },
    timeAssistantService: null,
    // What these handlers use of the context.
  } as unknown as IpcContext);
  account = await dataManager.addAccount({ uuid: 'first' } as NewAccount);
});
afterEach(async () => {
  await dataManager.quiesce();
  await rm(folder, { recursive: true, force: true });
});

it('gives pages that hold a former account id the data of the current one', async () => {
  await dataManager.addTimer({ _id: '1', uuid: 'first' });
  await ask('db-edit-account', { _id: account._id, uuid: 'second' });
  await ask('db-add-timer', { _id: '2', uuid: 'first' });
  await ask('db-save-timers', [{ _id: '1', uuid: 'first', name: 'One' }]);
  await ask('db-edit-timer', { _id: '2', uuid: 'first', name: 'Two' });
  await ask('db-save-timers');
  expect(await ask('db-load-timers', { uuid: 'first' })).toMatchObject([
    { uuid: 'second', name: 'One' },
    { uuid: 'second', name: 'Two' },
  ]);

  const settings = await dataManager.createSettings();
  const patch = { _id: settings._id, lastSelectedAccountUuid: 'first' };
  expect(await ask('db-save-settings', patch)).toMatchObject({ lastSelectedAccountUuid: 'second' });
  const none = { ...patch, lastSelectedAccountUuid: null };
  expect(await ask('db-save-settings', none)).toMatchObject({ lastSelectedAccountUuid: null });
});

it('tells cache, session and tabs when an account id changed, and only then', async () => {
  const clearAccount = vi.spyOn(apiCache, 'clearAccount');
  await ask('db-edit-account', { ...account, legacyUuid: '1_2' });
  expect(tabWindowManager.accountIdChanged).not.toHaveBeenCalled();
  await ask('db-edit-account', { ...account, uuid: 'other' });
  expect(tabWindowManager.accountIdChanged).toHaveBeenCalledWith('first', 'other');
  expect(clearAccount.mock.calls).toEqual([['first'], ['other']]);
  expect(sessionManager.endFormerSession.mock.calls).toEqual([['first']]);
  tabWindowManager.isValid.mockReturnValueOnce(false);
  await ask('db-edit-account', { ...account, uuid: 'third' });
  expect(tabStateManager.accountIdChanged).toHaveBeenCalledWith('other', 'third');
});

it('brings menu and document editor up to date when accounts change', async () => {
  const added = (await ask('db-add-account', { uuid: 'u2' })) as AccountRecord;
  await ask('db-edit-account', { _id: added._id, legacyUuid: '1_2' });
  expect(await ask('db-delete-by-id', added._id)).toBe(1);
  expect(setupMenu).toHaveBeenCalledTimes(3);
  expect(refreshDocumentEditorAccounts).toHaveBeenCalledTimes(3);
  await expect(ask('db-edit-account', added)).rejects.toThrow('no longer stored');
});

it.each([
  { isPackaged: true, version: '3.1.9', enableDevTools: false },
  { isPackaged: true, version: '3.1.9-beta.1', enableDevTools: true },
  { isPackaged: false, version: '3.1.9', enableDevTools: true },
])(
  'new settings of $version (packaged: $isPackaged) allow developer tools: $enableDevTools',
  async ({ isPackaged, version, enableDevTools }) => {
    Object.assign(main.app, { isPackaged, getVersion: () => version });
    expect(await ask('db-create-settings', { enableDevTools: true })).toMatchObject({
      enableDevTools,
    });
  },
);
