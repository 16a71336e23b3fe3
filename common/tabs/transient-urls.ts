const PASSING_PAGES = ['/#/idle', '/#/home', '/app/home'];

/** A page that the site shows only on the way to another one. A tab isn't reopened there. */
export function isTransientTabUrl(url: string): boolean {
  return url === '' || url === 'about:blank' || PASSING_PAGES.some((page) => url.includes(page));
}
