import type { SavedTab } from './records';

/** The id of a restored Home tab; a new one has an id like any other tab's. */
export const HOME_TAB_ID = 'home';

/** The address only tells the strip to open the app's own page; no system knows it. */
export const TIME_ASSISTANT_TAB = { url: 'lvdesk://time-assistant', title: 'Time Assistant' };

export function isHomeTab({ id, isHomeTab }: Pick<SavedTab, 'id' | 'isHomeTab'>): boolean {
  return isHomeTab || id === HOME_TAB_ID;
}

export interface HomeTabSource {
  /** The account's site. */
  url: string;
  title: string;
  accountUuid: string | null;
}

export function createHomeTab({ url, title, accountUuid }: HomeTabSource): SavedTab {
  return {
    id: HOME_TAB_ID,
    url,
    title,
    isHomeTab: true,
    projectColor: null,
    type: null,
    accountUuid,
    order: 0,
  };
}

/** Numbers tabs in the order of their list. */
export function inOrder(tabs: readonly SavedTab[]): SavedTab[] {
  return tabs.map((tab, order) => ({ ...tab, order }));
}
