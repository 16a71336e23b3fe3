import type { TabToSave } from '@common/tabs/records';
import { isHomeTab } from '@common/tabs/special-tabs';
import { isUrlFromSameDomain } from './same-site';

export interface ShownSite {
  accountUuid: string;
  /** The root of the account's site. */
  initialUrl: string;
}

/**
 * The strip's tabs as they are worth restoring: Home at the site's root whatever it shows. An own tab
 * that has wandered off to a page of an outside service loses that address: it is kept at the one
 * that it was saved with, if any.
 */
export function restorableTabs(
  tabs: readonly TabToSave[],
  { accountUuid, initialUrl }: ShownSite,
  onDropped: (tab: TabToSave) => void,
): TabToSave[] {
  return tabs.map((tab) => {
    if (isHomeTab(tab)) return { ...tab, isHomeTab: true, url: initialUrl };
    const isOwnSiteTab = !tab.type && (!tab.accountUuid || tab.accountUuid === accountUuid);
    if (!isOwnSiteTab || !tab.url || isUrlFromSameDomain(tab.url, initialUrl)) return tab;
    onDropped(tab);
    return { ...tab, url: '' };
  });
}
