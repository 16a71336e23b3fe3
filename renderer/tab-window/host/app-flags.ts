import { tabWindowBridge } from '@common/bridge/tab-window-bridge';
import type { AppFlags } from '@common/shell/records';

export async function readAppFlags(): Promise<Partial<AppFlags>> {
  const { channels } = tabWindowBridge(window);
  return (await channels.request('get-app-flags').catch(() => null)) ?? {};
}

export async function loadAppFlags(): Promise<void> {
  window.__APP_FLAGS__ = await readAppFlags();
}
