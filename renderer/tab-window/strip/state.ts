import type { ClosedTabEntry, StripTab } from '@common/tabs/records';
import { reactive } from 'vue';

/** What the strip's page knows of the tabs and of its window. Its list is the truth about both. */
export interface StripState {
  /** In the order that the user gave them; the strip draws its lead tab first wherever it stands. */
  tabs: StripTab[];
  activeTabId: string | null;
  /** The account that the window shows; tabs of others are kept among its own. */
  stripAccountUuid: string | null;
  accountName: string | null;
  themeColor: string | null;
  /** Where a new tab opens. */
  homeUrl: string | null;
  /** Sent back with each new tab, so that one for an earlier account is dropped. */
  accountEpoch: number | undefined;
  /** Saved tabs are still being added: none is shown and nothing is saved before all are there. */
  isRestoring: boolean;
  closedTabStack: ClosedTabEntry[];
  renamingTabId: string | null;

  isMac: boolean;
  isDev: boolean;
  isMaximized: boolean;
  isMenuOpen: boolean;
  /** Of the active tab. */
  canGoBack: boolean;
  canGoForward: boolean;
}

export function createStripState(): StripState {
  const { platform, isDev } = window.__APP_FLAGS__ ?? {};
  return reactive<StripState>({
    tabs: [],
    activeTabId: null,
    stripAccountUuid: null,
    accountName: null,
    themeColor: null,
    homeUrl: null,
    accountEpoch: undefined,
    isRestoring: false,
    closedTabStack: [],
    renamingTabId: null,
    isMac: platform === 'darwin',
    isDev: isDev === true,
    isMaximized: false,
    isMenuOpen: false,
    canGoBack: false,
    canGoForward: false,
  });
}

export function findTab({ tabs }: StripState, tabId: string | null): StripTab | undefined {
  return tabs.find(({ id }) => id === tabId);
}

export function activeTabOf(state: StripState): StripTab | undefined {
  return findTab(state, state.activeTabId);
}
