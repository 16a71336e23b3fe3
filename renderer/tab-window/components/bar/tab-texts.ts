import type { AccountMenuEntry } from '@common/accounts/records';
import type { TabNameOrder } from '@common/settings/records';
import { tabShowsAvatar } from '@common/tabs/account-badges';
import type { StripTab } from '@common/tabs/records';
import { cleanTabName, tabDisplayTitle, tabLabel } from '@common/tabs/tab-names';

/** What the looks of all tabs depend on. */
export interface StripLook {
  color: string;
  accountUuid: string | null;
  accountName: string | null;
  hasMixedAccounts: boolean;
  /** The accounts by their ids. */
  entries: ReadonlyMap<string, AccountMenuEntry>;
  /** Letters for the accounts that look like another one. */
  badges: ReadonlyMap<string, string>;
  nameOrder: TabNameOrder;
}

interface TabTexts {
  label: string;
  /** The page's title as the label would show it; a new name that equals it is none. */
  displayTitle: string;
  /** Also the accessible name. */
  tooltip: string;
}

/** Nobody knows the account of a typed tab, or of one whose account is gone. */
export function accountOfTab(
  { type, accountUuid }: Pick<StripTab, 'type' | 'accountUuid'>,
  { entries }: Pick<StripLook, 'entries'>,
): AccountMenuEntry | null {
  return (!type && entries.get(accountUuid ?? '')) || null;
}

export function tabTexts(tab: StripTab, strip: StripLook, isLead: boolean): TabTexts {
  const account = accountOfTab(tab, strip);
  const isNamedByOwner = !isLead && strip.hasMixedAccounts && account !== null;
  const accountName = isNamedByOwner ? account.name : strip.accountName;
  const displayTitle = tabDisplayTitle(tab.title, accountName, isLead, strip.nameOrder);
  const customName = cleanTabName(tab.customTitle);
  const owner = account && tabShowsAvatar(tab, strip.accountUuid) ? ` (${account.name})` : '';
  const page = `${tab.title}${owner}`;
  return {
    label: tabLabel(tab, accountName, isLead, strip.nameOrder),
    displayTitle,
    tooltip: customName ? `${customName}\n${page}` : page,
  };
}
