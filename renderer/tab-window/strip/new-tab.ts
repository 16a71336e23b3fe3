import { BUILD_CONFIG } from '@common/build-config';
import { useAccountStore } from '@shared/accounts/account-store';
import { activeTabOf, type StripState } from './state';
import { isForeignTab } from './tab-owner';
import type { TabList } from './tab-list';

/** Opens a new tab on the site that the user is on: that of a kept tab, or the strip's own. */
export function createNewTabCommand(state: StripState, list: TabList): () => void {
  const accounts = useAccountStore();
  const siteOf = (accountUuid: string | null) =>
    accounts.accounts.find(({ uuid }) => uuid === accountUuid)?.account.installation.url;
  const options = { title: 'New Tab', allowDuplicate: true };

  return () => {
    const active = activeTabOf(state);
    const isForeign = active && isForeignTab(active, state.stripAccountUuid);
    const foreignSite = isForeign && siteOf(active.accountUuid);
    if (foreignSite) {
      list.addTab(foreignSite, { ...options, ownerAccountUuid: active.accountUuid });
      return;
    }
    if (!state.homeUrl || state.homeUrl === BUILD_CONFIG.defaultSite) {
      state.homeUrl = accounts.currentAccount?.account.installation.url || null;
    }
    list.addTab(state.homeUrl ?? BUILD_CONFIG.defaultSite, options);
  };
}
