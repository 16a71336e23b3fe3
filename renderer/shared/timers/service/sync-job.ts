import type { useAccountStore } from '@shared/accounts/account-store';

export type AccountStore = Pick<ReturnType<typeof useAccountStore>, 'currentAccount'>;

/** One piece of work for one account; it ends quietly when the list becomes another's. */
export interface SyncJob {
  /** When the service told of it by itself. */
  heardAt?: number;
  accountUuid: string;
  accountStore: AccountStore;
  isCurrent(): boolean;
}
