import type { AccountRecord } from '@common/accounts/records';
import { useAccountStore } from '@shared/accounts/account-store';
import { computed, type ComputedRef } from 'vue';
import type { DayContext } from '../store/day-edits';
import { useTimeAssistantStore } from '../store/time-assistant-store';

interface OpenedOn {
  day: DayContext;
  account: AccountRecord | null;
  /** The account's name once the page is on another one; until then everybody knows where time goes. */
  nameElsewhere: ComputedRef<string | null>;
}

/** Whose day a dialog was opened on, and which: it stays with them, whatever the page shows meanwhile. */
export function useOpenedOn(): OpenedOn {
  const store = useTimeAssistantStore();
  const accounts = useAccountStore();
  const { currentAccount } = accounts;
  const day = store.shownDay ?? {
    date: store.selectedDate,
    accountUuid: currentAccount?.uuid ?? null,
  };
  // Right after a switch the page still shows the day of the account before.
  const owner = accounts.accounts.find(({ uuid }) => uuid === day.accountUuid);
  const account = owner ?? currentAccount;

  return {
    day,
    account,
    nameElsewhere: computed(() => {
      const isElsewhere = account && account.uuid !== accounts.currentAccount?.uuid;
      return isElsewhere ? account.account.installation.name || 'another account' : null;
    }),
  };
}
