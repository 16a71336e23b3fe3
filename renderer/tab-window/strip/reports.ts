import { titleOrAddress } from '@common/tabs/tab-names';
import { isTransientTabUrl } from '@common/tabs/transient-urls';
import type { StripChannels } from './channels';
import type { StripSaving } from './saving';
import { findTab, type StripState } from './state';
import type { TabList } from './tab-list';

interface Parts {
  channels: StripChannels;
  saving: StripSaving;
  list: TabList;
}

/** Takes over what the main process tells of the tabs' pages and the window. */
export function followReports(
  state: StripState,
  { channels, saving, list }: Parts,
): (() => void)[] {
  function takeUrl(tabId: string, url: string): void {
    const tab = findTab(state, tabId);
    if (!tab || url.includes('/#/idle')) return;
    tab.url = url;
    if (!tab.type && !isTransientTabUrl(url)) tab.lastGoodUrl = url;
  }

  function takeColor(tabId: string, color: string | null): void {
    const tab = findTab(state, tabId);
    if (!tab) return;
    tab.projectColor = color;
    saving.scheduleTabStateSave();
  }

  function takeAccountId(fromId: string, toId: string): void {
    for (const tab of [...state.tabs, ...state.closedTabStack]) {
      if (tab.accountUuid === fromId) tab.accountUuid = toId;
    }
    if (state.stripAccountUuid === fromId) state.stripAccountUuid = toId;
  }

  return [
    channels.on('tab-title-updated', (_sender, { tabId, title }) =>
      list.updateTabTitle(tabId, title),
    ),
    channels.on('tab-load-failed', (_sender, { tabId }) => {
      const tab = findTab(state, tabId);
      if (tab) list.updateTabTitle(tabId, titleOrAddress(tab));
    }),
    channels.on('tab-url-updated', (_sender, { tabId, url }) => takeUrl(tabId, url)),
    channels.on('tab-project-color-updated', (_sender, { tabId, color }) =>
      takeColor(tabId, color),
    ),
    channels.on('navigation-state-updated', (_sender, { tabId, canGoBack, canGoForward }) => {
      if (tabId === state.activeTabId) Object.assign(state, { canGoBack, canGoForward });
    }),
    channels.on('tabs-removed', (_sender, { tabIds = [] }) =>
      tabIds.forEach(list.removeTabLocally),
    ),
    channels.on('tabs-account-id-changed', (_sender, { fromId, toId }) =>
      takeAccountId(fromId, toId),
    ),
    channels.on('menu-open-changed', (_sender, { isOpen }) => {
      state.isMenuOpen = isOpen;
    }),
    channels.on('window-maximized', () => {
      state.isMaximized = true;
    }),
    channels.on('window-unmaximized', () => {
      state.isMaximized = false;
    }),
  ];
}
