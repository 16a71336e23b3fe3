import type { SavedTab, TabState, TabToSave } from '@common/tabs/records';
import { createHomeTab, type HomeTabSource, inOrder, isHomeTab } from '@common/tabs/special-tabs';
import { canPinTab, isPinnedElsewhere, mergePinnedTabs } from '@common/tabs/tab-pins';
import { homeFirst, isSavable, toSavedTab } from './savable-tabs';
import type { TabStates } from './tab-states';

/*
 * What an account's strip shows, and how it is kept. A pin that other accounts show too is kept with
 * its owner's tabs; the others remember only its place.
 */

/** The account's own saved tabs, with the pins of the others where they stood. */
export function tabsOfAccount(states: TabStates, accountUuid: string): TabState | null {
  const entry = states.get(accountUuid);
  const own = homeFirst(entry?.tabs.filter(isSavable) ?? []).map((tab) =>
    // A pinned Home can be another account's; the window makes an ordinary pin of it.
    isHomeTab(tab) && tab.accountUuid && !tab.pinned ? { ...tab, accountUuid } : tab,
  );
  const pins = pinsOfOthers(states, accountUuid);
  const tabs = inOrder(mergePinnedTabs(own, pins, entry?.pinSlots));
  if (tabs.length === 0) return null;
  return { activeTabId: null, lastUpdated: '', ...entry, tabs };
}

function pinsOfOthers(states: TabStates, accountUuid: string): SavedTab[] {
  const others = [...states].filter(([owner]) => owner !== accountUuid);
  return others.flatMap(([owner, { tabs }]) =>
    tabs
      .filter((tab) => tab.pinned === true && canPinTab(tab))
      .map((tab) => ({ ...tab, accountUuid: tab.accountUuid ?? owner })),
  );
}

/** Keeps what the strip shows, as far as it can be kept. Answers whose tabs changed. */
export function keepShownTabs(
  states: TabStates,
  accountUuid: string,
  { tabs, activeTabId }: { tabs: readonly TabToSave[]; activeTabId: string | null },
): { own: boolean; others: boolean } {
  const pinSlots: Record<string, number> = {};
  const own: SavedTab[] = [];
  for (const [index, tab] of tabs.entries()) {
    const owner = tab.accountUuid || accountUuid;
    if (isPinnedElsewhere(tab, accountUuid)) {
      if (keepWithOwner(states, tab, owner)) pinSlots[tab.id] = index;
      continue;
    }
    const savable = withSavableUrl(tab, states.get(accountUuid));
    if (savable) own.push(toSavedTab(savable, isHomeTab(tab) ? accountUuid : owner));
  }
  const others = Object.keys(pinSlots).length > 0;
  if (own.length > 0) {
    setEntry(states, accountUuid, {
      tabs: homeFirst(own),
      activeTabId,
      ...(others ? { pinSlots } : {}),
    });
  }
  return { own: own.length > 0, others };
}

/** Keeps a page of the site with its owner's tabs, where it may stand already. */
export function keepWithOwner(states: TabStates, tab: TabToSave, owner: string): boolean {
  const entry = states.get(owner) ?? { tabs: [], activeTabId: null };
  const savable = withSavableUrl(tab, entry);
  if (!savable) return false;
  const kept = toSavedTab(savable, owner);
  const isThere = entry.tabs.some(({ id }) => id === tab.id);
  const tabs = isThere
    ? entry.tabs.map((present) => (present.id === tab.id ? kept : present))
    : [...entry.tabs, kept];
  setEntry(states, owner, { ...entry, tabs: inOrder(tabs) });
  return true;
}

/** A page that is being signed in or out is kept as the page that it was last saved as. */
function withSavableUrl(
  tab: TabToSave,
  entry: Pick<TabState, 'tabs'> | undefined,
): TabToSave | null {
  if (isSavable(tab)) return tab;
  const saved = entry?.tabs.find(({ id }) => id === tab.id);
  return saved && isSavable(saved) ? { ...tab, url: saved.url, title: saved.title } : null;
}

/** Begins the account's tabs with a Home tab. False when they have one. */
export function addHomeTab(
  states: TabStates,
  accountUuid: string,
  site: Pick<HomeTabSource, 'url' | 'title'>,
): boolean {
  const entry = states.get(accountUuid) ?? { tabs: [], activeTabId: null };
  if (!site.url || entry.tabs.some(isHomeTab)) return false;
  const home = createHomeTab({ ...site, accountUuid });
  const activeTabId = entry.activeTabId ?? home.id;
  setEntry(states, accountUuid, { ...entry, activeTabId, tabs: inOrder([home, ...entry.tabs]) });
  return true;
}

export function forgetTab(states: TabStates, accountUuid: string, tabId: string): boolean {
  const entry = states.get(accountUuid);
  const tabs = entry?.tabs.filter(({ id }) => id !== tabId) ?? [];
  if (!entry || tabs.length === entry.tabs.length) return false;
  if (tabs.length === 0) states.delete(accountUuid);
  else setEntry(states, accountUuid, { ...entry, tabs: inOrder(tabs) });
  return true;
}

/** Forgets the account's tabs, also where other accounts hold one or its place. */
export function forgetAccount(states: TabStates, accountUuid: string): void {
  const isOfAccount = (tab: SavedTab): boolean => tab.accountUuid === accountUuid;
  const lostTabs = [
    ...(states.get(accountUuid)?.tabs ?? []),
    ...[...states.values()].flatMap(({ tabs }) => tabs.filter(isOfAccount)),
  ];
  const lostIds = new Set(lostTabs.map(({ id }) => id));
  states.delete(accountUuid);
  for (const [owner, { tabs, pinSlots = {}, ...entry }] of states) {
    const slots = Object.entries(pinSlots).filter(([tabId]) => !lostIds.has(tabId));
    states.set(owner, {
      ...entry,
      tabs: inOrder(tabs.filter((tab) => !isOfAccount(tab))),
      ...(slots.length > 0 ? { pinSlots: Object.fromEntries(slots) } : {}),
    });
  }
}

/** Moves an account's tabs to its new id. More than a Home tab there is worth keeping instead. */
export function moveEntry(states: TabStates, from: string, to: string): boolean {
  const entry = states.get(from);
  if (!entry || from === to) return false;
  const present = states.get(to)?.tabs ?? [];
  if (present.length <= 1 && present.every(isHomeTab)) states.set(to, entry);
  states.delete(from);
  return true;
}

function setEntry(
  states: TabStates,
  accountUuid: string,
  entry: Omit<TabState, 'lastUpdated'>,
): void {
  states.set(accountUuid, { ...entry, lastUpdated: new Date().toISOString() });
}
