import type { CacheClearResult } from '@common/bridge/accounts';
import type { AccountRecord } from '@common/accounts/records';
import { messageOf } from '@common/errors/message-of';
import { log } from '@main/shared/logger';
import type { AccountSource } from '@main/shared/menus/account-items';
import { session, type Session } from 'electron';
import { apiCache } from './requests/api-cache';
import { sessionManager } from './session-manager';

interface CacheUsers {
  dataManager: AccountSource;
  tabWindowManager: { reloadAllTabsIgnoringCache(): number } | null;
}

/** Empties every cache of the default session and the accounts', and reloads the open tabs. */
export async function clearBrowserCache({
  dataManager,
  tabWindowManager,
}: CacheUsers): Promise<CacheClearResult> {
  apiCache.clearAll();
  const accounts = await listAccounts(dataManager);
  const cleared = await Promise.all([
    clearSession('default', session.defaultSession),
    ...accounts.map(({ uuid, account }) =>
      clearSession(account?.installation?.name || uuid, sessionManager.getAccountSession(uuid)),
    ),
  ]);
  const failed = cleared.filter((label) => label !== null);
  const result = {
    sessions: cleared.length - failed.length,
    failed,
    tabsReloaded: tabWindowManager?.reloadAllTabsIgnoringCache() ?? 0,
  };
  log('INFO', 'BrowserCache', 'Browser cache cleared', result);
  return { ok: failed.length === 0, ...result };
}

async function listAccounts(dataManager: AccountSource): Promise<AccountRecord[]> {
  try {
    return (await dataManager.getAccounts()).filter(({ uuid }) => uuid);
  } catch (error) {
    const message = 'Could not list accounts; clearing the default session only';
    log('ERROR', 'BrowserCache', message, { error: messageOf(error) });
    return [];
  }
}

/** Sign-ins and what pages store stay. Answers the label of a session that could not be cleared. */
async function clearSession(label: string, cleared: Session): Promise<string | null> {
  try {
    await Promise.all([
      cleared.clearCache(),
      cleared.clearStorageData({ storages: ['cachestorage', 'serviceworkers', 'shadercache'] }),
    ]);
    return null;
  } catch (error) {
    const data = { session: label, error: messageOf(error) };
    log('ERROR', 'BrowserCache', 'Failed to clear a session', data);
    return label;
  }
}
