import type { BrowserWindow, ContextMenuParams } from 'electron';
import { openExternalSafe } from '../external-links';
import { copyText } from '../logger';
import type { MenuItems } from '../menu-groups';

/** Links in the window's page open outside the app; the window keeps its own page. */
export function keepLinksOutside(window: BrowserWindow, name: string): void {
  const page = window.webContents;
  page.setWindowOpenHandler(({ url }) => {
    openExternalSafe(url, `${name}:window-open`);
    return { action: 'deny' };
  });
  page.on('will-navigate', (event) => {
    if (event.url === page.getURL()) return;
    event.preventDefault();
    openExternalSafe(event.url, `${name}:will-navigate`);
  });
}

export function linkItems({ linkURL }: ContextMenuParams, name: string): MenuItems {
  if (!linkURL) return [];
  return [
    { label: 'Open Link', click: () => openExternalSafe(linkURL, `${name}:context-menu`) },
    { label: 'Copy Link', click: () => void copyText(linkURL) },
  ];
}
