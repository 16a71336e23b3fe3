import type { ApiErrorDetails } from '@common/requests/records';
import { ME_PATH, personIn, type ServicePerson } from '@common/service/me-json';
import { isRecord } from '@common/values/is-record';
import { useAccountStore } from '@shared/accounts/account-store';
import { apiClient } from '@shared/api/api-client';
import { createLatestOnly } from '@shared/page/latest-only';
import { useLogger } from '@shared/page/useLogger';
import { shallowRef, watch } from 'vue';

/** Who writes, as the current account's site knows them; null until and unless it tells. */
export function useSignedInPerson() {
  const accountStore = useAccountStore();
  const person = shallowRef<ServicePerson | null>(null);
  const reads = createLatestOnly();

  async function read(): Promise<void> {
    const isLatest = reads.start();
    person.value = null;
    const account = accountStore.currentAccount;
    if (!account?.account.installation?.apiEndPoint) return;
    try {
      const client = apiClient.forAccount(account);
      const { response } = await client.get(ME_PATH, undefined, null, false);
      if (isLatest()) person.value = personIn(response);
    } catch (error) {
      const { status } = (isRecord(error) ? error : {}) as ApiErrorDetails;
      const text = 'Could not read the signed-in person';
      void useLogger().warn('SendFeedback', text, { status });
    }
  }

  watch(() => accountStore.currentAccount?.uuid, read, { immediate: true });

  return person;
}
