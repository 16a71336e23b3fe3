import type { ContextMenuParams, WebContents } from 'electron';
import { openExternalSafe } from '../external-links';
import { copyText } from '../logger';
import type { MenuItems } from '../menus/menu-groups';

/** Links open outside the app, and the page stays; `name` says in the log whose links they were. */
export function keepLinksOutside(page: WebContents, name: () => string): void {
  page.setWindowOpenHandler(({ url }) => {
    openExternalSafe(url, `${name()}:window-open`);
    return { action: 'deny' };
  });
  page.on('will-navigate', (event) => {
    if (event.url === page.getURL()) return;
    event.preventDefault();
    openExternalSafe(event.url, `${name()}:will-navigate`);
  });
}

export function linkItems({ linkURL }: ContextMenuParams, name: string): MenuItems {
  if (!linkURL) return [];
  return [
    { label: 'Open Link', click: () => openExternalSafe(linkURL, `${name}:context-menu`) },
    { label: 'Copy Link', click: () => void copyText(linkURL) },
  ];
}
