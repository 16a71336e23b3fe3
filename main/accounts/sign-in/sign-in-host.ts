import type { SettingsRecord } from '@common/settings/records';
import type { SessionManager } from '@main/accounts/session-manager';
import type { AccountSource } from '@main/shared/menus/account-items';
import type { BrowserWindow } from 'electron';

/** The app as a sign-in needs it. */
export interface SignInHost {
  readonly dataManager: AccountSource & { loadSettings(): Promise<SettingsRecord | null> };
  readonly sessionManager: SessionManager;
  /** Then the app's own links stay with it when no sign-in needs them. */
  opensDocuments(): boolean;
  /** What windows carry now. */
  getWindowBackgroundColor(): string;
  /** Takes the new account, and carries what is asked on the way to it. */
  mainWindow(): BrowserWindow | null;
  showMainWindow(window: BrowserWindow): void;
  /** Somebody signed in again to an account whose tabs the window may hold. */
  loadAccountTabs(window: BrowserWindow, accountUuid: string, installationUrl: string): void;
}
