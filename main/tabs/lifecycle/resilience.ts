import type { TabWindowParts } from '../parts';
import type { TabView } from '../state';
import { reloadPage } from './automatic-reload';
import { followOwnEnd } from './closed-pages';
import { removeErrorCard } from './error-card';
import { followLoads } from './failed-loads';
import { followProcess } from './lost-processes';
import { followSurface } from './surface-stalls';

export interface TabResilience {
  /** Follows all that can go wrong with a new tab's page: loads, crashes, hangs, stalls, its end. */
  watch(tabId: string, tab: TabView): void;
  /** Loads the page again at somebody's wish, whatever state it is in. */
  reload(tabId: string, tab: TabView): void;
}

export function createTabResilience(parts: TabWindowParts): TabResilience {
  const { state } = parts;
  return {
    watch(tabId, tab) {
      followLoads(parts, { tabId, tab });
      followProcess(parts, { tabId, tab });
      followSurface(parts, { tabId, tab });
      followOwnEnd(parts, { tabId, tab });
    },
    reload(tabId, tab) {
      const crashes = state.tabCrashState.get(tabId);
      if (crashes) crashes.retryAttempts = 0;
      removeErrorCard(parts, tabId, tab);
      // A page that hangs would never begin to load: its process ends first, and it comes back.
      if (crashes?.isUnresponsive) tab.page.forcefullyCrashRenderer();
      else parts.unsavedInput.leave(tab, () => reloadPage(tab));
    },
  };
}
