import type { LoadError } from '@common/projects/load-error';
import { isIdSet, pathSegment, type ServiceId } from '@common/service/ids';
import { readTasklists, type Tasklist } from '@common/tasks/tasklists';
import { useAccountStore } from '@shared/accounts/account-store';
import { apiClient } from '@shared/api/api-client';
import { describeLoadError } from '@shared/kit/pickers/describe-load-error';
import { createLatestOnly } from '@shared/page/latest-only';
import { useLogger } from '@shared/page/useLogger';
import { onScopeDispose, ref, shallowRef } from 'vue';

interface TasklistsOptions {
  onLoaded?: (tasklists: Tasklist[]) => void;
  /** Names the owner in the log. */
  component?: string;
  /** How many to ask for; without it the service decides. */
  pageSize?: number;
}

/** The task lists of one project at a time; a late answer for another one is dropped. */
export function useTasklists({
  onLoaded,
  component = 'TasklistPicker',
  pageSize,
}: TasklistsOptions) {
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
    if (!account) return void logger.error(component, 'No current account selected');

    const isLatest = loads.start();
    isLoading.value = true;
    loadError.value = null;
    try {
      const path = `/projects/${pathSegment(projectId)}/tasklists.json`;
      const client = apiClient.forAccount(account);
      const { response } = await client.get<{ tasklists?: unknown }>(
        path,
        pageSize ? { pageSize } : null,
      );
      if (!isLatest()) return;
      if (Array.isArray(response?.tasklists)) {
        tasklists.value = readTasklists(response.tasklists, projectId);
        const count = tasklists.value.length;
        void logger.info(component, 'Tasklists loaded', { projectId, count });
        onLoaded?.(tasklists.value);
      }
    } catch (error) {
      if (!isLatest()) return;
      const data = { projectId, error: String(error) };
      void logger.error(component, 'Error loading tasklists', data);
      tasklists.value = [];
      loadError.value = describeLoadError(error, 'task lists');
    }
    isLoading.value = false;
  }

  onScopeDispose(loads.cancel);

  return { tasklists, isLoading, loadError, load, clear };
}
