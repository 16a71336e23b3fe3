import type { AccountRecord } from '@common/accounts/records';
import { useAccountStore } from '@shared/accounts/account-store';
import { createTestBridge } from '@shared/testing/bridge';
import { flushPromises } from '@vue/test-utils';
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { defineComponent, h } from 'vue';
import { saveBeforeQuit } from './save-before-quit';
import { startWindowPage } from './start-window-page';

const accounts = ['a', 'b', 'c'].map((uuid) => ({ _id: uuid, uuid }) as AccountRecord);
const root = defineComponent(() => () => h('p', useAccountStore().currentAccount?.uuid));
const page = { root, logName: 'Test', title: 'Test page' };
const text = () => document.body.textContent;

beforeEach(() => (document.body.innerHTML = '<div id="app"></div>'));
afterEach(() => {
  vi.useRealTimers();
  vi.restoreAllMocks();
});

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
  await flushPromises();
  emit('account-changed', 'unknown');
  await flushPromises();
  expect(text()).toBe('c');
  expect(sent.map(({ channel }) => channel)).not.toContain('account-changed');
  expect(desktop.logWrite).toHaveBeenLastCalledWith(
    expect.objectContaining({ component: 'Test', message: 'Account not found for UUID' }),
  );
});

it('stays with its account while somebody types, and where they have gone themselves since', async () => {
  vi.useFakeTimers({ toFake: ['setTimeout', 'performance'] });
  const { emit } = createTestBridge({
    dbGetSettings: async () => ({ _id: 's' }),
    dbGetAccounts: async () => accounts,
    getCurrentAccountUuid: async () => 'a',
  });
  await startWindowPage(page);
  const pressKey = () => window.dispatchEvent(new KeyboardEvent('keydown', { key: 'w' }));
  const field = document.body.appendChild(document.createElement('input'));
  field.focus();
  pressKey();
  emit('account-changed', 'b');
  await vi.advanceTimersByTimeAsync(900);
  pressKey();
  await vi.advanceTimersByTimeAsync(900);
  expect(text()).toBe('a');
  await vi.advanceTimersByTimeAsync(100);
  expect(text()).toBe('b');

  pressKey();
  emit('account-changed', 'a');
  useAccountStore().setCurrentAccount(accounts[2], true);
  await vi.advanceTimersByTimeAsync(2000);
  expect(text()).toBe('c');

  // As from the page's own menu.
  field.blur();
  pressKey();
  emit('account-changed', 'b');
  await vi.advanceTimersByTimeAsync(0);
  expect(text()).toBe('b');
});

it('takes up a change of account that was announced while it still loaded', async () => {
  const { emit } = createTestBridge({
    dbGetSettings: async () => ({ _id: 's' }),
    dbGetAccounts: async () => accounts,
    getCurrentAccountUuid: async () => {
      emit('account-changed', 'c');
      return 'b';
    },
  });
  await startWindowPage(page);
  expect(text()).toBe('c');
});

it('tells the app that quits when the page has saved, whether that worked or not', async () => {
  vi.spyOn(console, 'error').mockImplementation(() => {});
  const { desktop, emit } = createTestBridge({
    dbGetSettings: async () => ({ _id: 's' }),
    dbGetAccounts: async () => accounts,
  });
  await startWindowPage(page);
  let finish = (): void => {};
  const saved = new Promise<void>((resolve) => (finish = resolve));
  const endings = [saveBeforeQuit(() => saved), saveBeforeQuit(() => Promise.reject(new Error()))];
  emit('graceful-shutdown');
  await flushPromises();
  expect(desktop.notifyGracefulShutdownComplete).not.toHaveBeenCalled();
  finish();
  await flushPromises();
  expect(desktop.notifyGracefulShutdownComplete).toHaveBeenCalledOnce();

  for (const end of endings) end();
  emit('graceful-shutdown');
  await flushPromises();
  expect(desktop.notifyGracefulShutdownComplete).toHaveBeenCalledTimes(2);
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
