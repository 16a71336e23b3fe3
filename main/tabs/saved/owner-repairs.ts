import type { SavedTab } from '@common/tabs/records';
import { inOrder } from '@common/tabs/special-tabs';
import { isPinnedSavedHome, pinFromSavedHome } from '@common/tabs/tab-pins';
import { addHomeTab, keepWithOwner } from './account-tabs';
import type { StoredAccount } from './stored-accounts';
import type { TabStates } from './tab-states';

/** Gives the tabs of one account to another, in all entries. Answers how many. */
export function changeOwners(
  states: TabStates,
  newOwner: (owner: string, entryOwner: string) => string,
): number {
  let changed = 0;
  for (const [entryOwner, entry] of states) {
    const tabs = entry.tabs.map((tab) => {
      const accountUuid = tab.accountUuid && newOwner(tab.accountUuid, entryOwner);
      if (accountUuid === tab.accountUuid) return tab;
      changed += 1;
      return { ...tab, accountUuid };
    });
    states.set(entryOwner, { ...entry, tabs });
  }
  return changed;
}

/** An account that is gone leaves its tabs to the account that they are saved with. */
export function repairLostOwners(states: TabStates, accounts: readonly StoredAccount[]): number {
  return changeOwners(states, (owner, entryOwner) =>
    isStored(entryOwner, accounts) && !isStored(owner, accounts) ? entryOwner : owner,
  );
}

function isStored(uuid: string, accounts: readonly StoredAccount[]): boolean {
  return accounts.some((account) => account.uuid === uuid);
}

/**
 * Earlier versions let a Home tab be pinned, which then hid the Home tabs of other accounts. Makes
 * ordinary pins of them and gives their owners a Home tab again. Answers the owners.
 */
export function repairPinnedHomes(states: TabStates, accounts: readonly StoredAccount[]): string[] {
  const owners = new Set<string>();
  for (const { uuid: holder } of accounts) {
    const entry = states.get(holder);
    const homes = entry?.tabs.filter(isPinnedSavedHome) ?? [];
    if (!entry || homes.length === 0) continue;
    const pins = new Map(
      homes.map((home) => [home, pinFromSavedHome(home, home.accountUuid ?? holder)]),
    );
    const newHolderOf = (pin?: SavedTab): string => {
      const owner = pin?.accountUuid;
      return owner && isStored(owner, accounts) ? owner : holder;
    };
    const isElsewhere = (tab: SavedTab): boolean => newHolderOf(pins.get(tab)) !== holder;
    const tabs = entry.tabs.filter((tab) => !isElsewhere(tab)).map((tab) => pins.get(tab) ?? tab);
    states.set(holder, { ...entry, tabs: inOrder(tabs) });

    for (const [home, pin] of pins) {
      const owner = newHolderOf(pin);
      owners.add(owner);
      moveSlots(states, home.id, pin.id);
      if (owner !== holder) keepWithOwner(states, pin, owner);
    }
  }
  for (const { uuid, url, name } of accounts) {
    if (owners.has(uuid)) addHomeTab(states, uuid, { url, title: name });
  }
  return [...owners];
}

function moveSlots(states: TabStates, from: string, to: string): void {
  for (const [owner, entry] of states) {
    const { [from]: slot, ...slots } = entry.pinSlots ?? {};
    if (slot === undefined) continue;
    states.set(owner, { ...entry, pinSlots: { ...slots, [to]: slot } });
  }
}
