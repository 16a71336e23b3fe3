import {
  clipboard,
  type BrowserWindow,
  type ContextMenuParams,
  type MenuItemConstructorOptions,
} from 'electron';
import { openExternalSafe } from '../lifecycle/external-links';

/** Links in the window's page open outside the app; the window keeps its own page. */
export function keepLinksOutside(window: BrowserWindow, source: string): void {
  const page = window.webContents;
  page.setWindowOpenHandler(({ url }) => {
    openExternalSafe(url, source);
    return { action: 'deny' };
  });
  page.on('will-navigate', (event) => {
    if (event.url === page.getURL()) return;
    event.preventDefault();
    openExternalSafe(event.url, source);
  });
}

export function linkItems({ linkURL }: ContextMenuParams): MenuItemConstructorOptions[] {
  if (!linkURL) return [];
  return [
    { label: 'Open Link', click: () => void openExternalSafe(linkURL, 'context-menu') },
    { label: 'Copy Link', click: () => clipboard.writeText(linkURL) },
  ];
}
