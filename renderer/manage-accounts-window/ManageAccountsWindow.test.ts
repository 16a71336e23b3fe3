import type { AccountRecord } from '@common/accounts/records';
import type { DocumentEditorState } from '@common/document-editor/records';
import { useAccountStore } from '@shared/accounts/account-store';
import { useSettingsStore } from '@shared/settings/settings-store';
import { createTestBridge } from '@shared/testing/bridge';
import { flushPromises, mount } from '@vue/test-utils';
import { createPinia, setActivePinia } from 'pinia';
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import ManageAccountsWindow from './ManageAccountsWindow.vue';

const account = (uuid: string, site: string, email = ''): AccountRecord => ({
  _id: `id-${uuid}`,
  uuid,
  account: {
    EU: false,
    installation: {
      id: 1,
      name: site,
      url: `https://${uuid}/`,
      apiEndPoint: `https://${uuid}/`,
      region: 'US',
      code: '',
    },
    user: { id: 1, firstName: 'Ana', lastName: '', email, avatar: '' },
  },
});

async function openWindow(stored: AccountRecord[], filesOf: string[] = []) {
  const entries = filesOf.map((accountUuid) => ({ accountUuid }));
  const bridge = createTestBridge({
    dbGetSettings: async () => ({ _id: 's' }),
    dbGetAccounts: async () => stored,
    dbLoadTimers: async () => [],
    dbDeleteById: async () => 1,
    documentEditor: { getState: async () => ({ entries }) as DocumentEditorState },
  });
  const pinia = createPinia();
  setActivePinia(pinia);
  await useSettingsStore().loadSettings();
  await useAccountStore().loadAccounts();
  const page = mount(ManageAccountsWindow, {
    attachTo: document.body,
    global: { plugins: [pinia] },
  });
  const buttons = () => [...document.querySelectorAll('button')];
  const press = async (name: string) => {
    buttons()
      .find((button) => (button.getAttribute('aria-label') ?? button.textContent)?.includes(name))
      ?.click();
    await flushPromises();
  };
  const question = () => document.querySelector('[role="alertdialog"]')?.textContent ?? '';
  const did = () =>
    bridge.sent.map(({ channel }) => channel).filter((name) => /account/.test(name));
  bridge.sent.length = 0;
  return { ...bridge, page, press, question, did, buttons };
}

beforeEach(() => vi.spyOn(console, 'error').mockImplementation(() => {}));
afterEach(() => vi.restoreAllMocks());

it('asks for a switch to another account, and only closes on the current one', async () => {
  const accounts = [account('a', 'Finch'), account('b', 'Kestrel', 'ana@kestrel.example')];
  const { page, press, sent } = await openWindow(accounts);
  expect(page.text()).toContain('Ana · ana@kestrel.example');
  expect(page.get('[aria-current]').text()).toContain('Finch');
  await press('Finch');
  await press('Kestrel');
  expect(sent).toEqual([
    { channel: 'close-manage-accounts-window', args: [] },
    { channel: 'request-account-switch', args: ['b'] },
    { channel: 'close-manage-accounts-window', args: [] },
  ]);
});

it('invites to add the first account', async () => {
  const { page, press, did, buttons } = await openWindow([]);
  expect(page.text()).toContain('No accounts yet. Add one to get started.');
  expect(buttons().map((button) => button.textContent?.trim())).toEqual([
    '',
    'Add account',
    'Close',
  ]);
  await press('Add account');
  expect(did()).toEqual(['open-add-account-window', 'close-manage-accounts-window']);
});

it.each([
  [['a'], '1 file from this site is being edited'],
  [['a', 'b', 'a'], '2 files from this site are being edited'],
  [['b'], 'Nothing is deleted from Lumivane.Cancel'],
])('warns of open files %o', async (filesOf, text) => {
  const { press, question } = await openWindow([account('a', 'Finch')], filesOf);
  await press('Remove Finch from this app');
  expect(question()).toContain(text);
  await press('Cancel');
  expect(question()).toBe('');
});

it('removes the current account without announcing the next one', async () => {
  const { page, press, sent, desktop, buttons } = await openWindow([
    account('a', 'Finch'),
    account('b', 'Kestrel'),
  ]);
  let removed = (_count: number): void => {};
  desktop.dbDeleteById.mockReturnValue(new Promise((resolve) => (removed = resolve)));
  await press('Remove Finch from this app');
  buttons()
    .find((button) => button.textContent?.trim() === 'Remove')
    ?.click();
  await flushPromises();
  await press('Kestrel');
  expect(buttons().filter((button) => button.disabled)).toHaveLength(2);
  expect(desktop.requestAccountSwitch).not.toHaveBeenCalled();

  removed(1);
  await flushPromises();
  expect(page.get('[aria-current]').text()).toContain('Kestrel');
  expect(document.activeElement?.textContent).toContain('Kestrel');
  expect(sent.filter(({ channel }) => channel.startsWith('account'))).toEqual([
    { channel: 'account-deleted', args: [{ deletedAccountUuid: 'a', remainingAccountUuid: 'b' }] },
  ]);
});

it('says when an account could not be removed, and keeps it', async () => {
  const { page, press, question, desktop, buttons } = await openWindow([account('a', 'Finch')]);
  desktop.dbDeleteById.mockRejectedValue(new Error('locked'));
  await press('Remove Finch from this app');
  buttons()
    .find((button) => button.textContent?.trim() === 'Remove')
    ?.click();
  await flushPromises();
  expect(question()).toContain("Couldn't remove the account. Try again.");
  expect(page.text()).toContain('Finch');
  expect(desktop.accountDeleted).not.toHaveBeenCalled();
  await press('OK');
});
