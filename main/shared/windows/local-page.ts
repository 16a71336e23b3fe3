import { app, type BrowserWindow, type WebPreferences } from 'electron';
import path from 'node:path';
import { pathToFileURL } from 'node:url';

/** Preferences of a page that talks to the main process through the page bridge. */
export function localPagePreferences(): WebPreferences {
  return {
    preload: path.join(app.getAppPath(), 'preload/page.cjs'),
    contextIsolation: true,
    nodeIntegration: false,
    sandbox: true,
  };
}

/** Loads a page by its folder in `renderer/`. */
export function loadLocalPage(
  window: Pick<BrowserWindow, 'loadFile'>,
  page: string,
  query: Record<string, string> = {},
): Promise<void> {
  return window.loadFile(fileOf(page), { query });
}

export const localPageAddress = (page: string): string => pathToFileURL(fileOf(page)).href;

const fileOf = (page: string): string =>
  path.join(app.getAppPath(), 'renderer', page, 'index.html');
