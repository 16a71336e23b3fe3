import type { AccountDeletion, AccountSessionReady } from '../accounts/records';
import type { ApiReply, ApiRequest } from '../requests/records';
import { event, message, request, signal, typed } from './operation';

export interface CacheClearResult {
  ok: boolean;
  sessions: number;
  /** Names of the sessions that could not be cleared. */
  failed: string[];
  tabsReloaded: number;
}

/** Accounts, sign-in and requests to the service. */
export const accounts = {
  getCurrentAccountUuid: request('get-current-account-uuid', typed<() => string | null>()),
  /** The new current account's id. */
  onAccountChanged: event('account-changed', typed<string>()),
  onAccountsUpdated: signal('accounts-updated'),
  accountDeleted: message('account-deleted', typed<(deletion: AccountDeletion) => void>()),
  requestAccountSwitch: message('request-account-switch', typed<(accountUuid: string) => void>()),

  /** `inApp` is for the main process itself: a page can't choose the in-app dialog. */
  openAddAccountWindow: message(
    'open-add-account-window',
    typed<(clientId?: string | null, options?: { inApp?: boolean }) => void>(),
    ([clientId]: [clientId?: string | null]) => [clientId],
  ),
  onAccountSessionReady: event('account-session-ready', typed<AccountSessionReady>()),

  apiRequest: request('api-request', typed<(request: ApiRequest) => ApiReply>()),
  clearBrowserCache: request('clear-browser-cache', typed<() => CacheClearResult>()),
};
