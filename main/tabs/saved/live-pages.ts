import type { SavedTab, TabToSave, TabType } from '@common/tabs/records';
import { isHomeTab, TIME_ASSISTANT_TAB } from '@common/tabs/special-tabs';
import { isTransientTabUrl } from '@common/tabs/transient-urls';
import { homeTitleToSave, type ShownSite } from './home-title';
import { isUnsavableUrl } from './savable-tabs';

/** An open tab as it is now. */
export interface OpenTab {
  id: string;
  url: string;
  title: string;
  isHomeTab: boolean;
  type: TabType | null;
  accountUuid: string | null;
  pinned: boolean;
  /** Shows a page of another site than its own. */
  isAway: boolean;
}

/**
 * What to save of an account's tabs: those saved before, brought up to date where they are open, then
 * the new ones. A saved tab that isn't open is one that the strip has not restored yet.
 */
export function savedTabsUpToDate(
  saved: readonly SavedTab[],
  open: readonly OpenTab[],
  site: ShownSite,
): TabToSave[] {
  const openHome = open.find(isHomeTab);
  const before = saved.map((tab) =>
    // Restoring gave it another id.
    openHome && isHomeTab(tab) ? { ...tab, id: openHome.id } : tab,
  );
  const isNew = ({ id }: OpenTab): boolean => before.every((tab) => tab.id !== id);
  const tabs = [
    ...before.flatMap((tab) => {
      const live = open.find(({ id }) => id === tab.id);
      if (!live) return [tab];
      return upToDate({ ...live, isHomeTab: isHomeTab(live) || isHomeTab(tab) }, tab, site) ?? [];
    }),
    ...open.filter(isNew).flatMap((tab) => upToDate(tab, undefined, site) ?? []),
  ];
  return [...tabs.filter(isHomeTab), ...tabs.filter((tab) => !isHomeTab(tab))];
}

function upToDate(tab: OpenTab, saved: SavedTab | undefined, site: ShownSite): TabToSave | null {
  const projectColor = saved?.projectColor ?? null;
  if (tab.type === 'time-assistant') return { ...tab, ...TIME_ASSISTANT_TAB, projectColor: null };
  if (isHomeTab(tab)) {
    const url = site.initialUrl ?? saved?.url;
    const title = homeTitleToSave(tab, saved?.title, site);
    return url ? { ...tab, url, title, projectColor } : null;
  }
  const url = urlToSave(tab, saved?.url);
  if (url === null) return null;
  // The title of a sign-in page says nothing of the page that is saved in its place.
  const title = url === tab.url ? titleToSave(tab.title, saved?.title) : (saved?.title ?? '');
  return { ...tab, url, title, projectColor, customTitle: saved?.customTitle };
}

/** Null for a sign-in page of a tab that has shown no other. */
export function urlToSave(
  { url: current, isAway }: Pick<OpenTab, 'url' | 'isAway'>,
  saved = '',
): string | null {
  const isPassing = isAway || isTransientTabUrl(current) || isUnsavableUrl(current);
  if (isPassing && !isUnsavableUrl(saved)) return saved;
  return isUnsavableUrl(current) ? null : current;
}

/** Titles that the site gives its pages before it knows better. */
const GENERIC_TITLES = ['', 'New Tab', 'Lumivane Veltro'];
const HOME_PAGE = 'Home -';

export function titleToSave(current: string, saved = ''): string {
  const isGeneric = GENERIC_TITLES.includes(current) || current.startsWith(HOME_PAGE);
  return isGeneric && saved && !saved.startsWith(HOME_PAGE) ? saved : current;
}
