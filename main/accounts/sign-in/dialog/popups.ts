import { isAuthNavigation } from '@common/sign-in/addresses';
import { parseAddress } from '@common/sign-in/address';
import { isLumivaneHost } from '@common/sign-in/hosts';
import { remotePagePreferences } from '@main/accounts/remote-page';
import { log, loggableUrl } from '@main/shared/logger';
import { openExternalSafe } from '@main/shared/external-links';
import { placeOver } from '@main/shared/windows/placement';
import type { BrowserWindow, WebContents } from 'electron';
import { isSignInSurface } from '../hosts';
import { followMainFrame } from './main-frame';

const SIZE = { width: 520, height: 640 };

interface PopupsOptions {
  dialog: BrowserWindow;
  /** A page off the sign-in pages: perhaps the session is there. */
  onLeftSignIn(address: string): void;
}

/** The windows that sign-in pages open. The user sees them only while they ask for something. */
export class SignInPopups {
  readonly #open = new Set<BrowserWindow>();
  #isOver = false;

  constructor(private readonly options: PopupsOptions) {}

  /** Decides over every window that the page opens, and over theirs. */
  govern(page: WebContents): void {
    const { dialog } = this.options;
    page.setWindowOpenHandler(({ url }) => {
      const keptInApp = isAuthNavigation(url) || isLumivaneHost(parseAddress(url)?.hostname ?? '');
      const visible = keptInApp && isSignInSurface(url);
      log('INFO', 'AddAccountDialog', 'Popup requested', {
        url: loggableUrl(url),
        keptInApp,
        visible,
      });
      if (!keptInApp) {
        openExternalSafe(url, 'window-open');
        return { action: 'deny' };
      }
      return {
        action: 'allow',
        overrideBrowserWindowOptions: {
          ...placeOver(dialog, SIZE),
          parent: dialog,
          alwaysOnTop: dialog.isAlwaysOnTop(),
          autoHideMenuBar: true,
          show: visible,
          webPreferences: remotePagePreferences(page.session),
        },
      };
    });
    page.on('did-create-window', (popup, { url }) => this.#take(popup, url));
  }

  /** The account is being added: nothing is left to ask. */
  hideAll(): void {
    this.#isOver = true;
    for (const popup of this.#open) popup.hide();
  }

  closeAll(): void {
    for (const popup of this.#open) popup.destroy();
  }

  #take(popup: BrowserWindow, url: string): void {
    this.#open.add(popup);
    popup.once('closed', () => this.#open.delete(popup));
    this.govern(popup.webContents);
    // Nor can a page keep its window from closing.
    popup.webContents.on('will-prevent-unload', (event) => event.preventDefault());
    const follow = (address: string): void => {
      if (!this.#isOver) this.#steer(popup, address);
    };
    followMainFrame(popup.webContents, follow);
    follow(url);
  }

  #steer(popup: BrowserWindow, address: string): void {
    const note = (what: string): void =>
      log('INFO', 'AddAccountDialog', what, { url: loggableUrl(address) });
    if (isSignInSurface(address)) {
      if (popup.isVisible()) return;
      popup.show();
      note('Popup shown — back on an auth surface');
      return;
    }
    if (popup.isVisible()) {
      popup.hide();
      note('Popup hidden for the hand-off');
    }
    this.options.onLeftSignIn(address);
  }
}
