import { withinTime } from '@main/shared/time-limit';
import { untilGone } from '@main/shared/windows/until-gone';
import type { TabWindowParts } from '../parts';
import type { TabView } from '../state';

/** Then the account's tabs load as they are; a sign-in later reloads them. */
const SESSION_LIMIT_MS = 5000;
const PAGES_LIMIT_MS = 1000;

export interface TabAccountChanges {
  /**
   * For a change of account. What `spare` names stays until the new account's strip has spoken, and a
   * page that holds on until the person is back, unless nobody can come back.
   */
  destroyAllBrowserViews(options?: {
    spare?: (tabId: string, accountUuid: string | null) => boolean;
  }): void;
  closeTabsOfDeletedAccount(accountUuid: string): void;
  accountIdChanged(from: string, to: string): void;
  /** Settles when a tab of that account may load, after 5 seconds at the latest. Never fails. */
  prepareOtherAccountSession(accountUuid: string | null): Promise<unknown>;
}

export function createTabAccountChanges(parts: TabWindowParts): TabAccountChanges {
  const { state, context } = parts;
  /** Nobody comes back to their tabs. */
  const deletedAccounts = new Set<string>();
  const isOfDeleted = ({ accountUuid }: { accountUuid: string | null }): boolean =>
    accountUuid !== null && deletedAccounts.has(accountUuid);

  /** All tabs, also those that wait for their page, each with its owner. */
  const owners = (): Map<string, string | null> =>
    new Map(
      [...state.pendingTabCreations, ...state.browserViews].map(([tabId, { accountUuid }]) => [
        tabId,
        accountUuid,
      ]),
    );

  /** Gives a kept tab the session of its account's new id, unless its page holds on. */
  function renewKeptTab(tabId: string, tab: TabView): void {
    const { accountUuid } = tab;
    const url = parts.connectMode.keptUrlOf(tab);
    const wasActive = state.activeTabId === tabId;
    parts.leftPages.leave(tabId);
    parts.closing.closeTab(tabId);
    void parts.creation.createTab(tabId, url, { accountUuid, pinned: true }).then(() => {
      const isFree = state.activeTabId === null && parts.getLiveView(tabId) !== null;
      if (wasActive && isFree) return parts.activation.switchTab(tabId);
    });
  }

  /** The tabs of a deleted account stay until the next one takes over, and their pages go on writing. */
  async function clearBehindDeleted(): Promise<void> {
    const tabs = parts.liveViews().flatMap(([, tab]) => (isOfDeleted(tab) ? tab : []));
    const accounts = new Set(tabs.map(({ accountUuid }) => accountUuid));
    await untilGone(
      tabs.map(({ page }) => page),
      PAGES_LIMIT_MS,
    );
    for (const accountUuid of accounts) {
      await context.sessionManager.destroyAccountSession(accountUuid);
    }
  }

  return {
    destroyAllBrowserViews({ spare } = {}) {
      if (!parts.window) return;
      state.accountEpoch++;
      void clearBehindDeleted();
      parts.overlays.dismissOverlays();
      const spared = [...owners()].filter(([tabId, owner]) => spare?.(tabId, owner));
      const isSpared = new Set(spared.map(([tabId]) => tabId));
      const shown = state.activeTabId;
      state.activeTabId = null;
      if (shown !== null) parts.activation.deactivateTab(shown);

      for (const [tabId, pending] of state.pendingTabCreations) {
        if (isSpared.has(tabId)) pending.spared = true;
        else state.pendingTabCreations.delete(tabId);
      }
      for (const [tabId, tab] of state.browserViews) {
        if (!isSpared.has(tabId)) {
          if (spare && !isOfDeleted(tab)) parts.leftPages.leave(tabId);
          else parts.closing.discardView(tabId);
          continue;
        }
        tab.spared = true;
      }
      if (!spare) parts.leftPages.closeAll();
      for (const marks of [state.pinnedTabIds, state.homeTabIds]) {
        for (const tabId of marks) if (!isSpared.has(tabId)) marks.delete(tabId);
      }
    },

    closeTabsOfDeletedAccount(deleted) {
      deletedAccounts.add(deleted);
      parts.unreadBadge.forgetKeptCounts(deleted);
      parts.leftPages.closeAll(deleted);
      state.preparedAccountSessions.delete(deleted);
      // The tabs of the current account go with the change to the next one.
      const isCurrent = deleted === state.accountUuid;
      const tabIds = [...owners()].flatMap(([tabId, owner]) =>
        owner === deleted && (!isCurrent || state.pinnedTabIds.has(tabId)) ? [tabId] : [],
      );
      for (const tabId of tabIds) parts.closing.closeTab(tabId);
      if (tabIds.length > 0) parts.sendToRenderer('tabs-removed', { tabIds });
      parts.reauthentication.releaseReauthWatch(deleted);
    },

    accountIdChanged(from, to) {
      if (!from || !to || from === to) return;
      parts.log('INFO', 'Tabs following an account to its new id', { fromId: from, toId: to });
      if (state.accountUuid === from) state.accountUuid = to;
      state.preparedAccountSessions.delete(from);
      parts.unreadBadge.moveKeptCounts(from, to);
      context.tabStateManager.accountIdChanged(from, to);
      parts.sendToRenderer('tabs-account-id-changed', { fromId: from, toId: to });
      const kept = parts
        .liveViews()
        .filter(([tabId, tab]) => tab.accountUuid === from && state.pinnedTabIds.has(tabId));
      const { pendingTabCreations, browserViews } = state;
      const all = [pendingTabCreations.values(), browserViews.values(), parts.leftPages.all()];
      for (const tab of all.flatMap((tabs) => [...tabs])) {
        if (tab.accountUuid === from) tab.accountUuid = to;
      }
      // The change of account that follows renews the others.
      for (const [tabId, tab] of kept) renewKeptTab(tabId, tab);
      parts.reauthentication.releaseReauthWatch(from);
    },

    prepareOtherAccountSession(accountUuid) {
      if (!accountUuid) return Promise.resolve();
      const prepared =
        state.preparedAccountSessions.get(accountUuid) ??
        withinTime(context.sessionManager.signInStoredAccount(accountUuid), SESSION_LIMIT_MS);
      state.preparedAccountSessions.set(accountUuid, prepared);
      return prepared;
    },
  };
}
