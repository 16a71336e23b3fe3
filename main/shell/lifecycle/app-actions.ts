import type { ThemeSetting } from '@common/settings/records';
import { THEME_COLORS, toThemeSource } from '@common/theme';
import { sendToPage } from '@main/shared/registration';
import { bringForward } from '@main/shared/windows/stand';
import { nativeTheme, type BrowserWindow } from 'electron';
import { primaryWindow, tabWindowOf, timerWindowOf } from './main-windows';
import type { RunningApp } from './running-app';

export type AppActions = ReturnType<typeof createAppActions>;

/** What menus, messages and other windows ask of the main windows. */
export function createAppActions(running: RunningApp) {
  /** The Timer window, created when there is none; null where the app has no Timer. */
  async function ensureTimerWindow(options?: {
    unasked?: boolean;
    stealFocus?: boolean;
  }): Promise<BrowserWindow | null> {
    if (!running.capabilities.timerWindow) return null;
    const open = timerWindowOf(running);
    if (open) return open;
    await running.timerAppWindowManager?.create(options);
    const window = timerWindowOf(running);
    if (window && running.websocketAuthState !== undefined) {
      const isSignedIn = running.websocketAuthState === true;
      sendToPage(window.webContents, 'websocket-auth-state-changed', isSignedIn);
    }
    return window;
  }

  const reportFailure = (error: unknown): void => {
    running.logger.log('ERROR', 'App', 'The Timer window could not be opened', {
      error: String(error),
    });
  };

  return {
    ensureTimerWindow,

    showTimerWindow: (): void => running.timerAppWindowManager?.show(),

    toggleTimerWindow(): void {
      if (timerWindowOf(running)) running.timerAppWindowManager?.toggle();
      else void ensureTimerWindow().catch(reportFailure);
    },

    showMainWindow(): void {
      const window = primaryWindow(running);
      if (window) bringForward(window);
    },

    showDocumentEditorWindow(options?: { unasked?: boolean }): void {
      if (running.capabilities.documentEditor) running.documentEditorWindowManager?.show(options);
    },

    /** Asks the page of the primary window, whose account store makes the change. */
    switchAccount(accountUuid: string, accountName?: string): boolean {
      const window = primaryWindow(running);
      if (!window) return false;
      const account = { accountUuid, accountName };
      // The tabbed window waits for its page, which may still be loading.
      if (window === tabWindowOf(running)) running.tabWindowManager?.switchAccount(account);
      else sendToPage(window.webContents, 'switch-account', account);
      return true;
    },

    openTimeAssistantTab(): Promise<void> {
      const window = tabWindowOf(running);
      if (window) {
        bringForward(window);
        running.tabWindowManager?.openTimeAssistantTab();
      }
      return Promise.resolve();
    },

    getWindowBackgroundColor(theme?: ThemeSetting | string | null): string {
      if (!theme && running.defaultBackgroundColor) return running.defaultBackgroundColor;
      return backgroundFor(theme);
    },
  };
}

export function backgroundFor(theme: unknown): string {
  const source = toThemeSource(theme);
  const isDark = source === 'system' ? nativeTheme.shouldUseDarkColors : source === 'dark';
  return isDark ? THEME_COLORS.DARK : THEME_COLORS.LIGHT;
}
