import type { RestoreTabs, TabInit } from '@common/bridge/tab-strip';
import type { SavedTab } from '@common/tabs/records';
import { useAccountStore } from '@shared/accounts/account-store';
import { createTabWindowTestBridge } from '@shared/testing/bridge';
import { accountRecord } from '@shared/testing/records';
import { mount } from '@vue/test-utils';
import { createPinia, setActivePinia } from 'pinia';
import { type TabStrip, useTabStrip } from './useTabStrip';

export const site = (name: string) => `https://${name}.lumivane.example/`;

export const savedTab = (id: string, more: Partial<SavedTab> = {}): SavedTab => ({
  id,
  url: `${site('acme')}${id}`,
  title: id,
  isHomeTab: id === 'home',
  projectColor: null,
  type: null,
  accountUuid: 'acme',
  order: 0,
  ...more,
});

const START = {
  platform: 'linux',
  isDev: false,
  brandingColor: null,
  ensureTimeAssistantTab: false,
  accountEpoch: 3,
  accountUuid: 'acme',
} as const;

/** A mounted strip of the account "acme", with "beta" signed in beside it. */
export function startStrip() {
  setActivePinia(createPinia());
  const bridge = createTabWindowTestBridge({ mayCloseTab: async () => true });
  const accounts = useAccountStore();
  accounts.accounts = ['acme', 'beta'].map(accountRecord);

  let strip: TabStrip | undefined;
  const page = mount({
    setup() {
      strip = useTabStrip();
      return () => null;
    },
  });
  if (!strip) throw new Error('The strip was not made');
  const { tabs, activeTabId } = strip;

  return {
    ...bridge,
    page,
    accounts,
    strip,
    init: (start: Partial<TabInit> = {}) =>
      bridge.emit('tab-init', {
        ...START,
        url: site('acme'),
        title: 'Acme',
        isHomeTab: true,
        ...start,
      }),
    restore: (saved: SavedTab[], start: Partial<RestoreTabs> = {}) =>
      bridge.emit('restore-tabs', {
        ...START,
        tabs: saved,
        activeTabId: null,
        accountName: 'Acme',
        ...start,
      }),
    /** The pages' addresses below their sites, in the order of the list. */
    paths: () =>
      tabs.value.map(({ url }) => url.replace(/^https:\/\/\w+\.lumivane\.example\//, '')),
    activePath: () => tabs.value.find(({ id }) => id === activeTabId.value)?.url,
    /** What went out on the channel since the last call. */
    told(channel: string): unknown[] {
      const own = bridge.sent.filter((message) => message.channel === channel);
      bridge.sent.splice(0, bridge.sent.length, ...bridge.sent.filter((one) => !own.includes(one)));
      return own.map(({ args }) => args[0]);
    },
  };
}
