import type { SavedTab } from './records';
import { createHomeTab, HOME_TAB_ID, type HomeTabSource, inOrder, isHomeTab } from './special-tabs';

/*
 * A pinned tab is kept in all accounts. It stays its owner's: it shows the owner's page in the
 * owner's session, and is saved with the owner's tabs.
 */

type PinnableTab = Pick<SavedTab, 'id' | 'isHomeTab' | 'type'>;
type MaybePinnedTab = PinnableTab & { pinned?: boolean };

/** Only pages of the service can be kept in all accounts. */
export function canPinTab(tab: PinnableTab | null | undefined): boolean {
  return tab != null && !isHomeTab(tab) && !tab.type;
}

export function isPinnedElsewhere(
  tab: MaybePinnedTab & Pick<SavedTab, 'accountUuid'>,
  accountUuid: string,
): boolean {
  const isOfOther = Boolean(tab.accountUuid) && tab.accountUuid !== accountUuid;
  return tab.pinned === true && canPinTab(tab) && isOfOther;
}

/** Earlier versions let a Home tab be pinned. */
export function isPinnedSavedHome(tab: MaybePinnedTab): boolean {
  return tab.pinned === true && isHomeTab(tab);
}

/** The ordinary pin that a pinned Home becomes. */
export function pinFromSavedHome(tab: SavedTab, ownerUuid: string): SavedTab {
  const id = tab.id === HOME_TAB_ID ? `pinned-root-${ownerUuid}` : tab.id;
  return { ...tab, id, isHomeTab: false, pinned: true, accountUuid: ownerUuid };
}

/** Puts pins where they stood in an account's list, never before its Home tab. */
export function mergePinnedTabs<Tab extends PinnableTab>(
  tabs: readonly Tab[],
  pins: readonly Tab[],
  slots: Readonly<Record<string, number>> = {},
): Tab[] {
  const [first] = tabs;
  const lowest = first && isHomeTab(first) ? 1 : 0;
  const merged = [...tabs];
  const placed = pins
    .map((pin) => ({ pin, slot: slots[pin.id] ?? NaN }))
    .filter(({ slot }) => Number.isInteger(slot))
    .sort((a, b) => a.slot - b.slot);
  for (const { pin, slot } of placed) merged.splice(Math.max(slot, lowest), 0, pin);
  const isPlaced = new Set(placed.map(({ pin }) => pin));
  return [...merged, ...pins.filter((pin) => !isPlaced.has(pin))];
}

/** Begins a list of mere pins from other accounts with the account's own Home tab. */
export function withHomeTabBeforePins(tabs: SavedTab[], home: HomeTabSource): SavedTab[] {
  if (tabs.some(isHomeTab) || !tabs.some((tab) => tab.pinned === true)) return tabs;
  return inOrder([createHomeTab(home), ...tabs]);
}
