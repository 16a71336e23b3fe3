import { useAccountStore } from './account-store';
import { apiClient, type AccountClient } from '@shared/api/api-client';

/** Stays with the account that is current now; null without one. */
export function currentClient(): AccountClient | null {
  try {
    return apiClient.forAccount(useAccountStore().currentAccount);
  } catch {
    return null;
  }
}
