import { remotePagePreferences } from '@main/accounts/remote-page';
import { openExternalSafe } from '@main/shared/external-links';
import { mayStepOut } from '@main/shared/page-steps';
import { placeOver } from '@main/shared/windows/placement';
import { isAlive } from '@main/shared/windows/stand';
import {
  screen,
  type BrowserWindow,
  type BrowserWindowConstructorOptions,
  type Session,
  type Size,
  type WebContents,
  type WindowOpenHandlerResponse,
} from 'electron';
import { isBlank } from './link-rules';
import { popupSizeFromFeatures } from './popup-size';

/** How long a window stays that a page has opened and not used. */
const UNUSED_MS = 15_000;

export const deny = (): WindowOpenHandlerResponse => ({ action: 'deny' });

interface PopupOptions {
  /** What the window stands over, and goes with. */
  parent: BrowserWindow | null;
  session: Session;
  size: Size;
  show?: boolean;
}

/** Looks and rights of every window that a page may open: an ordinary page in a plain window. */
export function popupOptions(options: PopupOptions): BrowserWindowConstructorOptions {
  const { parent, session, size, show = true } = options;
  return {
    ...placeOver(parent, size),
    ...(isAlive(parent) && { parent }),
    modal: false,
    show,
    autoHideMenuBar: true,
    // Not as in a tab, whose page waits until it is given the keyboard.
    webPreferences: { ...remotePagePreferences(session), focusOnNavigation: true },
  };
}

/** The size that a page asks for, on the display of the window that it belongs to. */
export function askedSize(features: string, window: BrowserWindow | null): Size {
  const display = window
    ? screen.getDisplayMatching(window.getBounds())
    : screen.getPrimaryDisplay();
  return popupSizeFromFeatures(features, display.workArea);
}

export function showPopup(popup: BrowserWindow, parent: BrowserWindow | null, size: Size): void {
  popup.setBounds(placeOver(parent, size));
  popup.show();
}

interface FirstAddress {
  url: string;
  /** The page is there already; otherwise its request has not left yet. */
  isCommitted: boolean;
}

/**
 * Keeps an empty window out of sight until its page goes somewhere. `decide` then shows the window,
 * or answers false to end it before it gets there. Addresses that `counts` refuses are waited out.
 */
export function decideOnFirstAddress(
  popup: BrowserWindow,
  decide: (first: FirstAddress) => boolean,
  counts: (url: string) => boolean = (url) => !isBlank(url),
): void {
  const page = popup.webContents;
  const end = (): void => {
    if (!popup.isDestroyed()) popup.destroy();
  };
  const limit = setTimeout(end, UNUSED_MS);
  let isDecided = false;

  /** Answers whether the page may go on. */
  function settle(first: FirstAddress): boolean {
    if (isDecided || !counts(first.url)) return true;
    isDecided = true;
    clearTimeout(limit);
    const isWanted = decide(first);
    // Its own event is still under way.
    if (!isWanted) setImmediate(end);
    return isWanted;
  }

  popup.once('closed', () => clearTimeout(limit));
  page.on('will-navigate', (event) => {
    if (!settle({ url: event.url, isCommitted: false })) event.preventDefault();
  });
  page.on('did-navigate', (_event, url) => settle({ url, isCommitted: true }));
}

/**
 * Lets a pop-up's page go to web addresses only; `sendAway` gets the others. Nor can the page keep its
 * window from closing.
 */
export function keepInBounds(
  page: WebContents,
  sendAway: (url: string) => void = (url) => void openExternalSafe(url, 'tab:navigation'),
): void {
  page.on('will-navigate', (event) => {
    if (isBlank(event.url) || /^(?:https?|blob):/i.test(event.url)) return;
    event.preventDefault();
    if (mayStepOut(page)) sendAway(event.url);
  });
  page.on('will-prevent-unload', (event) => event.preventDefault());
}
