import type { InjectionKey } from 'vue';
import type { AccountRecord } from '@common/accounts/records';

/** What the switcher uses of the page's account store. */
export interface SwitchableAccounts {
  readonly accounts: readonly AccountRecord[];
  readonly currentAccount: AccountRecord | null;
  /** `silent` switches this window alone: nothing is saved, no other window is told. */
  setCurrentAccount(account: AccountRecord, silent?: boolean): unknown;
}

/** A page with an account switcher provides its account store under this key. */
export const switchableAccountsKey: InjectionKey<SwitchableAccounts> = Symbol('accounts');
