import { BUILD_CONFIG, CENTRAL_HOSTS } from '@common/build-config';
import { isLumivaneAuthRelayHost } from '@common/sign-in/hosts';

const { serviceDomain, feedStorage, helpPage, supportSite } = BUILD_CONFIG;

const SHARED_HOSTS = new Set([
  ...CENTRAL_HOSTS,
  ...[feedStorage, helpPage, supportSite].map((address) => new URL(address).host),
]);

const HOST = new RegExp(
  `(?<![\\w.-])(?:[a-z\\d-]{1,63}\\.){1,4}${serviceDomain.replace(/\./g, '\\.')}(?![\\w-])`,
  'gi',
);

/** Takes out the hosts of people's sites: also of those whose accounts are no longer here. */
export function withoutSiteHosts(text: string, replacement: string): string {
  if (!text.includes(serviceDomain)) return text;
  return text.replace(HOST, (found) => {
    const host = found.toLowerCase();
    return SHARED_HOSTS.has(host) || isLumivaneAuthRelayHost(host) ? found : replacement;
  });
}
