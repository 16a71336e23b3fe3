import type { BadgeSource } from '@common/settings/records';
import {
  BADGE_COUNT_PREFIX,
  badgeCountFor,
  parseBadgeCountMessage,
} from '@common/tabs/badge-counts';
import type { TabWindowParts } from '../parts';
import type { TabView } from '../state';
import { BADGE_COUNT_LISTENER_SCRIPT } from './badge-listener';
import { onSiteReport } from './site-reports';

export interface UnreadBadge {
  /** Counts what a new site tab's page reports as unread. */
  watch(tab: TabView): void;
  setBadgeSource(source: BadgeSource): void;
  /** The window shows another account: takes over what its kept tabs counted. */
  badgeAccountChanged(from: string | null, to: string | null): void;
  /** The counts kept aside for an account that isn't the window's. */
  moveKeptCounts(from: string, to: string): void;
  forgetKeptCounts(accountUuid: string): void;
  /** Called with each new number to show. */
  onBadgeCountChanged: ((count: number, detail: { source: BadgeSource }) => void) | null;
}

export function createUnreadBadge({ state }: TabWindowParts): UnreadBadge {
  const kept = state.badgeCountsByOtherAccount;
  let published: { count: number; source: BadgeSource } = { count: 0, source: 'inbox' };

  function publish(): void {
    const source = state.badgeSource;
    const count = badgeCountFor(state.badgeCounts, source);
    if (count === published.count && source === published.source) return;
    published = { count, source };
    badge.onBadgeCountChanged?.(count, { source });
  }

  const badge: UnreadBadge = {
    watch(tab) {
      const { page, type } = tab;
      if (type !== null || !tab.accountUuid) return;
      // Until our script runs in a document, nobody but its own scripts can write such a line.
      let isListening = false;
      page.on('did-navigate', () => (isListening = false));
      page.on('did-finish-load', () => {
        isListening = true;
        page.executeJavaScript(BADGE_COUNT_LISTENER_SCRIPT).catch(() => undefined);
      });
      onSiteReport(tab, BADGE_COUNT_PREFIX, (report) => {
        const read = parseBadgeCountMessage(`${BADGE_COUNT_PREFIX}${report}`);
        if (!read || !isListening) return;
        const counted = { [read.kind]: read.count };
        // Its account may have a new id by now.
        const { accountUuid } = tab;
        if (accountUuid === state.accountUuid) {
          Object.assign(state.badgeCounts, counted);
          publish();
        } else if (accountUuid) {
          kept.set(accountUuid, { ...kept.get(accountUuid), ...counted });
        }
      });
    },

    setBadgeSource(source) {
      state.badgeSource = source;
      publish();
    },

    badgeAccountChanged(from, to) {
      if (from === to) return;
      if (from) kept.set(from, state.badgeCounts);
      state.badgeCounts = { inbox: 0, notifications: 0, ...(to && kept.get(to)) };
      if (to) kept.delete(to);
      publish();
    },

    moveKeptCounts(from, to) {
      const counts = kept.get(from);
      kept.delete(from);
      if (counts && to !== state.accountUuid) kept.set(to, { ...kept.get(to), ...counts });
    },
    forgetKeptCounts: (accountUuid) => void kept.delete(accountUuid),
    onBadgeCountChanged: null,
  };
  return badge;
}
