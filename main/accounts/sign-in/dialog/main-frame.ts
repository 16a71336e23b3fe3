import type { WebContents } from 'electron';

/** Tells where the page is being taken, each redirect included. */
export function followMainFrame(page: WebContents, onNavigation: (address: string) => void): void {
  const follow = ({ url, isMainFrame }: { url: string; isMainFrame: boolean }): void => {
    if (isMainFrame) onNavigation(url);
  };
  page.on('did-start-navigation', follow);
  page.on('will-redirect', follow);
}
