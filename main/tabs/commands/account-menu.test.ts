import type { AccountRecord } from '@common/accounts/records';
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import type { TabWindowParts } from '../parts';
import { createTestParts } from '../testing';

/** The overlay's page isn't built here. */
vi.mock('@main/shared/windows/local-page', () => ({
  localPagePreferences: () => ({}),
  loadLocalPage: async () => {},
}));

const account = (uuid: string, name: string) =>
  ({
    uuid,
    account: { installation: { name, url: `https://${uuid}.example/` } },
  }) as AccountRecord;
const getAccounts = vi.fn();
const ensureAccountHome = vi.fn();
const toStrip = vi.fn();
let parts: TabWindowParts;

beforeEach(() => {
  vi.clearAllMocks();
  getAccounts.mockResolvedValue([account('acme', 'Acme'), account('agency', 'Agency')]);
  parts = createTestParts({
    context: { dataManager: { getAccounts }, tabStateManager: { ensureAccountHome } },
  });
  Object.assign(parts, { sendToRenderer: toStrip });
  parts.accountChoice.stripIsReady();
  parts.state.accountUuid = 'acme';
});
afterEach(() => {
  parts.overlays.destroyOverlays();
  parts.window?.destroy();
});

it('has the strip switch to the chosen account, or keep its site in a tab', async () => {
  const { accountMenu } = parts;
  await accountMenu.openAccountMenu({ x: 10, y: 50 });
  accountMenu.selectAccount('acme');
  expect(accountMenu.overlay.isOpen).toBe(false);
  expect(toStrip).not.toHaveBeenCalledWith('switch-account', expect.anything());

  await accountMenu.openAccountMenu({ x: 10, y: 50 });
  accountMenu.selectAccount('agency');
  const chosen = { accountUuid: 'agency', accountName: 'Agency' };
  expect(toStrip).toHaveBeenLastCalledWith('switch-account', chosen);

  await accountMenu.openAccountMenu({ x: 10, y: 50 });
  accountMenu.openAccountInNewTab('agency');
  const site = { url: 'https://agency.example/', title: 'Agency' };
  expect(ensureAccountHome).toHaveBeenCalledWith('agency', site);
  const tab = { ...site, accountUuid: 'agency', pinned: true };
  expect(toStrip).toHaveBeenLastCalledWith('tab-new-window', tab);
});

it('does not open after the window was left', async () => {
  const opening = parts.accountMenu.openAccountMenu({ x: 10, y: 50 });
  parts.accountMenu.dismiss();
  await opening;
  expect(parts.accountMenu.overlay.isOpen).toBe(false);
});
