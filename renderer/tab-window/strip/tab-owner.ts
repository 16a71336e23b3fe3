import type { StripTab } from '@common/tabs/records';

type OwnedTab = Pick<StripTab, 'type' | 'accountUuid'>;

/** A page of another account's site, kept in this account's strip. */
export function isForeignTab({ type, accountUuid }: OwnedTab, stripUuid: string | null): boolean {
  return !type && Boolean(accountUuid) && accountUuid !== stripUuid;
}

/** A page of the strip's own site. */
export function isOwnSiteTab(tab: OwnedTab, stripUuid: string | null): boolean {
  return !tab.type && !isForeignTab(tab, stripUuid);
}
