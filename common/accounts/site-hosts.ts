import { parseWebAddress } from '../sign-in/address';
import type { AccountRecord } from './records';

/** The host names under which an account's site is known, that of its API first. */
export function siteHostsOf({ account }: Pick<AccountRecord, 'account'>): string[] {
  const { apiEndPoint, url } = account?.installation ?? {};
  const hosts = [apiEndPoint, url].flatMap((address) => parseWebAddress(address)?.hostname ?? []);
  return [...new Set(hosts)];
}
