import type { LoadError } from '@common/projects/load-error';
import { isIdSet, pathSegment, type ServiceId } from '@common/service/ids';
import { readTasklists, type Tasklist } from '@common/tasks/tasklists';
import { useAccountStore } from '@shared/accounts/account-store';
import { apiClient } from '@shared/api/api-client';
import { describeLoadError } from '@shared/kit/pickers/describe-load-error';
import { createLatestOnly } from '@shared/page/latest-only';
import { useLogger } from '@shared/page/useLogger';
import { onScopeDispose, ref, shallowRef } from 'vue';

/** The task lists of one project at a time; a late answer for another one is dropped. */
export function useTasklists(onLoaded: (tasklists: Tasklist[]) => void) {
  const accounts = useAccountStore();
  const logger = useLogger();
  const loads = createLatestOnly();

  const tasklists = shallowRef<Tasklist[]>([]);
  const isLoading = ref(false);
  const loadError = ref<LoadError | null>(null);

  function clear(): void {
    loads.cancel();
    tasklists.value = [];
    loadError.value = null;
    isLoading.value = false;
  }

  async function load(projectId: ServiceId | null): Promise<void> {
    if (!isIdSet(projectId)) return clear();
    const account = accounts.currentAccount;
    if (!account) return void logger.error('TasklistPicker', 'No current account selected');

    const isLatest = loads.start();
    isLoading.value = true;
    loadError.value = null;
    try {
      const path = `/projects/${pathSegment(projectId)}/tasklists.json`;
      const client = apiClient.forAccount(account);
      const { response } = await client.get<{ tasklists?: unknown }>(path);
      if (!isLatest()) return;
      if (Array.isArray(response?.tasklists)) {
        tasklists.value = readTasklists(response.tasklists, projectId);
        const count = tasklists.value.length;
        void logger.info('TasklistPicker', 'Tasklists loaded', { projectId, count });
        onLoaded(tasklists.value);
      }
    } catch (error) {
      if (!isLatest()) return;
      const data = { projectId, error: String(error) };
      void logger.error('TasklistPicker', 'Error loading tasklists', data);
      tasklists.value = [];
      loadError.value = describeLoadError(error, 'task lists');
    }
    isLoading.value = false;
  }

  onScopeDispose(loads.cancel);

  return { tasklists, isLoading, loadError, load, clear };
}
