import type { AccountChange } from '@common/accounts/records';
import type { SavedTab } from '@common/tabs/records';
import { expect, it, vi } from 'vitest';
import type { IpcContext } from '../contexts';
import type { TabWindowManager } from '@main/tabs/tab-window-manager';
import { AccountChanges } from './account-changes';

const tab = (id: string, more: Partial<SavedTab> = {}): SavedTab => ({
  id,
  url: `https://acme.lumivane.example/${id}`,
  title: id,
  isHomeTab: id === 'home',
  projectColor: null,
  type: null,
  accountUuid: 'first',
  order: 0,
  ...more,
});

const changeTo = (accountUuid: string) => ({
  url: 'https://acme.lumivane.example/',
  accountUuid,
  accountName: `Site of ${accountUuid}`,
  brandingColor: null,
});

function startApp(savedTabs: Record<string, SavedTab[]> = {}) {
  const send = vi.fn();
  let account: string | undefined;
  const window = { webContents: { isDestroyed: () => false, send } };
  const tabs = {
    window,
    accountEpoch: 4,
    isValid: () => true,
    hasTimeAssistantTab: vi.fn(() => false),
    setAccount: vi.fn((change: AccountChange | null) => void (account = change?.accountUuid)),
    destroyAllBrowserViews: vi.fn(),
    closeSparedTabsExcept: vi.fn(),
    restoredTabs() {
      const tabs = savedTabs[account ?? ''];
      return tabs ? { tabs, activeTabId: 'a' } : null;
    },
  };
  const context = {
    tabWindowManager: tabs as unknown as TabWindowManager,
    tabStateManager: { clearAllTabStates: vi.fn() },
    dataManager: { getAccounts: async () => [], getAccount: async () => null },
    sessionManager: { signInStoredAccount: async () => true },
    logger: { log: vi.fn() },
    setupMenu: vi.fn(async () => {}),
    refreshDocumentEditorAccounts: async () => {},
  };
  const changes = new AccountChanges(context as unknown as IpcContext, () => []);
  return { changes, tabs, context, send };
}

it('restores only the newest account, with the Time Assistant tab that an overtaken change closed', async () => {
  const { changes, tabs, send } = startApp({ third: [tab('home'), tab('a')] });
  tabs.hasTimeAssistantTab.mockReturnValueOnce(true);
  let newest: Promise<void> | undefined;
  // The first change is between the old tabs and the new ones when the next two come.
  tabs.destroyAllBrowserViews.mockImplementationOnce(() => {
    void changes.apply(changeTo('skipped'));
    newest = changes.apply(changeTo('third'));
  });
  await changes.apply(changeTo('second'));
  await newest;

  expect(tabs.setAccount.mock.calls).toEqual([[changeTo('second')], [changeTo('third')]]);
  expect(changes.lastAccountUuid).toBe('third');
  expect(send.mock.calls).toEqual([
    [
      'restore-tabs',
      expect.objectContaining({
        accountUuid: 'third',
        activeTabId: 'a',
        ensureTimeAssistantTab: true,
        accountEpoch: 4,
      }),
    ],
  ]);
});

it('brings no tabs back once nobody is signed in any more', async () => {
  const { changes, tabs, send } = startApp({ second: [tab('home')] });
  tabs.destroyAllBrowserViews.mockImplementationOnce(() => void changes.clear());
  await changes.apply(changeTo('second'));
  expect(tabs.setAccount).toHaveBeenLastCalledWith(null);
  expect(send).not.toHaveBeenCalled();
});

it('closes kept tabs that the account doesn’t list, and begins with Home when it has none', async () => {
  const { changes, tabs, send } = startApp({ second: [tab('home'), tab('a')] });
  await changes.apply(changeTo('second'));
  expect(tabs.closeSparedTabsExcept).toHaveBeenCalledWith(new Set(['home', 'a']));

  await changes.apply(changeTo('new'));
  expect(tabs.closeSparedTabsExcept).toHaveBeenLastCalledWith(new Set());
  expect(send).toHaveBeenLastCalledWith(
    'tab-init',
    expect.objectContaining({ title: 'Site of new', isHomeTab: true, accountUuid: 'new' }),
  );
});
