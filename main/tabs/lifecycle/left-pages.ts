import type { SavedTab } from '@common/tabs/records';
import { isHomeTab } from '@common/tabs/special-tabs';
import { withinTime } from '@main/shared/time-limit';
import type { TabWindowParts } from '../parts';
import type { TabView } from '../state';

/**
 * Pages that hold on when the person goes on to another account: to what was typed there, or to a
 * write under way. Each waits out of sight until its tab comes back with the account.
 */
export interface LeftPages {
  /** Takes the tab's page out of the window, and ends it unless it holds on. */
  leave(tabId: string): void;
  /** The page that the tab had, once that has said whether it holds on. */
  takeBack(tabId: string, accountUuid: string | null): Promise<TabView | null>;
  isLeft(tab: TabView): boolean;
  all(): TabView[];
  /** The account's saved tabs, with Home under the id that its page waits for. */
  withHomeId(tabs: SavedTab[], accountUuid: string): SavedTab[];
  /** Whatever they hold. Those of all accounts unless one is named. */
  closeAll(accountUuid?: string): void;
}

/** For a page that hangs when the person is back: all their tabs wait for it. */
const AWAITED_LIMIT_MS = 3000;

interface LeftPage {
  tabId: string;
  isHome: boolean;
  tab: TabView;
  holdsOn: Promise<boolean>;
}

export function createLeftPages(parts: TabWindowParts): LeftPages {
  const left = new Set<LeftPage>();

  function close(one: LeftPage): void {
    left.delete(one);
    if (!one.tab.page.isDestroyed()) one.tab.page.close();
  }

  return {
    leave(tabId) {
      const isHome = parts.state.homeTabIds.has(tabId);
      const tab = parts.closing.takeView(tabId);
      if (!tab) return;
      parts.notifications.silence(tab);
      const holdsOn = parts.unsavedInput.endsUnasked(tab).then((ends) => !ends);
      const one = { tabId, isHome, tab, holdsOn };
      left.add(one);
      void holdsOn.then((holds) => holds || close(one));
      tab.page.once('destroyed', () => left.delete(one));
    },

    async takeBack(tabId, accountUuid) {
      for (const one of left) {
        if (one.tabId !== tabId || one.tab.accountUuid !== accountUuid) continue;
        if ((await withinTime(one.holdsOn, AWAITED_LIMIT_MS)) === 'timed-out') {
          close(one);
          return null;
        }
        if (!(await one.holdsOn) || !left.delete(one)) return null;
        return one.tab;
      }
      return null;
    },

    isLeft: (tab) => [...left].some((one) => one.tab === tab),
    all: () => [...left].map(({ tab }) => tab),

    withHomeId(tabs, accountUuid) {
      const home = [...left].find(({ isHome, tab }) => isHome && tab.accountUuid === accountUuid);
      return home ? tabs.map((tab) => (isHomeTab(tab) ? { ...tab, id: home.tabId } : tab)) : tabs;
    },

    closeAll(accountUuid) {
      for (const one of left) {
        if (accountUuid === undefined || one.tab.accountUuid === accountUuid) close(one);
      }
    },
  };
}
