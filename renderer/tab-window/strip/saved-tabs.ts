import type { SavedTab, StripTab, TabToSave } from '@common/tabs/records';
import { isHomeTab, TIME_ASSISTANT_TAB } from '@common/tabs/special-tabs';
import { isForeignTab, isOwnSiteTab } from './tab-owner';

/*
 * What is saved of the strip's tabs, and what a strip begins with of saved ones.
 */

/** The local page of the Time Assistant; earlier versions saved its own address. */
const TIME_ASSISTANT_PAGE = 'time-assistant-window';

/** A page on which a tab can begin anew. */
function isWorthKeeping({ type, url }: Pick<TabToSave, 'type' | 'url'>): boolean {
  return Boolean(type) || (url !== '' && url !== 'about:blank' && !url.includes('/idle'));
}

/** Where the tab opens again: the page it last showed for its own sake. */
export function keptUrl({ lastGoodUrl, url }: Pick<StripTab, 'lastGoodUrl' | 'url'>): string {
  return lastGoodUrl || url;
}

export function savedFromStrip(tabs: readonly StripTab[]): TabToSave[] {
  return tabs
    .map((tab): TabToSave => {
      const { id, title, isHomeTab, projectColor, type, accountUuid, pinned, customTitle } = tab;
      return {
        id,
        url: keptUrl(tab),
        title,
        isHomeTab,
        projectColor,
        type,
        accountUuid,
        pinned,
        ...(customTitle ? { customTitle } : {}),
      };
    })
    .filter(isWorthKeeping);
}

/** The saved tabs as the strip shows them, with a Home tab wherever one can be told. */
export function stripFromSaved(saved: readonly SavedTab[]): SavedTab[] {
  const tabs = saved.filter(isWorthKeeping).map((tab): SavedTab => {
    const isTimeAssistant =
      tab.type === 'time-assistant' || (!tab.type && tab.url.includes(TIME_ASSISTANT_PAGE));
    return isTimeAssistant ? { ...tab, ...TIME_ASSISTANT_TAB, type: 'time-assistant' } : tab;
  });
  const [first, ...others] = tabs;
  if (!first || first.pinned || tabs.some(isHomeTab)) return tabs;
  return [{ ...first, isHomeTab: true }, ...others];
}

/** The tab that a restored strip shows: the one that was shown last, else Home, else the first. */
export function restoredActiveTab(
  tabs: readonly SavedTab[],
  savedId: string | null,
): SavedTab | undefined {
  return tabs.find(({ id }) => id === savedId) ?? tabs.find(isHomeTab) ?? tabs[0];
}

/**
 * The tabs whose pages load at once; the others load when they are first shown. Beside the shown
 * one these are the pages of other accounts and one of the strip's own, which notify while unseen.
 */
export function eagerTabIds(
  tabs: readonly SavedTab[],
  active: SavedTab,
  stripUuid: string | null,
): Set<string> {
  const eager = [active, ...tabs.filter((tab) => isForeignTab(tab, stripUuid))];
  if (!isOwnSiteTab(active, stripUuid)) {
    const own = tabs.filter((tab) => isOwnSiteTab(tab, stripUuid));
    const speaking = own.find(isHomeTab) ?? own[0];
    if (speaking) eager.push(speaking);
  }
  return new Set(eager.map(({ id }) => id));
}
