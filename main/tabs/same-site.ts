import { parseWebAddress } from '@common/sign-in/address';

/** Stands in for a site that nobody knows: relative addresses still lie on it. */
const NOWHERE = new URL('https://unknown.invalid');

/** Whether the address, as a page of the site would open it, lies on the site. A subdomain doesn't. */
export function isUrlFromSameDomain(address: string, site: string | null): boolean {
  const base = parseWebAddress(site) ?? NOWHERE;
  if (!URL.canParse(address, base)) return false;
  const { protocol, hostname } = new URL(address, base);
  return (protocol === 'https:' || protocol === 'http:') && hostname === base.hostname;
}
