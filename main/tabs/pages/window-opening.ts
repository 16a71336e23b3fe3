import { loggableUrl } from '@main/shared/logger';
import { limitSteps, mayStepOut } from '@main/shared/page-steps';
import type { BrowserWindow, WebContents } from 'electron';
import type { TabWindowParts } from '../parts';
import type { TabView } from '../state';
import { ConnectWindow } from './connect-windows';
import { ExpectedPopups, type PopupKind } from './expected-popups';
import { destinationOfWindow, isBlank, type WindowLink } from './link-rules';
import { DEFAULT_POPUP_SIZE } from './popup-size';
import {
  askedSize,
  decideOnFirstAddress,
  deny,
  keepInBounds,
  popupOptions,
  showPopup,
} from './popup-windows';

type Asked = Pick<WindowLink, 'url' | 'from' | 'disposition' | 'features'>;

/** Decides over the windows that a tab's page opens, and over those of its sign-in windows. */
export function governWindowsOf(page: WebContents, tab: TabView, parts: TabWindowParts): void {
  const { links } = parts;
  const { session } = page;
  const expected = new ExpectedPopups();
  // A tab has one limit for its page and all windows that come of it.
  limitSteps(page, page === tab.page ? undefined : tab.page);

  const requestOf = (asked: Asked): WindowLink => ({
    ...asked,
    site: links.navigationBaseOf(tab),
    type: tab.type,
  });
  const sizeOf = (kind: PopupKind, features: string) =>
    kind === 'sign-in-window' ? DEFAULT_POPUP_SIZE : askedSize(features, parts.window);

  /** Takes the link where it belongs; answers the kind of its window when it gets one of its own. */
  function popupFor(asked: Asked, opener: WebContents | null): PopupKind | null {
    const { url } = asked;
    if (links.takeOwnLink(tab, url) || !mayStepOut(page)) return null;
    const request = requestOf(asked);
    const destination = destinationOfWindow(request);
    switch (destination) {
      case 'nothing':
        return null;
      case 'outside':
        links.stepOut(page, () => links.openExternalUrl(url, request.site));
        return null;
      case 'new-tab':
        links.stepOut(page, () => {
          if (tab.type === 'external') parts.sendToRenderer('tab-new-window', { url });
          else links.openLinkInNewTab(url, tab.accountUuid, opener);
        });
        return null;
      default:
        noteKept(destination, asked, parts);
        return destination;
    }
  }

  function adopt(popup: BrowserWindow, kind: PopupKind): void {
    if (kind === 'connect-window') {
      new ConnectWindow(popup, tab, parts);
      return;
    }
    keepInBounds(popup.webContents);
    governWindowsOf(popup.webContents, tab, parts);
  }

  function followBlankWindow(popup: BrowserWindow, asked: Asked): void {
    popup.webContents.setWindowOpenHandler(deny);
    decideOnFirstAddress(popup, ({ url, isCommitted }) => {
      const kind = popupFor({ ...asked, url }, isCommitted ? null : popup.webContents);
      if (!kind) {
        parts.log('INFO', 'scripted popup navigated, routing', { url: loggableUrl(url) });
        return false;
      }
      showPopup(popup, parts.window, sizeOf(kind, asked.features));
      adopt(popup, kind);
      return true;
    });
  }

  page.setWindowOpenHandler(({ url, frameName, features, disposition }) => {
    const kind = popupFor({ url, from: page.getURL(), features, disposition }, page);
    if (!kind) return deny();
    expected.expect({ url, frameName, kind, features });
    const size = sizeOf(kind, features);
    const show = kind !== 'blank-window';
    const options = popupOptions({ parent: parts.window, session, size, show });
    return { action: 'allow', overrideBrowserWindowOptions: options };
  });

  page.on('did-create-window', (popup, { url, frameName, disposition }) => {
    const permission = expected.take({ url, frameName });
    const features = permission?.features ?? '';
    const asked = { url, from: page.getURL(), disposition, features };
    if (isBlank(url)) {
      followBlankWindow(popup, asked);
      return;
    }
    const isSignIn =
      (permission?.kind ?? destinationOfWindow(requestOf(asked))) === 'sign-in-window';
    if (!permission && !isSignIn) {
      const message = 'integration popup window unmatched, governed anyway';
      parts.log('WARN', message, { url: loggableUrl(url) });
    }
    adopt(popup, isSignIn ? 'sign-in-window' : 'connect-window');
  });
}

function noteKept(kind: PopupKind, { url, from, disposition }: Asked, parts: TabWindowParts): void {
  if (kind === 'blank-window') return;
  const message =
    kind === 'sign-in-window'
      ? 'auth navigation kept in-app (sign-in)'
      : 'integration auth kept in-app (popup)';
  parts.log('INFO', message, { target: loggableUrl(url), from: loggableUrl(from), disposition });
}
