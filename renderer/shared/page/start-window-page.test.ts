import type { AccountRecord } from '@common/accounts/records';
import { useAccountStore } from '@shared/accounts/account-store';
import { createTestBridge } from '@shared/testing/bridge';
import { flushPromises } from '@vue/test-utils';
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { defineComponent, h } from 'vue';
import { startWindowPage } from './start-window-page';

const accounts = ['a', 'b', 'c'].map((uuid) => ({ _id: uuid, uuid }) as AccountRecord);
const root = defineComponent(() => () => h('p', useAccountStore().currentAccount?.uuid));
const page = { root, logName: 'Test', title: 'Test page' };
const text = () => document.body.textContent;

beforeEach(() => (document.body.innerHTML = '<div id="app"></div>'));
afterEach(() => vi.restoreAllMocks());

it('shows the app’s current account and follows it silently', async () => {
  const { desktop, emit, sent } = createTestBridge({
    dbGetSettings: async () => ({ _id: 's', theme: 'dark' }),
    dbGetAccounts: async () => accounts,
    getCurrentAccountUuid: async () => 'b',
    getPlatform: async () => ({ platform: 'linux', isMac: false, isWindows: false, isLinux: true }),
  });
  await startWindowPage(page);
  expect(text()).toBe('b');
  expect(document.body.className).toBe('platform-linux');
  expect(document.documentElement.className).toBe('dark');
  expect(desktop.onThemeChanged.mock.calls).toEqual([['dark']]);

  emit('account-changed', 'c');
  emit('account-changed', 'unknown');
  await flushPromises();
  expect(text()).toBe('c');
  expect(sent.map(({ channel }) => channel)).not.toContain('account-changed');
  expect(desktop.logWrite).toHaveBeenLastCalledWith(
    expect.objectContaining({ component: 'Test', message: 'Account not found for UUID' }),
  );
});

it('shows a frame that closes when the accounts cannot be loaded', async () => {
  vi.spyOn(console, 'error').mockImplementation(() => {});
  const close = vi.fn();
  const { desktop } = createTestBridge({
    dbGetSettings: () => Promise.reject(new Error('broken')),
    dbGetAccounts: () => Promise.reject(new Error('broken')),
  });
  await startWindowPage({ ...page, close });
  expect(text()).toContain("Couldn't load your accounts. Close this window and try again.");
  document.querySelector('button')?.click();
  expect(close).toHaveBeenCalledOnce();
  // Nothing was read, so the other windows keep their theme.
  expect(desktop.onThemeChanged).not.toHaveBeenCalled();
});
