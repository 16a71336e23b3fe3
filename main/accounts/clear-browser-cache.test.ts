import { expect, it, vi } from 'vitest';
import { clearBrowserCache } from './clear-browser-cache';
import { sessionManager } from './session-manager';

it('names the accounts that it could not clear, and reloads the tabs all the same', async () => {
  const accounts = [
    { uuid: 'one', account: { installation: { name: 'Acme' } } },
    { uuid: 'two', account: { installation: { name: 'Beta' } } },
  ];
  const clearing = vi.spyOn(sessionManager.getAccountSession('two'), 'clearCache');
  clearing.mockRejectedValue(new Error('busy'));
  const context = {
    dataManager: { getAccounts: () => Promise.resolve(accounts) },
    tabWindowManager: { reloadAllTabsIgnoringCache: () => 3 },
    // What the operation uses of them.
  } as unknown as Parameters<typeof clearBrowserCache>[0];
  expect(await clearBrowserCache(context)).toEqual({
    ok: false,
    sessions: 2,
    failed: ['Beta'],
    tabsReloaded: 3,
  });
});
