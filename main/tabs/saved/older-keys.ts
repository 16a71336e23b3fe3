import type { TabState } from '@common/tabs/records';
import { isHomeTab } from '@common/tabs/special-tabs';
import type { TabStates } from './tab-states';
import { hostOf, type StoredAccount } from './stored-accounts';

/** A random one, or one of the service's: installation and user. No site is called so. */
const ACCOUNT_ID = /^([\da-f]{8}(-[\da-f]{4}){3}-[\da-f]{12}|\d+_\d+)$/i;

/**
 * Earlier versions kept the tabs under the name of the account's site. Gives them to the accounts of
 * those names; tabs that no account takes are dropped. Those under an id stay: its account may only
 * be out of sight.
 */
export function moveToAccountIds(
  states: TabStates,
  accounts: readonly StoredAccount[],
): { moved: number; dropped: number } {
  const counts = { moved: 0, dropped: 0 };
  if (accounts.length === 0) return counts;
  const withName = (name: string): StoredAccount[] =>
    accounts.filter((account) => account.name === name);
  const isCertain = (key: string): boolean => withName(key).length === 1;

  const isName = (key: string): boolean =>
    !ACCOUNT_ID.test(key) && accounts.every(({ uuid }) => uuid !== key);
  const keys = [...states.keys()].filter(isName);
  for (const key of [...keys.filter(isCertain), ...keys.filter((name) => !isCertain(name))]) {
    const entry = states.get(key);
    states.delete(key);
    const namesakes = withName(key);
    const candidates = namesakes.length > 0 ? namesakes : accounts;
    const owner = isCertain(key) ? namesakes[0] : entry && firstVisited(entry, candidates);
    if (!entry || !owner || states.has(owner.uuid)) {
      counts.dropped += 1;
      continue;
    }
    const isShared = namesakes.length > 1;
    const tabs = entry.tabs
      .filter(({ type, url }) => !isShared || type || hostOf(url) === owner.host)
      .map((tab) => (tab.accountUuid === key ? { ...tab, accountUuid: owner.uuid } : tab));
    states.set(owner.uuid, { ...entry, tabs });
    counts.moved += 1;
  }
  return counts;
}

/** The account whose site the tabs show first, Home before the others. */
function firstVisited(
  { tabs }: TabState,
  accounts: readonly StoredAccount[],
): StoredAccount | undefined {
  const hosts = [...tabs.filter(isHomeTab).slice(0, 1), ...tabs].map(({ url }) => hostOf(url));
  for (const host of hosts) {
    const account = host && accounts.find((candidate) => candidate.host === host);
    if (account) return account;
  }
  return undefined;
}
