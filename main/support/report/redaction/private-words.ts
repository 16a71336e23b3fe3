import { siteNameOf, userNameOf } from '@common/accounts/names';
import type { AccountRecord } from '@common/accounts/records';

/** Shorter ones are parts of ordinary words. */
const SHORTEST = 4;

const hostOf = (address = '') => (URL.canParse(address) ? new URL(address).host : '');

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
    // Records of older versions may lack any part.
    const installation = account.account?.installation;
    const hosts = [hostOf(installation?.url), hostOf(installation?.apiEndPoint)];
    return [...hosts, siteNameOf(account), userNameOf(account)];
  });
  const words = new Set([...accountWords, ...computerNames]);
  return [...words].filter((word) => word.length >= SHORTEST && !COMMON.has(word.toLowerCase()));
}
