import { BUILD_CONFIG } from '@common/build-config';
import { THEME_COLORS } from '@common/theme';
import { remotePagePreferences } from '@main/accounts/remote-page';
import { sessionManager } from '@main/accounts/session-manager';
import { applyTo, follow, governPopups } from '@main/accounts/user-agent';
import { log, loggableUrl } from '@main/shared/logger';
import { loadLocalPage } from '@main/shared/windows/local-page';
import { WebContentsView, type BrowserWindow, type WebContents } from 'electron';
import { isInstallationHost, isSignInSurface } from '../hosts';
import {
  cancelWaitForInstallationSession,
  completeWaitForInstallationSession,
  sessionAuthenticatesHost,
  waitForInstallationSession,
} from '../installation-session';
import { createDialogWindow, viewBoundsIn } from './dialog-window';
import { followMainFrame } from './main-frame';
import { SignInPopups } from './popups';

const SIGN_IN_PAGE = `https://${BUILD_CONFIG.centralWebHost}/launchpad/login?continue=%2F`;
const HAND_OFF_LIMIT_MS = 20_000;
const ABORTED = -3;
/** What the shell page's browser button sets as its title: it has no other way to say it. */
const BROWSER_SIGNAL = 'browser-sign-in';

interface DialogOptions {
  accountUuid: string;
  parent: BrowserWindow;
  backgroundColor: string;
  /** Offered when the browser can sign in too. */
  switchToBrowser: (() => void) | null;
}

/**
 * loading: the sign-in page is on its way · signing-in: it is shown · hand-off: the sign-in leads
 * to the site, out of sight · completing: signed in · failed: a page could not be loaded ·
 * closed: the window is gone, its pages may still tell of what they did
 */
type Phase = 'loading' | 'signing-in' | 'hand-off' | 'completing' | 'failed' | 'closed';

/** The window in which people sign in to the service's own pages. */
export class AddAccountDialog {
  readonly window: BrowserWindow;
  readonly #view: WebContentsView;
  /** The view forgets its page when that is gone. */
  readonly #page: WebContents;
  readonly #popups: SignInPopups;
  readonly #shellLoaded: Promise<void>;
  #phase: Phase = 'loading';
  #handOffTimer: NodeJS.Timeout | undefined;

