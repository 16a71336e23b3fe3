import type { AccountSite } from '@common/accounts/records';
import { messageOf } from '@common/errors/message-of';
import { sendToPage } from '@main/shared/registration';
import { log } from '@main/shared/logger';
import { showAppPrompt } from '@main/shared/prompt';
import { showMessage } from '@main/shared/system-dialogs';
import { whenTypingRests } from '@main/shared/typing-rest';
import { bringToFront, isAlive } from '@main/shared/windows/stand';
import type { BrowserWindow } from 'electron';
import { buildAccountRecord } from './account-record';
import type { BrowserSignIn } from './browser/browser-sign-in';
import { mayStoreAccount } from './confirm-move';
import { AddAccountDialog } from './dialog/add-account-dialog';
import type { SignInHost } from './sign-in-host';

/** Starts a sign-in that ends in a new account: with the browser, or in the one dialog. */
export class AddAccount {
  #dialog: AddAccountDialog | null = null;

  constructor(
    private readonly host: SignInHost,
    private readonly browserSignIn: Pick<BrowserSignIn, 'isAvailable' | 'start'>,
  ) {}

  get window(): BrowserWindow | null {
    return this.#dialog?.window ?? null;
  }

  async begin(clientId?: string | null, { inApp = false } = {}): Promise<void> {
    if (this.window) {
      bringToFront(this.window);
      return;
    }
    const { browserSignIn, host } = this;
    const parent = host.mainWindow();
    if (!parent) {
      log('ERROR', 'OAuth', 'Cannot open OAuth window: no window available');
      return;
    }
    if (!parent.isVisible()) host.showMainWindow(parent);

    if (!inApp && browserSignIn.isAvailable()) {
      log('INFO', 'OAuth', 'Add account: signing in with the browser');
      const answer = await browserSignIn.start();
      if (answer.started || answer.reason !== 'unavailable') return;
      // Another request may have opened the dialog meanwhile.
      await this.begin(clientId, { inApp: true });
      return;
    }
    await this.#signInWithDialog(parent, clientId);
  }

  async #signInWithDialog(parent: BrowserWindow, clientId?: string | null): Promise<void> {
    const { browserSignIn, host: app } = this;
    const { sessionManager } = app;
    const accountUuid = sessionManager.generateAccountSessionUuid();
    const loggedId = clientId ? '***' : null;
    log('INFO', 'OAuth', 'Opening OAuth add account window', { clientId: loggedId, accountUuid });

    const dialog = new AddAccountDialog({
      accountUuid,
      parent,
      backgroundColor: app.getWindowBackgroundColor(),
      switchToBrowser: browserSignIn.isAvailable() ? () => void browserSignIn.start() : null,
    });
    this.#dialog = dialog;
    dialog.window.once('closed', () => (this.#dialog = null));

    const host = await dialog.untilSignedIn();
    const account = host && (await this.#readAccount(dialog, { accountUuid, host, parent }));
    const isWanted = account && (await this.#mayStore(account, parent));
    // A crash would take a sign-in that only the memory has.
    if (isWanted) await sessionManager.flush(accountUuid);
    if (!isWanted || !isAlive(parent)) {
      // Nobody else knows of this session.
      await sessionManager.destroyAccountSession(accountUuid);
      return;
    }
    const { id: installationId, region } = account.installation;
    const data = { accountUuid, installationHost: host, installationId, region };
    log('INFO', 'OAuth', 'Account session ready', data);
    sendToPage(parent.webContents, 'account-session-ready', { accountUuid, account });
  }

  #mayStore(account: AccountSite, parent: BrowserWindow): Promise<boolean> {
    return mayStoreAccount(account, {
      getAccounts: () => this.host.dataManager.getAccounts(),
      prompt: (question) => showAppPrompt({ ...question, parent, unasked: true }),
    });
  }

  /** Closes the dialog either way; a dialog that the user closed meanwhile adds nothing. */
  async #readAccount(
    dialog: AddAccountDialog,
    signedIn: { accountUuid: string; host: string; parent: BrowserWindow },
  ): Promise<AccountSite | null> {
    const { accountUuid, host, parent } = signedIn;
    try {
      const account = await buildAccountRecord(accountUuid, host);
      if (dialog.window.isDestroyed()) return null;
      await dialog.close();
      return account;
    } catch (error) {
      log('ERROR', 'OAuth', 'Signed in but could not read the account details', {
        accountUuid,
        installationHost: host,
        error: messageOf(error),
      });
      if (dialog.window.isDestroyed()) return null;
      await dialog.close();
      void tellOfFailure(host, parent);
      return null;
    }
  }
}

async function tellOfFailure(host: string, parent: BrowserWindow): Promise<void> {
  if (!(await whenTypingRests())) return;
  await showMessage(parent, {
    type: 'error',
    title: 'Could not finish adding the account',
    message: `Signed in to ${host}, but the account details could not be read.`,
    detail:
      'Please try adding the account again. If it keeps happening, choose Help → Report a Problem to save a report you can send to support.',
    buttons: ['OK'],
  });
}
