import { apiCache } from '@main/accounts/requests/api-cache';
import { answerApiRequest } from '@main/accounts/requests/api-proxy';
import { handle, listen } from '@main/shared/registration';

export function register(): void {
  handle('api-request', (_event, request) => answerApiRequest(request));
  listen('account-changed', () => apiCache.clearAll());
  listen('account-deleted', (_event, { deletedAccountUuid }) =>
    apiCache.clearAccount(deletedAccountUuid),
  );
}
