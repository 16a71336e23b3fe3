import { useAccountStore } from '@shared/accounts/account-store';
import { switchableAccountsKey } from '@shared/kit/dialogs/switchable-accounts';
import { useSettingsStore } from '@shared/settings/settings-store';
import { createPinia } from 'pinia';
import { createApp, type App, type Component } from 'vue';
import { typeEarlyKeys } from './early-keys';
import { followCurrentAccount } from './follow-account';
import { followThemeSetting } from './follow-theme-setting';
import { catchLostFocus } from './lost-focus';
import { markPlatform } from './mark-platform';
import { setPageGlobals } from './page-globals';
import PageLoadFailure from './PageLoadFailure.vue';
import { useLogger } from './useLogger';

interface WindowPage {
  root: Component;
  /** The component under which the page writes its log records. */
  logName: string;
  /** Title and closing of the frame that stands in for the root when the accounts can't be loaded. */
  title: string;
  /** A page in a tab has none. */
  close?: () => void;
  /** The page stays with the account that is current when it opens. */
  keepsAccount?: boolean;
  /** Shows the root without accounts or settings too: it tells itself what is missing. */
  showsAnyway?: boolean;
  /** What the page needs beside accounts and settings; it loads at the same time. */
  load?: () => Promise<unknown>;
  /** With everything loaded and the current account known, before the page shows. */
  beforeShow?: (app: App) => unknown;
}

/** Starts a window page with the account and settings stores. */
export async function startWindowPage(page: WindowPage): Promise<void> {
  const logger = useLogger();
  setPageGlobals(logger);
  void markPlatform();
  catchLostFocus();
  window.typeEarlyKeys = typeEarlyKeys;

  const app = createApp(page.root);
  app.use(createPinia());
  const accounts = useAccountStore();
  const settings = useSettingsStore();
  app.provide(switchableAccountsKey, accounts);

  const goToCurrentAccount = followCurrentAccount(page.logName, page.keepsAccount);
  const loads = [settings.loadSettings(), accounts.loadAccounts(), page.load?.()];
  // The failure is shown in the user's theme, so the settings are waited for in any case.
  const failed = (await Promise.allSettled(loads)).find(({ status }) => status === 'rejected');
  if (failed) {
    const error = String((failed as PromiseRejectedResult).reason);
    void logger.error(page.logName, 'Could not load accounts or settings', { error });
  }
  const isShown = !failed || page.showsAnyway;
  if (isShown) {
    await goToCurrentAccount();
    await page.beforeShow?.(app);
  }

  followThemeSetting({ reports: true });
  if (isShown) app.mount('#app');
  else createApp(PageLoadFailure, { title: page.title, close: page.close }).mount('#app');
}
