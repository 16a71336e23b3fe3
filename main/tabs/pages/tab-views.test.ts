import type { AccountRecord } from '@common/accounts/records';
import type { TabType } from '@common/tabs/records';
import { session } from 'electron';
import { expect, it, vi } from 'vitest';
import { createTestParts } from '../testing';
import type { TabView } from '../state';

const ACME = 'https://acme.lumivane.example/';
const BETA = 'https://beta.lumivane.example/';
const partitionOf = (accountUuid: unknown): string => `persist:account_${String(accountUuid)}`;

function openWindow() {
  const beta = { account: { installation: { url: BETA } } } as AccountRecord;
  const parts = createTestParts({
    context: {
      getWindowBackgroundColor: () => '#ffffff',
      handleDocumentEditorLink: () => false,
      dataManager: { getAccount: async () => beta },
      sessionManager: {
        getAccountSession: (accountUuid) => session.fromPartition(partitionOf(accountUuid)),
        getAccountCookies: async () => [],
        watchForReauthentication: vi.fn(() => () => {}),
      },
    },
  });
  Object.assign(parts.state, { accountUuid: 'acme', initialUrl: ACME });
  return parts;
}

it.each<[string, string, TabType | null, Partial<TabView> & { url: string; partition: string }]>([
  [
    'acme',
    `${ACME}app`,
    null,
    { accountRootUrl: ACME, url: `${ACME}app`, partition: partitionOf('acme') },
  ],
  [
    'beta',
    'file:///etc/passwd',
    null,
    { accountRootUrl: BETA, url: BETA, partition: partitionOf('beta') },
  ],
  [
    'acme',
    'https://partner.example/',
    'external',
    { accountRootUrl: null, url: 'https://partner.example/', partition: 'external-links' },
  ],
  [
    'acme',
    'file:///etc/passwd',
    'external',
    { accountRootUrl: null, url: 'about:blank', partition: 'external-links' },
  ],
])('a tab of %s at %s, type %s', async (accountUuid, address, type, expected) => {
  const parts = openWindow();
  const tab = await parts.tabViews.createTabBrowserView('one', address, accountUuid, { type });
  const { url, partition, ...fields } = expected;
  expect(tab).toMatchObject(fields);
  expect(tab?.page.getURL()).toBe(url);
  expect(tab?.page.session).toBe(session.fromPartition(partition));
});

it('makes no page for a window that went away meanwhile', async () => {
  const parts = openWindow();
  const opening = parts.tabViews.createTabBrowserView('one', ACME, 'acme', { type: null });
  parts.state.window?.destroy();
  expect(await opening).toBeNull();
});
