import type { RestoreTabs, TabInit } from '@common/bridge/tab-strip';
import type { SavedTab } from '@common/tabs/records';
import { isHomeTab, TIME_ASSISTANT_TAB } from '@common/tabs/special-tabs';
import { createLatestOnly } from '@shared/page/latest-only';
import { pause } from '@shared/page/pause';
import type { StripChannels } from './channels';
import { eagerTabIds, restoredActiveTab, stripFromSaved } from './saved-tabs';
import { findTab, type StripState } from './state';
import type { TabList } from './tab-list';

/** Pages that load at once don't all begin together. */
const STEP_MS = 50;
/** A longer list takes several tabs a step: its user waits no longer for the page. */
const MAX_STEPS = 3;
const BEFORE_SHOWING_MS = 100;

interface TabRestoring {
  /** Begins with an account's Home tab alone. */
  startFresh(start: TabInit): void;
  restoreTabs(start: RestoreTabs): Promise<void>;
  /** Nobody is signed in any more: whoever comes next sees nothing of these tabs. */
  forgetTabs(): void;
}

export function createTabRestoring(
  state: StripState,
  { channels, list }: { channels: StripChannels; list: TabList },
): TabRestoring {
  const restores = createLatestOnly();

  /** Nothing of the account before stays. */
  function begin(start: TabInit | RestoreTabs, home: { url?: string; name: string | null }): void {
    state.accountEpoch = start.accountEpoch;
    state.stripAccountUuid = start.accountUuid ?? state.stripAccountUuid;
    state.accountName = home.name;
    state.homeUrl = home.url || null;
    state.themeColor = start.brandingColor;
    state.isMac = start.platform === 'darwin';
    state.isDev = start.isDev;
    state.tabs = [];
    state.activeTabId = null;
  }

  function add(tab: SavedTab, { lazy }: { lazy: boolean }): void {
    const { url, accountUuid, ...kept } = tab;
    const owner = { ownerAccountUuid: accountUuid, isHomeTab: isHomeTab(tab) };
    list.addTab(url, { ...kept, ...owner, lazy, allowDuplicate: true });
  }

  function showRestored(tabId: string): void {
    // Somebody who has chosen a tab meanwhile stays there.
    const shown = state.activeTabId ? undefined : (findTab(state, tabId) ?? state.tabs[0]);
    if (shown) {
      state.activeTabId = shown.id;
      channels.send('tab-switch', { tabId: shown.id });
    }
    state.isRestoring = false;
  }

  return {
    startFresh(start) {
      restores.cancel();
      const { url, title, isHomeTab } = start;
      begin(start, { url, name: title });
      state.isRestoring = false;
      const home = list.addTab(url, { title, isHomeTab });
      if (!start.ensureTimeAssistantTab) return;
      list.openTimeAssistantTab();
      list.switchTab(home);
    },

    async restoreTabs(start) {
      const isLatest = restores.start();
      begin(start, { url: start.tabs.find(isHomeTab)?.url, name: start.accountName });
      const tabs = stripFromSaved(start.tabs);
      const active = restoredActiveTab(tabs, start.activeTabId);
      state.isRestoring = active !== undefined;
      if (!active) return;

      const eager = eagerTabIds(tabs, active, state.stripAccountUuid);
      const tabsAStep = Math.ceil(tabs.length / MAX_STEPS);
      for (const [place, tab] of tabs.entries()) {
        if (place > 0 && place % tabsAStep === 0) await pause(STEP_MS);
        if (!isLatest()) return;
        add(tab, { lazy: !eager.has(tab.id) });
      }
      const hasTimeAssistant = state.tabs.some(({ type }) => type === 'time-assistant');
      if (start.ensureTimeAssistantTab && !hasTimeAssistant) {
        const { url, title } = TIME_ASSISTANT_TAB;
        list.addTab(url, { title, type: 'time-assistant', lazy: true, allowDuplicate: true });
      }
      await pause(BEFORE_SHOWING_MS);
      if (isLatest()) showRestored(active.id);
    },

    forgetTabs() {
      restores.cancel();
      const none = { tabs: [], activeTabId: null, stripAccountUuid: null };
      Object.assign(state, { ...none, accountName: null, themeColor: null, isRestoring: false });
    },
  };
}
