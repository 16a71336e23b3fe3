import type { SiteRoute } from '../routes';
import type { World } from '../world/world';

/** Names under which the one server is reached, beside those of the installations. */
export const SITE_HOSTS = {
  centralDomain: 'lumivane.example',
  central: [
    'lumivane.example',
    'www.lumivane.example',
    'auth.lumivane.example',
    'sso.lumivane.example',
    'saml.lumivane.example',
    'login.lumivane-id.example',
  ],
  /** Live updates, by the region of the site. */
  live: { 'us-east-1': 'live.lumivane.example', 'eu-west-1': 'live.eu.lumivane.example' },
  storage: 's3.eu-west-1.cloud.example',
  feed: 'downloads.lumivane.example',
};

export type HostKind = Exclude<SiteRoute['host'], 'any'>;

/** The part of the service that a host name belongs to; every other name is an outside host. */
export function hostKindOf(host: string, world: World): HostKind {
  if (world.installationAt(host)) return 'installation';
  if (SITE_HOSTS.central.includes(host)) return 'central';
  if (host === SITE_HOSTS.feed) return 'feed';
  // The bucket's name may stand in front of the storage host.
  if (host === SITE_HOSTS.storage || host.endsWith(`.${SITE_HOSTS.storage}`)) return 'storage';
  return host.endsWith(`.${SITE_HOSTS.centralDomain}`) ? 'unknown' : 'outside';
}
