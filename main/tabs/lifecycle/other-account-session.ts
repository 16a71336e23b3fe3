import { withinTime } from '@main/shared/time-limit';
import type { TabWindowParts } from '../parts';

/** Then the account's tabs load as they are; a sign-in later reloads them. */
const PREPARATION_LIMIT_MS = 5000;

/** Signs an account in whose tabs the window shows beside those of its own. Never fails. */
export async function prepareAccountSession(
  parts: TabWindowParts,
  accountUuid: string,
): Promise<void> {
  const { dataManager, sessionManager } = parts.context;

  async function prepare(): Promise<void> {
    sessionManager.ensureSessionHeadersConfigured(accountUuid);
    const accounts = await dataManager.getAccounts();
    const account = accounts.find(({ uuid }) => uuid === accountUuid);
    if (!account) return;
    const { url } = account.account.installation;
    if (URL.canParse(url)) {
      await sessionManager.migrateLegacyCookieStore(accountUuid, new URL(url).hostname);
    }
    await sessionManager.ensureAccountSession(account);
  }

  try {
    await withinTime(prepare(), PREPARATION_LIMIT_MS);
  } catch (error) {
    const data = { accountUuid, error: String(error) };
    parts.log('WARN', "Could not prepare another account's session", data);
  }
}
