import type { AccountRecord } from '@common/accounts/records';
import { openExternalSafe } from '@main/shared/external-links';
import { sendToPage } from '@main/shared/registration';
import { bringToFront, isAlive } from '@main/shared/windows/stand';
import { log } from '@main/shared/logger';
import type { NotificationHost } from './notification-host';

type Context = Pick<NotificationHost, 'capabilities' | 'dataManager' | 'tabWindow'>;

/** Opens a page of an account's site in a new tab, in the browser where the app has no tabs. */
export async function openAccountPage(
  { capabilities, dataManager, tabWindow }: Context,
  accountUuid: unknown,
  addressIn: (account: AccountRecord) => string | null,
  source: string,
): Promise<void> {
  if (typeof accountUuid !== 'string' || !accountUuid) return;
  try {
    const account = await dataManager.getAccount({ uuid: accountUuid });
    const url = account?.uuid === accountUuid ? addressIn(account) : null;
    if (!url) return;
    if (capabilities.tabs && isAlive(tabWindow)) {
      bringToFront(tabWindow);
      sendToPage(tabWindow.webContents, 'tab-new-window', { url, accountUuid });
    } else openExternalSafe(url, source);
  } catch (error) {
    log('ERROR', 'Timer', 'Could not open the account page', { error: String(error) });
  }
}
