import type { ServiceId } from '@common/service/ids';
import { readTags, TAGS_PATH, tagsQuery, type TaskTag } from '@common/tasks/tags';
import { useAccountStore } from '@shared/accounts/account-store';
import { apiClient } from '@shared/api/api-client';
import { createLatestOnly } from '@shared/page/latest-only';
import { useLogger } from '@shared/page/useLogger';
import { onScopeDispose, ref, shallowRef } from 'vue';

/** The tags that the service offers for a project and a search text, the most recently used first. */
export function useTags(projectId: () => ServiceId | null, searchText: () => string) {
  const accounts = useAccountStore();
  const logger = useLogger();
  const loads = createLatestOnly();

  const offered = shallowRef<TaskTag[]>([]);
  /** The text that found them. */
  const offeredFor = ref('');
  const isLoading = ref(false);
  const hasFailed = ref(false);

  async function load(): Promise<void> {
    const isLatest = loads.start();
    const account = accounts.currentAccount;
    const text = searchText();
    isLoading.value = true;
    hasFailed.value = false;
    try {
      const client = apiClient.forAccount(account);
      const query = tagsQuery(projectId(), text);
      const { response } = await client.get<{ tags?: unknown }>(TAGS_PATH, query, null, false);
      if (!isLatest()) return;
      if (accounts.currentAccount?.uuid === account?.uuid) {
        offered.value = readTags(response);
        offeredFor.value = text;
      }
    } catch (error) {
      if (!isLatest()) return;
      hasFailed.value = true;
      void logger.error('TagPicker', 'Error loading tags', { error: String(error) });
    }
    isLoading.value = false;
  }

  /** Forgets the tags of another project. */
  function clear(): void {
    loads.cancel();
    offered.value = [];
    isLoading.value = hasFailed.value = false;
  }

  onScopeDispose(loads.cancel);

  return { offered, offeredFor, isLoading, hasFailed, load, clear };
}
