import type { Session } from '../sessions/session';
import { allPages } from './page-registry';
import type { WebContents } from './web-contents';

const levels = new WeakMap<Session, Map<string, number>>();

/** Addresses without a host, such as those of files, stand for themselves. */
function siteOf(address: string): string {
  return (URL.canParse(address) && new URL(address).hostname) || address;
}

/** All pages that a session shows of one site have one zoom. */
export function zoomSite(page: WebContents, level: number): void {
  const site = siteOf(page.getURL());
  const known = levels.get(page.session) ?? new Map<string, number>();
  levels.set(page.session, known.set(site, level));
  for (const other of allPages()) {
    if (other.session === page.session && siteOf(other.getURL()) === site)
      other.look.setZoomLevel(level);
  }
}

/** A page that arrives on a site takes its zoom. */
export function takeSiteZoom(page: WebContents): void {
  const level = levels.get(page.session)?.get(siteOf(page.getURL())) ?? 0;
  if (level !== page.look.zoomLevel) page.look.setZoomLevel(level);
}
