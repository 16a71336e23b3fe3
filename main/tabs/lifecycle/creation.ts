import type { TabType } from '@common/tabs/records';
import { currentAccountId } from '@main/shared/account-ids';
import { loggableUrl } from '@main/shared/logger';
import type { TabWindowParts } from '../parts';
import { unloadedPlaceholder, type PendingTab } from '../state';
import { createWantedView, isStillWanted, keepNewView } from './pending-tabs';
import { keepStillUntilShown } from './still-until-shown';

export interface TabOptions {
  type?: TabType | null;
  /** Of an earlier account: the request is dropped. */
  accountEpoch?: number;
  accountUuid?: string | null;
  pinned?: boolean;
  isHomeTab?: boolean;
  /** Gets its page when it is first shown. */
  lazy?: boolean;
  title?: string;
}

export interface TabCreation {
  /** Settles when the tab's turn in the queue is over. */
  createTab(tabId: string, url: string, options?: TabOptions): Promise<void>;
}

export function createTabCreation(parts: TabWindowParts): TabCreation {
  const { state, queue } = parts;

  /**
   * A tab that outlived a change of account, or a reload of the strip's page, is asked for again
   * under its id. Answers whether that was all there is to do.
   */
  function takeUpStandingTab(tabId: string, pending: PendingTab, lazy: boolean): boolean {
    const tab = state.browserViews.get(tabId);
    if (!tab) return false;
    const isSameTab = tab.accountUuid === pending.accountUuid && tab.type === pending.type;
    if (!isSameTab || (!tab.evicted && tab.page.isDestroyed())) {
      parts.closing.discardView(tabId);
      return false;
    }
    if (tab.evicted && !lazy) {
      pending.url = tab.evictedUrl;
      state.browserViews.delete(tabId);
      return false;
    }
    tab.spared = false;
    const title = tab.evicted ? tab.evictedTitle : tab.title;
    parts.sendToRenderer('tab-title-updated', { tabId, title });
    if (tab.evicted) return true;
    const url = tab.page.getURL();
    if (url) parts.sendToRenderer('tab-url-updated', { tabId, url });
    const color = state.tabProjectColor.get(tabId);
    if (color) parts.sendToRenderer('tab-project-color-updated', { tabId, color });
    return true;
  }

  async function create(
    tabId: string,
    pending: PendingTab,
    { lazy, title }: { lazy: boolean; title: string },
  ): Promise<void> {
    const left = await parts.leftPages.takeBack(tabId, pending.accountUuid);
    if (left && isStillWanted(parts, tabId, pending)) state.browserViews.set(tabId, left);
    else left?.page.close();
    if (takeUpStandingTab(tabId, pending, lazy)) return;
    if (lazy) {
      state.browserViews.set(tabId, unloadedPlaceholder({ ...pending, title, lazy }));
      const message = 'Tab restored without a page, waiting for first activation';
      parts.log('DEBUG', message, { tabId });
      return;
    }
    parts.log('INFO', 'Creating tab', { tabId, url: loggableUrl(pending.url) });
    const tab = await createWantedView(parts, tabId, pending);
    if (!tab) return;
    keepNewView(parts, tabId, { pending, tab });
    keepStillUntilShown(parts, tabId, tab);
    tab.page.once('did-stop-loading', () => {
      if (state.activeTabId !== tabId) parts.placement.detachTabView(tab);
    });
    parts.log('DEBUG', 'Tab created offscreen, awaiting tab-switch', { tabId });
  }

  return {
    createTab(tabId, url, options = {}) {
      const { type = null, accountEpoch, accountUuid, pinned, isHomeTab } = options;
      if (accountEpoch !== undefined && accountEpoch !== state.accountEpoch) {
        parts.log('INFO', 'Ignoring a tab requested for the previous account', { tabId });
        return Promise.resolve();
      }
      // It would cover the first-run screen, which has no strip to leave it by.
      if (state.accountUuid === null) return Promise.resolve();
      const owner = accountUuid ? currentAccountId(accountUuid) : state.accountUuid;
      const pending: PendingTab = { url, type, accountUuid: owner, spared: false };
      state.pendingTabCreations.set(tabId, pending);
      if (isHomeTab && owner === state.accountUuid) state.homeTabIds.add(tabId);
      if (pinned) parts.registry.setTabPinned(tabId, true, type);

      return queue.run('Tab creation', async () => {
        if (!isStillWanted(parts, tabId, pending)) return;
        try {
          await create(tabId, pending, { lazy: options.lazy ?? false, title: options.title ?? '' });
        } finally {
          if (state.pendingTabCreations.get(tabId) === pending) {
            state.pendingTabCreations.delete(tabId);
          }
        }
      });
    },
  };
}
