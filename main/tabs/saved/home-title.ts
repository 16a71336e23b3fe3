import { parseWebAddress } from '@common/sign-in/address';
import { isTransientTabUrl } from '@common/tabs/transient-urls';

/** Whose tabs are saved. */
export interface ShownSite {
  /** The site's root; null when nobody knows it any more. */
  initialUrl: string | null;
  accountName: string | null;
}

/**
 * The name under which Home is saved. It opens at the site's root again, so it doesn't take the name
 * of another page that it shows: it keeps its earlier one.
 */
export function homeTitleToSave(
  { url, title }: { url: string; title: string },
  earlier: string | undefined,
  { initialUrl, accountName }: ShownSite,
): string {
  const ownTitle = isHomePage(url, initialUrl) ? title : '';
  return ownTitle || earlier || (accountName ?? '');
}

/** The root, or one of the pages that the site goes on to from there. */
function isHomePage(url: string, site: string | null): boolean {
  const [page, root] = [parseWebAddress(url), parseWebAddress(site)];
  if (!page || !root || page.host !== root.host) return false;
  return (page.pathname === root.pathname && page.hash === '') || isTransientTabUrl(url);
}