  constructor(private readonly options: DialogOptions) {
    const { accountUuid, parent, backgroundColor, switchToBrowser } = options;
    this.window = createDialogWindow(parent, backgroundColor);
    const session = sessionManager.getAccountSession(accountUuid);
    this.#view = new WebContentsView({ webPreferences: remotePagePreferences(session) });
    this.#view.setBounds(viewBoundsIn(this.window));
    this.#page = this.#view.webContents;
    this.#popups = new SignInPopups({
      dialog: this.window,
      onLeftSignIn: (address) => void this.#confirm(address),
    });

    this.window.on('closed', () => this.#end());
    this.window.on('focus', () => this.#focusView());
    this.window.on('page-title-updated', (event, title) => {
      event.preventDefault();
      if (title !== BROWSER_SIGNAL) return;
      log('INFO', 'AddAccountDialog', 'Switched to browser sign-in');
      void this.close().then(switchToBrowser);
    });
    this.#shellLoaded = this.#loadShell();
    this.#loadSignIn();
  }

  /** The host of the site that somebody signed in on; null when the dialog was closed before. */
  async untilSignedIn(): Promise<string | null> {
    while (!this.window.isDestroyed()) {
      const host = await waitForInstallationSession(this.options.accountUuid);
      if (host && !this.window.isDestroyed()) {
        this.#complete();
        return host;
      }
    }
    return null;
  }

  /** Ends when the window is gone. */
  close(): Promise<void> {
    return new Promise((resolve) => {
      this.window.once('closed', () => resolve());
      this.window.close();
    });
  }

  async #loadShell(): Promise<void> {
    const { backgroundColor, switchToBrowser } = this.options;
    try {
      await loadLocalPage(this.window, 'add-account-window', {
        theme: backgroundColor === THEME_COLORS.DARK ? 'dark' : 'light',
        ...(switchToBrowser && { browser: 'offered' }),
      });
    } catch (error) {
      // The sign-in works without the bar above it.
      log('ERROR', 'AddAccountDialog', 'The sign-in bar could not be loaded', {
        error: String(error),
      });
    }
    if (this.window.isDestroyed()) return;
    this.window.show();
    this.window.focus();
    this.window.moveTop();
  }

  #loadSignIn(): void {
    const page = this.#page;
    applyTo(page, SIGN_IN_PAGE);
    follow(page);
    governPopups(page);
    this.#popups.govern(page);
    followMainFrame(page, (address) => this.#follow(address));
    page.on('dom-ready', () => {
      if (this.#phase === 'loading') this.#showView();
    });
    page.on('did-fail-load', (_event, code, description, url, isMainFrame) => {
      if (isMainFrame && code !== ABORTED) this.#fail(`${description} ${loggableUrl(url)}`);
    });
    page.on('render-process-gone', (_event, { reason }) => this.#fail(reason));
    // Its failures are told by the events above.
    page.loadURL(SIGN_IN_PAGE).catch(() => {});
  }

  /** Nothing that its pages do counts any more. */
  get #isOver(): boolean {
    return this.#phase === 'completing' || this.#phase === 'closed';
  }

  #follow(address: string): void {
    if (this.#isOver) return;
    const data = { url: loggableUrl(address) };
    if (isSignInSurface(address)) {
      if (this.#phase !== 'hand-off') return;
      this.#showView();
      log('INFO', 'AddAccountDialog', 'View re-attached — back on an auth surface', data);
      return;
    }
    if (this.#phase !== 'hand-off') {
      this.#hideView('hand-off', 'Finishing sign-in…');
      log('INFO', 'AddAccountDialog', 'View detached for the hand-off', data);
      this.#handOffTimer = setTimeout(() => {
        this.#showView();
        log('INFO', 'AddAccountDialog', 'View re-attached — hand-off did not complete');
      }, HAND_OFF_LIMIT_MS);
    }
    void this.#confirm(address);
  }

  /** A site's own page means that somebody is signed in, if the session reaches that site. */
  async #confirm(address: string): Promise<void> {
    const { accountUuid } = this.options;
    const { hostname } = new URL(address);
    if (!isInstallationHost(hostname)) return;
    if ((await sessionAuthenticatesHost(accountUuid, hostname)) && !this.#isOver) {
      completeWaitForInstallationSession(accountUuid, hostname);
    }
  }

  #complete(): void {
    this.#hideView('completing', 'Adding your account…');
    this.#popups.hideAll();
  }

  #fail(reason: string): void {
    if (this.#isOver) return;
    log('WARN', 'AddAccountDialog', 'The sign-in page could not be loaded', { reason });
    this.#hideView(
      'failed',
      "Couldn't load the sign-in page. Check your internet connection, then close this window and try again.",
    );
  }

  #showView(): void {
    clearTimeout(this.#handOffTimer);
    this.#phase = 'signing-in';
    this.window.contentView.addChildView(this.#view);
    this.#focusView();
  }

  /** Whoever works in another app meanwhile keeps the keyboard: focusing a page raises its window. */
  #focusView(): void {
    // At the quit the page goes before its window.
    if (this.#page.isDestroyed()) return;
    if (this.#phase === 'signing-in' && this.window.isFocused()) this.#page.focus();
  }

  #hideView(phase: Phase, status: string): void {
    clearTimeout(this.#handOffTimer);
    this.#phase = phase;
    this.window.contentView.removeChildView(this.#view);
    void this.#showStatus(status, { isBusy: phase !== 'failed' });
  }

  async #showStatus(text: string, { isBusy }: { isBusy: boolean }): Promise<void> {
    await this.#shellLoaded;
    if (this.window.isDestroyed()) return;
    const call = `setStatus(${JSON.stringify(text)}, ${isBusy})`;
    await this.window.webContents.executeJavaScript(call).catch(() => {});
  }

  #end(): void {
    this.#phase = 'closed';
    clearTimeout(this.#handOffTimer);
    this.#popups.closeAll();
    if (!this.#page.isDestroyed()) this.#page.close();
    cancelWaitForInstallationSession(this.options.accountUuid);
    log('INFO', 'OAuth', 'Add account window closed');
  }
}
