import { siteNameOf, userNameOf } from '@common/accounts/names';
import type { AccountRecord } from '@common/accounts/records';

/** Shorter ones are parts of ordinary words. */
const SHORTEST = 4;

const hostOf = (address = '') => (URL.canParse(address) ? new URL(address).host : '');

/** What names the person's accounts wherever it stands: their sites, and people in full. */
export function privateWordsOf(accounts: readonly AccountRecord[]): string[] {
  const words = accounts.flatMap((account) => {
    // Records of older versions may lack any part.
    const installation = account.account?.installation;
    const hosts = [hostOf(installation?.url), hostOf(installation?.apiEndPoint)];
    return [...hosts, siteNameOf(account), userNameOf(account)];
  });
  return [...new Set(words)].filter((word) => word.length >= SHORTEST);
}
