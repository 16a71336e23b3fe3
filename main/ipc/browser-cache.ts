import { clearBrowserCache } from '@main/accounts/clear-browser-cache';
import type { IpcContext } from '@main/shell/contexts';
import { handle } from '@main/shared/registration';

export function register(context: Pick<IpcContext, 'dataManager' | 'tabWindowManager'>): void {
  handle('clear-browser-cache', () => clearBrowserCache(context));
}
