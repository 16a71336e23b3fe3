import type { SavedTab } from './records';

/** Begins a list of mere pins from other accounts with the account's own Home tab. */
export function withHomeTabBeforePins(
  tabs: SavedTab[],
  { url, title, accountUuid }: { url: string; title: string; accountUuid: string | null },
): SavedTab[] {
  const isHome = (tab: SavedTab): boolean => tab.isHomeTab || tab.id === 'home';
  if (tabs.some(isHome) || !tabs.some((tab) => tab.pinned === true)) return tabs;
  const home: SavedTab = {
    id: 'home',
    url,
    title,
    isHomeTab: true,
    projectColor: null,
    type: null,
    accountUuid,
    order: 0,
  };
  return [home, ...tabs.map((tab, index) => ({ ...tab, order: index + 1 }))];
}
