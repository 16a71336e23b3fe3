import { siteNameOf, userNameOf } from '@common/accounts/names';
import type { AccountRecord } from '@common/accounts/records';
import { siteHostsOf } from '@common/accounts/site-hosts';

/** Shorter ones are parts of ordinary words. */
const SHORTEST = 4;

/** They name nobody, and stand in many lines of the log. */
const COMMON = new Set(['localhost', 'admin', 'home', 'root', 'user']);

/**
 * What names the person wherever it stands: their sites, people in full, and `computerNames`, those of
 * the computer and of its user.
 */
export function privateWordsOf(
  accounts: readonly AccountRecord[],
  computerNames: readonly string[],
): string[] {
  const accountWords = accounts.flatMap((account) => {
    return [...siteHostsOf(account), siteNameOf(account), userNameOf(account)];
  });
  const words = new Set([...accountWords, ...computerNames]);
  return [...words].filter((word) => word.length >= SHORTEST && !COMMON.has(word.toLowerCase()));
}
