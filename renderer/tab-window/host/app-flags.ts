import { tabWindowBridge } from '@common/bridge/tab-window-bridge';
import type { AppFlags } from '@common/shell/records';
import { useAccountStore } from '@shared/accounts/account-store';

export async function readAppFlags(): Promise<Partial<AppFlags>> {
  const { channels } = tabWindowBridge(window);
  return (await channels.request('get-app-flags').catch(() => null)) ?? {};
}

export async function loadAppFlags(): Promise<void> {
  window.__APP_FLAGS__ = await readAppFlags();
}

/** The window shows the first-run screen in place of the tabs. */
export const isFirstRun = (): boolean =>
  window.__APP_FLAGS__?.simulateFirstRun === true || !useAccountStore().hasAccounts;
