import type { AccountRecord } from '@common/accounts/records';
import type { ReturnedTab } from '@common/bridge/tab-strip';
import type { TabState, TabToSave } from '@common/tabs/records';
import type { HomeTabSource } from '@common/tabs/special-tabs';
import { currentAccountId, ReplacedAccountIds } from '@main/shared/account-ids';
import {
  addHomeTab,
  forgetAccount,
  forgetTab,
  keepShownTabs,
  keepWithOwner,
  moveEntry,
  tabsOfAccount,
} from './account-tabs';
import { moveToAccountIds } from './older-keys';
import { changeOwners, repairLostOwners, repairPinnedHomes } from './owner-repairs';
import { storedAccounts } from './stored-accounts';
import { TabStateFile, type TabStateLog } from './tab-state-file';
import type { TabStates } from './tab-states';

const SAVE_DELAY_MS = 2000;

export interface TabStateManagerOptions {
  /** Where "tab-state.json" lies. */
  folder: string;
  log: TabStateLog;
  isQuitting: () => boolean;
}

/** The one owner of the saved tabs of all accounts. */
export class TabStateManager {
  private readonly file: TabStateFile;
  private loaded: TabStates | null = null;
  private saveTimer: NodeJS.Timeout | undefined;
  private readonly replacedIds = new ReplacedAccountIds();
  private readonly clearedAccounts = new Set<string>();

  constructor(private readonly options: TabStateManagerOptions) {
    this.file = new TabStateFile(options.folder, options.log);
  }

  /** Read when first needed: a restore may replace the file until the data store is open. */
  private get states(): TabStates {
    return (this.loaded ??= this.file.read());
  }

  /** The tabs to restore, pins of other accounts included. */
  getAccountTabState(accountUuid: string | null): TabState | null {
    return accountUuid ? tabsOfAccount(this.states, this.currentId(accountUuid)) : null;
  }

  countSaved(): { saved: number; accountsWithSavedTabs: number } {
    const counts = [...this.states.values()].map(({ tabs }) => tabs.length);
    return { saved: counts.reduce((a, b) => a + b, 0), accountsWithSavedTabs: counts.length };
  }

  /** Stores what the account's strip shows. */
  saveAccountTabState(
    accountUuid: string | null,
    tabs: readonly TabToSave[],
    activeTabId: string | null,
  ): void {
    if (!accountUuid) return;
    const account = this.currentId(accountUuid);
    if (this.clearedAccounts.has(account)) {
      const message = 'saveAccountTabState: ignoring a save for a deleted account';
      this.options.log('DEBUG', message);
      return;
    }
    const shown = tabs
      .map((tab) => ({ ...tab, accountUuid: this.currentId(tab.accountUuid || account) }))
      .filter((tab) => !this.clearedAccounts.has(tab.accountUuid));
    const changed = keepShownTabs(this.states, account, { tabs: shown, activeTabId });
    if (!changed.own) {
      const message = 'saveAccountTabState: no valid tabs to save after filtering';
      this.options.log('DEBUG', message);
    }
    if (changed.own || changed.others) this.saveState();
  }

  /** Gives the account a Home tab when its saved tabs have none. */
  ensureAccountHome(accountUuid: string, site: Pick<HomeTabSource, 'url' | 'title'>): void {
    const account = this.currentId(accountUuid);
    if (!account || this.clearedAccounts.has(account)) return;
    if (addHomeTab(this.states, account, site)) this.saveState();
  }

  /** A tab that all accounts kept is an ordinary one of its own account again. */
  returnTabToOwner(tab: ReturnedTab): void {
    const owner = tab.accountUuid && this.currentId(tab.accountUuid);
    if (!owner || this.clearedAccounts.has(owner)) return;
    const ordinary = { ...tab, isHomeTab: false, type: null, pinned: false };
    if (keepWithOwner(this.states, ordinary, owner)) this.flushSync();
  }

  /** A tab that was closed leaves its owner's saved tabs. */
  forgetPinnedTab(tabId: string, ownerUuid: string): void {
    if (forgetTab(this.states, this.currentId(ownerUuid), tabId)) this.saveState();
  }

  /** Forgets an account for good: what its pages still save in this run is ignored. */
  clearAccountTabState(accountUuid: string): void {
    const account = this.currentId(accountUuid);
    this.clearedAccounts.add(account);
    forgetAccount(this.states, account);
    this.writeRemoval();
    this.file.removeUnread();
  }

  clearAllTabStates(): void {
    this.states.clear();
    this.writeRemoval();
    this.file.removeUnread();
  }

  /** The account's tabs are kept under its new id. */
  moveAccountEntry(from: string, to: string): void {
    if (moveEntry(this.states, from, to)) this.writeRemoval();
  }

  /** The account's tabs use the session of its new id. */
  accountIdChanged(from: string, to: string): void {
    if (!from || !to || from === to) return;
    this.replacedIds.note(from, to);
    changeOwners(this.states, (owner) => (owner === from ? to : owner));
    this.flushSync();
  }

  /** Takes over the tabs of older files, which were kept under the names of sites. */
  migrateToAccountIds(records: readonly AccountRecord[]): { moved: number; dropped: number } {
    const accounts = storedAccounts(records);
    const counts = moveToAccountIds(this.states, accounts);
    if (counts.moved + counts.dropped > 0) {
      this.options.log('INFO', 'Moved saved tabs to account ids', counts);
      this.write({ allowEmpty: true });
    }
    return counts;
  }

  /**
   * Mends what former accounts and earlier versions left. Whether these are all accounts is asked only
   * when a tab is of another one.
   */
  async repairTabOwners(
    records: readonly AccountRecord[],
    areAllAccounts: () => Promise<boolean>,
  ): Promise<void> {
    const accounts = storedAccounts(records);
    const isOwnerLost = repairLostOwners(new Map(this.states), accounts) > 0;
    const areOwnersGone = isOwnerLost && (await areAllAccounts());
    const count = areOwnersGone ? repairLostOwners(this.states, accounts) : 0;
    if (count > 0) {
      const message = 'Repaired saved tabs stamped with an account that has gone';
      this.options.log('INFO', message, { count });
    }
    const owners = repairPinnedHomes(this.states, accounts);
    if (owners.length > 0) {
      this.options.log('INFO', 'Repaired saved Homes marked as pinned', { owners });
    }
    if (count > 0 || owners.length > 0) this.write({ allowEmpty: true });
  }

  /** The id that an account has now, for one that a page may still hold. */
  private currentId(accountUuid: string): string {
    return currentAccountId(this.replacedIds.current(accountUuid));
  }

  /** Writes soon, a burst of changes once. */
  saveState(): void {
    // The quitting app writes no more after its last flush, and a restored backup must stay.
    if (this.options.isQuitting()) return this.flushSync();
    clearTimeout(this.saveTimer);
    this.saveTimer = setTimeout(() => this.flushSync(), SAVE_DELAY_MS).unref();
  }

  flushSync(): void {
    this.write();
  }

  /** Writes what still waits to be written. */
  finish(): void {
    if (this.saveTimer) this.flushSync();
  }

  /** Writes twice, so that the backup doesn't hold what was removed either. */
  private writeRemoval(): void {
    this.write({ allowEmpty: true });
    this.write({ allowEmpty: true });
  }

  private write(options?: { allowEmpty: boolean }): void {
    clearTimeout(this.saveTimer);
    this.saveTimer = undefined;
    const isLast = this.options.isQuitting();
    if (this.loaded) this.file.write(this.loaded, { ...options, isLast });
  }
}
