import { linkHandler } from '@main/document-editor/links/link-handler';
import { bringForward, visibleParentWindow } from '@main/shared/windows/stand';
import { listen, raiseInternally, sendToPage } from '@main/shared/registration';
import { openExternalSafeAsync } from '@main/shared/external-links';
import { log } from '@main/shared/logger';
import { showAppPrompt } from '@main/shared/prompt';
import { whenTypingRests } from '@main/shared/typing-rest';
import { app } from 'electron';
import { buildAccountRecord } from './account-record';
import { AddAccount } from './add-account';
import { authenticate } from './browser/authenticate';
import { createBrowserSignIn } from './browser/browser-sign-in';
import type { AccountDelivery } from './browser/complete-sign-in';
import { discardSession, getConfig, postJson } from './browser/exchange';
import { createSchemeClaims } from './browser/scheme-claims';
import type { SignInHost } from './sign-in-host';

export { isBrowserSignInCallback } from './browser/callback';

export interface SignIn {
  /** Starts adding an account: in the user's browser where that works, else in a dialog. */
  addAccount(clientId?: string | null, options?: { inApp?: boolean }): Promise<void>;
  /** Takes a link that `isBrowserSignInCallback` knows, once the app is ready. Never rejects. */
  handleCallback(link: string): Promise<string>;
}

/** Both roads to an account, joined to the running app. */
export function createSignIn(host: SignInHost): SignIn {
  const { dataManager, sessionManager } = host;
  const claims = createSchemeClaims({
    linkHandler,
    loadSettings: () => dataManager.loadSettings(),
    keepForDocumentEditor: (settings) =>
      host.opensDocuments() && settings?.documentEditorDeferToOldApp !== true,
    log: (level, message) => log(level, 'BrowserSignIn', message),
  });

  const browserSignIn = createBrowserSignIn({
    getConfig,
    openExternal: (url) => openExternalSafeAsync(url, 'browser-sign-in'),
    claimScheme: claims.claim,
    prompt: (prompt) =>
      showAppPrompt({ ...prompt, parent: () => visibleParentWindow(host.mainWindow()) }),
    postJson,
    getAccounts: () => dataManager.getAccounts(),
    newAccountUuid: () => sessionManager.generateAccountSessionUuid(),
    authenticate,
    buildAccountRecord: (accountUuid, host, baseUrl) =>
      buildAccountRecord(accountUuid, host, { baseUrl }),
    discardSession,
    pruneDuplicateAuthCookies: (accountUuid, host) =>
      sessionManager.pruneDuplicateAuthCookies(accountUuid, host),
    deliverAccount: (delivery) => deliverAccount(host, delivery),
    openInAppSignIn: () => raiseInternally('open-add-account-window', null, { inApp: true }),
    focusApp() {
      app.focus({ steal: true });
      const window = host.mainWindow();
      if (window) bringForward(window);
    },
    log: (level, message, data) => log(level, 'BrowserSignIn', message, data),
  });
  // The system's links go back to whoever had them before.
  app.once('before-quit', () => browserSignIn.cancel());
  const addAccount = new AddAccount(host, browserSignIn);

  return {
    addAccount: (clientId, request) => addAccount.begin(clientId, request),
    handleCallback: browserSignIn.handleCallback,
  };
}

/** Hears the pages' and the app's own wish to add an account. */
export function registerAddAccount({ addAccount }: Pick<SignIn, 'addAccount'>): void {
  listen('open-add-account-window', (_event, clientId, options) => addAccount(clientId, options));
}

async function deliverAccount(
  host: SignInHost,
  { accountUuid, account, isExistingAccount, installationUrl }: AccountDelivery,
): Promise<boolean> {
  // A crash would take a sign-in that only the memory has.
  await host.sessionManager.flush(accountUuid);
  // The service may have taken long, and the app goes over to that account now.
  await whenTypingRests({ mayTakeFront: true });
  const window = host.mainWindow();
  if (!window) return false;
  sendToPage(window.webContents, 'account-session-ready', { accountUuid, account });
  if (isExistingAccount) {
    host.loadAccountTabs(window, accountUuid, installationUrl);
    // Live updates stopped when the session ended, and nothing else tells them of the new one.
    sendToPage(window.webContents, 'websocket-control', 'connect');
  }
  return true;
}
