/** "renderer/<name>/index.html" is the page's name; other pages go by their address. */
export function pageName(url: string): string {
  return /\/renderer\/([^/]+)\/index\.html/.exec(url)?.[1] ?? url;
}
