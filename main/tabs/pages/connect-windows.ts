import { isDocumentEditorLink } from '@common/document-editor/links';
import { parseAddress, parseWebAddress } from '@common/sign-in/address';
import { isIdentityProviderHost } from '@common/sign-in/hosts';
import { isIntegrationAuthPopup } from '@common/sign-in/integrations';
import { hasWindowFeatures } from '@common/sign-in/window-features';
import { openExternalSafe } from '@main/shared/external-links';
import { loggableUrl } from '@main/shared/logger';
import { isRealInput, limitSteps, mayStepOut } from '@main/shared/page-steps';
import type {
  BrowserWindow,
  HandlerDetails,
  WebContents,
  WindowOpenHandlerResponse,
} from 'electron';
import type { TabWindowParts } from '../parts';
import { isUrlFromSameDomain } from '../same-site';
import type { TabView } from '../state';
import { connectTitle } from './connect-mode';
import { ExpectedPopups, type PopupKind } from './expected-popups';
import { destinationOfConnectLink, isBlank } from './link-rules';
import {
  askedSize,
  decideOnFirstAddress,
  deny,
  keepInBounds,
  popupOptions,
  showPopup,
} from './popup-windows';

const SOURCE = 'tab:integration-popup';
/** Schemes that belong to other apps on the computer. */
const OTHER_APPS = new Set(['mailto:', 'tel:', 'slack:', 'msteams:']);

/**
 * A window in which an outside integration signs in. Its title says whose page it shows, its links
 * leave it, the windows that it opens are such windows too, and it ends with its tab.
 */
export class ConnectWindow {
  readonly #page: WebContents;
  readonly #expected = new ExpectedPopups();
  #lastInputAt = -Infinity;

  constructor(
    private readonly popup: BrowserWindow,
    private readonly tab: TabView,
    private readonly parts: TabWindowParts,
  ) {
    this.#page = popup.webContents;
    this.#showWhosePage();
    this.#endWithTab();
    limitSteps(this.#page, tab.page);
    this.#page.on('input-event', (_event, input) => {
      if (isRealInput(input)) this.#lastInputAt = Date.now();
    });
    keepInBounds(this.#page, (url) => this.#sendToOtherApp(url));
    this.#page.setWindowOpenHandler((details) => this.#answerWindowRequest(details));
    this.#page.on('did-create-window', (window, { url, frameName }) =>
      this.#takeWindow(window, { url, frameName }),
    );
  }

  get #site(): string | null {
    return this.parts.links.navigationBaseOf(this.tab);
  }

  #showWhosePage(): void {
    const { popup } = this;
    const show = (): void => popup.setTitle(connectTitle(this.#page.getURL()));
    show();
    this.#page.on('did-navigate', show);
    popup.on('page-title-updated', (event) => event.preventDefault());
  }

  #endWithTab(): void {
    const { popup, tab } = this;
    const { connectWindowContents } = this.parts.state;
    const page = this.#page;
    const end = (): void => {
      if (!popup.isDestroyed()) popup.destroy();
    };
    connectWindowContents.add(page);
    tab.page.once('destroyed', end);
    popup.once('closed', () => {
      connectWindowContents.delete(page);
      if (!tab.page.isDestroyed()) tab.page.off('destroyed', end);
    });
  }

  #answerWindowRequest(details: HandlerDetails): WindowOpenHandlerResponse {
    const { url, features, disposition } = details;
    if (!mayStepOut(this.#page)) return deny();
    if (isBlank(url))
      return this.#sharesTabProcess() ? deny() : this.#allow(details, 'blank-window');
    if (!parseWebAddress(url)) {
      this.#sendToOtherApp(url);
      return deny();
    }
    const sized = hasWindowFeatures(features);
    if (isIntegrationAuthPopup(url, this.#site, { disposition, sized, nested: true })) {
      return this.#allow(details, 'connect-window');
    }
    this.#leaveFor(url, disposition);
    return deny();
  }

  /** An empty window would then belong to the tab's page as much as to the integration's. */
  #sharesTabProcess(): boolean {
    const { page } = this.tab;
    if (page.isDestroyed() || page.getOSProcessId() !== this.#page.getOSProcessId()) return false;
    const from = loggableUrl(this.#page.getURL());
    const message = 'blank window from a Connect window sharing the tab renderer refused';
    this.parts.log('INFO', message, { from });
    return true;
  }

  #allow({ url, frameName, features }: HandlerDetails, kind: PopupKind): WindowOpenHandlerResponse {
    this.#expected.expect({ url, frameName, kind, features });
    const overrideBrowserWindowOptions = popupOptions({
      parent: this.popup,
      session: this.#page.session,
      size: askedSize(features, this.parts.window),
      show: kind !== 'blank-window',
    });
    return { action: 'allow', overrideBrowserWindowOptions };
  }

  #takeWindow(window: BrowserWindow, created: { url: string; frameName: string }): void {
    const permission = this.#expected.take(created);
    if (!permission) {
      const data = { url: loggableUrl(created.url), blank: isBlank(created.url) };
      this.parts.log('WARN', 'integration popup window unmatched, governed anyway', data);
    }
    if (isBlank(created.url)) this.#showOnUse(window, permission?.features ?? '');
    new ConnectWindow(window, this.tab, this.parts);
  }

  /** An integration may open an empty window first, but only to go on with the same sign-in. */
  #showOnUse(window: BrowserWindow, features: string): void {
    const { parts } = this;
    const openerOrigin = originOf(this.#page.getURL());

    const decide = ({ url }: { url: string }): boolean => {
      const site = this.#site;
      const accountSite = isUrlFromSameDomain(url, site);
      const origins = [
        openerOrigin,
        this.#page.isDestroyed() ? null : originOf(this.#page.getURL()),
      ];
      const goesOn =
        isIntegrationAuthPopup(url, site, { nested: true, sized: true }) ||
        (!accountSite && (origins.includes(originOf(url)) || isIdentityProviderHost(hostOf(url))));
      const data = { url: loggableUrl(url), accountSite };
      if (goesOn) {
        parts.log('INFO', 'blank connect window used, shown', data);
        showPopup(window, parts.window, askedSize(features, parts.window));
      } else {
        parts.log('INFO', 'blank connect window pointed elsewhere, sent to the browser', data);
        this.#leaveFor(url);
      }
      return goesOn;
    };
    decideOnFirstAddress(window, decide, (url) => parseWebAddress(url) !== null);
  }

  #leaveFor(url: string, disposition: string | null = null): void {
    const sinceInputMs = Date.now() - this.#lastInputAt;
    const link = { url, site: this.#site, disposition, sinceInputMs };
    const destination = destinationOfConnectLink(link);
    const data = { target: loggableUrl(url), destination, disposition };
    this.parts.log('INFO', 'integration popup link routed', data);
    if (destination === 'new-tab') {
      const { accountUuid } = this.tab;
      this.parts.sendToRenderer('tab-new-window', { url, accountUuid });
    } else if (destination === 'outside') {
      openExternalSafe(url, SOURCE);
    }
  }

  #sendToOtherApp(url: string): void {
    const scheme = parseAddress(url)?.protocol ?? null;
    if (isDocumentEditorLink(url)) this.parts.links.takeOwnLink(this.tab, url);
    else if (scheme && OTHER_APPS.has(scheme)) openExternalSafe(url, SOURCE);
    else this.parts.log('INFO', 'integration popup navigation refused', { scheme });
  }
}

const originOf = (url: string): string | null => parseWebAddress(url)?.origin ?? null;
const hostOf = (url: string): string => parseAddress(url)?.hostname ?? '';
