import { BUILD_CONFIG } from '@common/build-config';
import type { SavedTab, TabToSave } from '@common/tabs/records';
import { inOrder, isHomeTab } from '@common/tabs/special-tabs';
import { savedTabName, titleOrAddress } from '@common/tabs/tab-names';
import { canPinTab } from '@common/tabs/tab-pins';

const SIGN_IN_AND_OUT = [
  '/launchpad/login',
  '/auth/login',
  '/authenticate',
  'logout',
  'signout',
  'signedout',
  'signed-out',
  'logged-out',
  'loggedout',
  '/launchpad/',
  `${BUILD_CONFIG.serviceDomain}/launchpad`,
];

/** A tab restored on such a page would sign in with a used-up address, or sign the user out. */
export function isUnsavableUrl(url: string): boolean {
  const address = url.toLowerCase();
  return address === '' || SIGN_IN_AND_OUT.some((part) => address.includes(part));
}

export function isSavable(tab: Pick<SavedTab, 'id' | 'isHomeTab' | 'type' | 'url'>): boolean {
  return isHomeTab(tab) || Boolean(tab.type) || !isUnsavableUrl(tab.url);
}

/** Begins the list with its Home tab, the only one that stays. */
export function homeFirst(tabs: readonly SavedTab[]): SavedTab[] {
  const home = tabs.find(isHomeTab);
  const others = tabs.filter((tab) => !isHomeTab(tab));
  return inOrder(home ? [{ ...home, isHomeTab: true }, ...others] : others);
}

/** The tab as the file holds it, saved for the account whose session it uses. */
export function toSavedTab(tab: TabToSave, accountUuid: string): SavedTab {
  return {
    id: tab.id,
    url: tab.url,
    title: titleOrAddress(tab),
    isHomeTab: isHomeTab(tab),
    projectColor: tab.projectColor || null,
    type: tab.type || null,
    accountUuid,
    ...(tab.pinned === true && canPinTab(tab) ? { pinned: true } : {}),
    ...savedTabName(tab),
    order: 0,
  };
}
