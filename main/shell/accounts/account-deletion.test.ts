import { expect, it, vi } from 'vitest';
import type { IpcContext } from '../contexts';
import { forgetAccount } from './account-deletion';

it.each([
  ['the one that is left', 'deleted', 'left'],
  ['the one that was chosen meanwhile', 'chosen', 'chosen'],
])('marks %s in the tray', async (_name, current, marked) => {
  const updateAccounts = vi.fn();
  const context = {
    refreshDocumentEditorAccounts: async () => {},
    logger: { log: vi.fn() },
    setupMenu: async () => {},
    dataManager: { getAccounts: async () => [], deleteAccountTimeAssistantData: async () => {} },
    sessionManager: { getAccountSession: () => null, destroyAccountSession: async () => {} },
    tabStateManager: { clearAccountTabState: () => {} },
    trayHandler: { updateAccounts },
  } as unknown as IpcContext;
  const deletion = { deletedAccountUuid: 'deleted', remainingAccountUuid: 'left' };
  await forgetAccount(context, deletion, () => current);
  expect(updateAccounts).toHaveBeenCalledExactlyOnceWith([], marked);
});
