import type { BrowserWindow } from 'electron';

/** What a caller can say when it asks for one of the small windows. */
export interface WindowRequest {
  /** The window that the user was in; decides the display. */
  opener?: BrowserWindow | null;
  /** Asked for by a page, whose window becomes the parent. */
  fromRenderer?: boolean;
  parentWindow?: BrowserWindow | null;
  /** Settings: the tab to show. */
  tab?: string;
  /** Settings: look for updates once shown. */
  checkForUpdates?: boolean;
  /** The Update window: it comes by itself. "inactive": while the user is in another app. */
  unasked?: 'inactive' | 'active';
  /** Quick Log Time: text to begin with. */
  prefill?: { text: string };
}
