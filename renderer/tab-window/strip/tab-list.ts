import type { StripTab, TabType } from '@common/tabs/records';
import { isHomeTab, TIME_ASSISTANT_TAB } from '@common/tabs/special-tabs';
import { canRenameTab, cleanTabName, LOADING_TITLE } from '@common/tabs/tab-names';
import { canPinTab } from '@common/tabs/tab-pins';
import { isTransientTabUrl } from '@common/tabs/transient-urls';
import type { StripChannels } from './channels';
import type { StripSaving } from './saving';
import { findTab, type StripState } from './state';
import { createTabIds } from './tab-ids';

interface NewTabOptions {
  title?: string;
  /** Of a restored tab; others get a new one. */
  id?: string;
  isHomeTab?: boolean;
  projectColor?: string | null;
  type?: TabType | null;
  /** The strip's own account when it is left out. */
  ownerAccountUuid?: string | null;
  pinned?: boolean;
  customTitle?: string | null;
  /** Without it, a tab that shows the address already is activated instead. */
  allowDuplicate?: boolean;
  insertAfterActive?: boolean;
  insertAfterTabId?: string;
  /** Gets its page when it is first shown. */
  lazy?: boolean;
}

export interface TabList {
  /** Gives the id of the new tab, or of the one that is there already. */
  addTab(url: string, options?: NewTabOptions): string;
  openTimeAssistantTab(): string;
  switchTab(tabId: string): void;
  /** Drops a tab that the main process has given up; the user's own way is `closeTab`. */
  removeTabLocally(tabId: string): void;
  /** Takes a tab out of the list and shows the one before it. */
  takeOut(tab: StripTab): void;
  updateTabTitle(tabId: string, title: string): void;
  /** Places in the list; Home keeps its place, and nothing goes before the first tab. */
  reorderTabs(fromIndex: number, toIndex: number): void;
}

export function createTabList(
  state: StripState,
  { channels, saving }: { channels: StripChannels; saving: StripSaving },
): TabList {
  const newTabId = createTabIds((id) => findTab(state, id) !== undefined);

  function addTab(url: string, options: NewTabOptions = {}): string {
    const id = options.id ?? newTabId();
    if (findTab(state, id)) return id;

    const tab = toStripTab(id, url, options);
    const home = tab.isHomeTab && state.tabs.find((one) => one.isHomeTab && one.url === url);
    if (home) return home.id;
    const shown = !options.allowDuplicate && state.tabs.find((one) => one.url === url);
    if (shown) {
      if (!state.isRestoring) switchTab(shown.id);
      return shown.id;
    }

    insert(tab, options);
    channels.send('tab-create', {
      tabId: id,
      url,
      type: tab.type,
      accountEpoch: state.accountEpoch,
      accountUuid: tab.accountUuid,
      pinned: tab.pinned,
      isHomeTab: tab.isHomeTab,
      title: tab.title,
      ...(options.lazy ? { lazy: true } : {}),
    });
    if (!state.isRestoring) switchTab(id);
    if (tab.pinned && !state.isRestoring) saving.saveTabStateNow();
    else saving.scheduleTabStateSave();
    return id;
  }

  function toStripTab(id: string, url: string, options: NewTabOptions): StripTab {
    const { stripAccountUuid } = state;
    const { title, projectColor = null, type = null, lazy = false } = options;
    const accountUuid = options.ownerAccountUuid || stripAccountUuid;
    const isOfOther = accountUuid !== stripAccountUuid;
    const isHome = options.isHomeTab === true && !options.pinned && !isOfOther;
    // The strip leaves its account at a switch, so another account's tab stays only when kept.
    const isKept = options.pinned === true || isOfOther;
    const isRenamable = canRenameTab({ id, type, isHomeTab: options.isHomeTab === true });
    return {
      id,
      url,
      title: title || LOADING_TITLE,
      isHomeTab: isHome,
      isLoading: !lazy,
      projectColor,
      type,
      accountUuid,
      pinned: isKept && canPinTab({ id, type, isHomeTab: isHome }),
      customTitle: isRenamable ? cleanTabName(options.customTitle) : null,
      lastGoodUrl: type || isTransientTabUrl(url) ? null : url,
    };
  }

  function insert(tab: StripTab, { insertAfterTabId, insertAfterActive }: NewTabOptions): void {
    const previousId = insertAfterTabId ?? (insertAfterActive ? state.activeTabId : null);
    const previous = state.tabs.findIndex(({ id }) => id === previousId);
    state.tabs.splice(previous < 0 ? state.tabs.length : previous + 1, 0, tab);
  }

  function switchTab(tabId: string): void {
    state.activeTabId = tabId;
    channels.send('tab-switch', { tabId });
    saving.scheduleTabStateSave();
  }

  function takeOut(tab: StripTab): void {
    const place = state.tabs.findIndex(({ id }) => id === tab.id);
    state.tabs.splice(place, 1);
    if (tab.id !== state.activeTabId) return;
    const next = state.tabs[Math.max(place - 1, 0)];
    if (next) switchTab(next.id);
    else state.activeTabId = null;
  }

  return {
    addTab,
    switchTab,
    takeOut,

    openTimeAssistantTab() {
      const open = state.tabs.find(({ type }) => type === 'time-assistant');
      if (!open) {
        const { url, title } = TIME_ASSISTANT_TAB;
        return addTab(url, { title, type: 'time-assistant', allowDuplicate: true });
      }
      switchTab(open.id);
      return open.id;
    },

    removeTabLocally(tabId) {
      const tab = findTab(state, tabId);
      if (!tab) return;
      takeOut(tab);
      saving.saveTabStateNow();
    },

    updateTabTitle(tabId, title) {
      const tab = findTab(state, tabId);
      if (!tab) return;
      if (title) tab.title = title;
      tab.isLoading = false;
    },

    reorderTabs(fromIndex, toIndex) {
      const moved = state.tabs[fromIndex];
      if (!moved || !state.tabs[toIndex] || isHomeTab(moved)) return;
      if (toIndex === 0 || toIndex === fromIndex) return;
      state.tabs.splice(fromIndex, 1);
      state.tabs.splice(toIndex, 0, moved);
      // Only the strip knows the order: a quit that follows could not save it.
      saving.saveTabStateNow();
    },
  };
}
