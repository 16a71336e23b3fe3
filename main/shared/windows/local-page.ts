import { app, type BrowserWindow, type WebContents, type WebPreferences } from 'electron';
import path from 'node:path';
import { pathToFileURL } from 'node:url';
import { keepLinksOutside } from './outside-links';

/** Preferences of a page that talks to the main process through its bridge. */
export function localPagePreferences(bridge: 'page' | 'tab-window' = 'page'): WebPreferences {
  return {
    preload: path.join(app.getAppPath(), `preload/${bridge}.cjs`),
    contextIsolation: true,
    nodeIntegration: false,
    sandbox: true,
  };
}

/** What the log calls the page that stands there now. */
const names = new WeakMap<WebContents, string>();

/**
 * Loads a page by its folder in `renderer/`. It has the page bridge, so it stays where it is: whatever
 * would lead it, or a window of its own, elsewhere opens outside the app.
 */
export function loadLocalPage(
  target: BrowserWindow | WebContents,
  page: string,
  query: Record<string, string> = {},
): Promise<void> {
  const contents = 'webContents' in target ? target.webContents : target;
  const isNew = !names.has(contents);
  names.set(contents, page.replace(/-window$/, ''));
  if (isNew) keepLinksOutside(contents, () => names.get(contents) ?? page);
  return contents.loadFile(fileOf(page), { query });
}

export const localPageAddress = (page: string): string => pathToFileURL(fileOf(page)).href;

/** The folder in `renderer/` that the page came from, as the log calls it. */
export const localPageName = (page: WebContents): string =>
  path.posix.basename(path.posix.dirname(new URL(page.getURL()).pathname)).replace(/-window$/, '');

const fileOf = (page: string): string =>
  path.join(app.getAppPath(), 'renderer', page, 'index.html');
