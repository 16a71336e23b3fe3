import type { TabToSave } from '@common/tabs/records';
import { isHomeTab } from '@common/tabs/special-tabs';
import { isUrlFromSameDomain } from '../same-site';
import { homeTitleToSave, type ShownSite } from './home-title';

interface SiteOfStrip extends ShownSite {
  accountUuid: string;
  initialUrl: string;
  /** The name that Home was last saved with. */
  homeTitle?: string;
}

/**
 * The strip's tabs as they are worth restoring: Home at the site's root whatever it shows. An own tab
 * that has wandered off to a page of an outside service loses that address: it is kept at the one
 * that it was saved with, if any.
 */
export function withRestorableAddresses(
  tabs: readonly TabToSave[],
  site: SiteOfStrip,
  onDropped: (tab: TabToSave) => void,
): TabToSave[] {
  const { accountUuid, initialUrl, homeTitle } = site;
  return tabs.map((tab) => {
    if (isHomeTab(tab)) {
      const title = homeTitleToSave(tab, homeTitle, site);
      return { ...tab, title, isHomeTab: true, url: initialUrl };
    }
    const isOwnSiteTab = !tab.type && (!tab.accountUuid || tab.accountUuid === accountUuid);
    if (!isOwnSiteTab || !tab.url || isUrlFromSameDomain(tab.url, initialUrl)) return tab;
    onDropped(tab);
    return { ...tab, url: '' };
  });
}
