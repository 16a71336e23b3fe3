import { siteNameOf } from '@common/accounts/names';
import { currentAccountId } from '@main/shared/account-ids';
import type { BrowserWindow } from 'electron';
import type { IpcContext } from '../contexts';
import { withinTime } from '@main/shared/time-limit';

const PAGE_LIMIT_MS = 1000;

export type CurrentAccountContext = Pick<
  IpcContext,
  'dataManager' | 'logger' | 'switchAccount' | 'tabWindow' | 'timerAppWindow'
>;

/** The account that the user works with: as the tabbed window has it, else as last announced. */
export async function findCurrentAccount(
  { tabWindow, timerAppWindow, logger }: CurrentAccountContext,
  lastAccountUuid: string | null,
): Promise<string | null> {
  const sources: [name: string, read: () => Promise<string | null> | string | null][] = [
    ['TabWindow', () => readFromPage(tabWindow)],
    ['main process (fallback)', () => lastAccountUuid && currentAccountId(lastAccountUuid)],
    ['Timer View (fallback)', () => readFromPage(timerAppWindow)],
  ];
  try {
    for (const [name, read] of sources) {
      const accountUuid = await read();
      if (!accountUuid) continue;
      const message = `Retrieved current account UUID from ${name}`;
      logger.log('INFO', 'Account', message, { accountUuid });
      return accountUuid;
    }
  } catch (error) {
    const data = { error: String(error) };
    logger.log('ERROR', 'Account', 'Error retrieving current account UUID', data);
  }
  return null;
}

async function readFromPage(window: BrowserWindow | null): Promise<string | null> {
  if (!window || window.isDestroyed()) return null;
  // The frame answers while its page still loads; the page as a whole would answer only then.
  const script = 'window.__API_ACCOUNT_STORE__?.currentAccount?.uuid';
  let answer: unknown;
  const reading = window.webContents.mainFrame.executeJavaScript(script).then((value) => {
    answer = value;
  });
  await withinTime(reading, PAGE_LIMIT_MS);
  return typeof answer === 'string' && answer !== '' ? answer : null;
}

/** Asks the primary window to make the account the current one; its page announces the change. */
export async function requestAccountSwitch(
  { dataManager, logger, switchAccount }: CurrentAccountContext,
  requestedUuid: string,
): Promise<void> {
  const { log } = logger;
  try {
    const accountUuid = currentAccountId(requestedUuid);
    const account = await dataManager.getAccount({ uuid: accountUuid });
    if (!account) {
      log('ERROR', 'Account', 'Account not found for switch request', { accountUuid });
      return;
    }
    if (!switchAccount(accountUuid, siteNameOf(account) || 'Unknown account')) {
      log('ERROR', 'Account', 'Cannot switch account: no primary window available');
      return;
    }
    log('INFO', 'Account', 'Account switch request forwarded to the primary window');
  } catch (error) {
    const { message, stack } = error instanceof Error ? error : new Error(String(error));
    log('ERROR', 'Account', 'Error processing account switch request', { error: message, stack });
  }
}
