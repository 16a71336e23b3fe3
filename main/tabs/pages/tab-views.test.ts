import type { AccountRecord } from '@common/accounts/records';
import type { TabType } from '@common/tabs/records';
import { session, type Cookie } from 'electron';
import { expect, it, vi } from 'vitest';
import { createTestParts } from '../testing';
import type { TabView } from '../state';

const ACME = 'https://acme.lumivane.example/';
const BETA = 'https://beta.lumivane.example/';
const partitionOf = (accountUuid: unknown): string => `persist:account_${String(accountUuid)}`;

const watchForReauthentication = vi.fn(() => () => {});

function openWindow(cookies: string[] = []) {
  const siteOf = (uuid: unknown) => (uuid === 'beta' ? BETA : 'file:///etc/passwd');
  const parts = createTestParts({
    context: {
      getWindowBackgroundColor: () => '#ffffff',
      handleDocumentEditorLink: () => false,
      dataManager: {
        getAccount: async ({ uuid }) =>
          ({ account: { installation: { url: siteOf(uuid) } } }) as AccountRecord,
      },
      sessionManager: {
        getAccountSession: (accountUuid) => session.fromPartition(partitionOf(accountUuid)),
        getAccountCookies: async () => cookies.map((name) => ({ name }) as Cookie),
        watchForReauthentication,
      },
    },
  });
  Object.assign(parts.state, { accountUuid: 'acme', initialUrl: ACME });
  return parts;
}

it.each<[string, string, TabType | null, Partial<TabView> & { partition: string }]>([
  [
    'acme',
    `${ACME}app`,
    null,
    { accountRootUrl: ACME, firstUrl: `${ACME}app`, partition: partitionOf('acme') },
  ],
  [
    'beta',
    'file:///etc/passwd',
    null,
    { accountRootUrl: BETA, firstUrl: BETA, partition: partitionOf('beta') },
  ],
  [
    'forged',
    'file:///etc/passwd',
    null,
    {
      accountRootUrl: 'file:///etc/passwd',
      firstUrl: 'about:blank',
      partition: partitionOf('forged'),
    },
  ],
  [
    'acme',
    'https://partner.example/',
    'external',
    { accountRootUrl: null, firstUrl: 'https://partner.example/', partition: 'external-links' },
  ],
  [
    'acme',
    'file:///etc/passwd',
    'external',
    { accountRootUrl: null, firstUrl: 'about:blank', partition: 'external-links' },
  ],
])('a tab of %s at %s, type %s', async (accountUuid, address, type, expected) => {
  const parts = openWindow();
  const tab = await parts.tabViews.createTabBrowserView('one', address, accountUuid, { type });
  const { partition, ...fields } = expected;
  expect(tab).toMatchObject(fields);
  expect(tab?.page.session).toBe(session.fromPartition(partition));
});

it.each([
  [['lv-auth'], 0],
  [['theme'], 1],
])('an account with the cookies %j waits for %i sign-ins', async (cookies, count) => {
  watchForReauthentication.mockClear();
  const { tabViews } = openWindow(cookies);
  await tabViews.createTabBrowserView('one', ACME, 'acme', { type: null });
  expect(watchForReauthentication).toHaveBeenCalledTimes(count);
});

it('makes no page for a window that went away meanwhile', async () => {
  const parts = openWindow();
  const opening = parts.tabViews.createTabBrowserView('one', ACME, 'acme', { type: null });
  parts.state.window?.destroy();
  expect(await opening).toBeNull();
});
