import type { AccountRecord } from '../../accounts/records';
import { parseAddress } from '../../sign-in/address';

/** The hosts on which an account's pages are found. Records of older versions hold an address too. */
export function accountHostsOf(
  record: (AccountRecord & { url?: string }) | null | undefined,
): string[] {
  const { url, apiEndPoint } = record?.account?.installation ?? {};
  const hosts = [record?.url, url, apiEndPoint].map((address) => parseAddress(address)?.hostname);
  return [...new Set(hosts.flatMap((host) => host || []))];
}
