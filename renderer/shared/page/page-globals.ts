import type { AccountRecord } from '@common/accounts/records';
import { BUILD_CONFIG } from '@common/build-config';
import type { AppFlags } from '@common/shell/records';
import type { PageLogger } from './useLogger';

interface AppConfig {
  devPortal: { clientID: string };
}

declare global {
  /** Every window page sets these at its start. */
  interface Window {
    __APP_CONFIG__?: AppConfig;
    __API_LOGGER__?: PageLogger;
    /** The main process reads it too, to learn the account of the tabbed and the Timer window. */
    __API_ACCOUNT_STORE__?: { readonly currentAccount: AccountRecord | null };
    /**
     * The two main windows alone read them. Empty when that failed: a flag that is missing is off.
     */
    __APP_FLAGS__?: Partial<AppFlags>;
  }
}

export function setPageGlobals(logger: PageLogger): void {
  window.__APP_CONFIG__ = { devPortal: { clientID: BUILD_CONFIG.devPortalClientId } };
  window.__API_LOGGER__ = logger;
}
