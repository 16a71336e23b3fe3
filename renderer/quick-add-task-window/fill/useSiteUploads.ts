import type { ApiErrorDetails } from '@common/requests/records';
import { ACCOUNT_PATH, accountIn } from '@common/service/account-json';
import { isRecord } from '@common/values/is-record';
import { useAccountStore } from '@shared/accounts/account-store';
import { apiClient } from '@shared/api/api-client';
import { createLatestOnly } from '@shared/page/latest-only';
import { useLogger } from '@shared/page/useLogger';
import { ref, watch } from 'vue';

/** Whether the current account's site takes files. */
export function useSiteUploads(isWanted: () => boolean) {
  const accountStore = useAccountStore();
  /** Null until it is known. */
  const allows = ref<boolean | null>(null);
  const known = new Map<string, boolean>();
  const reads = createLatestOnly();

  async function read(accountUuid: string): Promise<void> {
    const isLatest = reads.start();
    allows.value = known.get(accountUuid) ?? null;
    if (allows.value !== null) return;
    let answer = false;
    try {
      const client = apiClient.forAccount(accountStore.currentAccount);
      const { response } = await client.get(ACCOUNT_PATH, undefined, null, false);
      answer = accountIn(response)?.canUploadFilesDirectly === true;
      known.set(accountUuid, answer);
    } catch (error) {
      const { status } = (isRecord(error) ? error : {}) as ApiErrorDetails;
      const text = 'Could not read whether the site allows file uploads';
      void useLogger().warn('QuickAddTask', text, { status });
    }
    if (isLatest()) allows.value = answer;
  }

  const wantedAccount = () => (isWanted() && accountStore.currentAccount?.uuid) || null;

  watch(
    wantedAccount,
    (accountUuid) => {
      reads.cancel();
      if (accountUuid) void read(accountUuid);
    },
    { immediate: true },
  );

  /** Asks again when the site couldn't be asked. */
  function readMissing(): void {
    const accountUuid = wantedAccount();
    if (accountUuid && allows.value === false) void read(accountUuid);
  }

  return { allows, readMissing };
}
