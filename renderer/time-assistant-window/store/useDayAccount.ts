import type { AccountRecord } from '@common/accounts/records';
import { useAccountStore } from '@shared/accounts/account-store';
import { computed, type ComputedRef } from 'vue';
import { useTimeAssistantStore } from './time-assistant-store';

/**
 * The current account, as long as the day shown is its own. Rules, guesses and the AI work for it
 * alone: what was recorded for one account is nothing for another's site.
 */
export function useDayAccount(): ComputedRef<AccountRecord | null> {
  const store = useTimeAssistantStore();
  const accounts = useAccountStore();
  return computed(() => {
    const account = accounts.currentAccount;
    return account && account.uuid === store.timeline?.accountUuid ? account : null;
  });
}
