import { isIdSet } from '@common/service/ids';
import type { ServiceTask } from '@common/tasks/records';
import { useAccountStore } from '@shared/accounts/account-store';
import { apiClient } from '@shared/api/api-client';
import { createLatestOnly } from '@shared/page/latest-only';
import { useLogger } from '@shared/page/useLogger';
import { computed, onScopeDispose, reactive, ref, shallowRef, watch } from 'vue';
import { isInPreset } from '@common/tasks/task-presets';
import { matchesSearch, NO_TASKS, withSearchApplied } from './task-answer';
import { taskListRequest, type TaskListWish } from '@common/tasks/task-list-request';

const SEARCH_PAUSE_MS = 300;

/** The tasks that can become timers, loaded anew whenever something else is wished for. */
export function useTaskList() {
  const accounts = useAccountStore();
  const loads = createLatestOnly();

  const wish = reactive<TaskListWish>({
    source: 'mine',
    projectId: '',
    isAssignedToMe: true,
    search: '',
    preset: null,
  });
  const loaded = shallowRef(NO_TASKS);
  const isLoading = ref(false);
  const errorText = ref('');

  /** By what was wished for beside the search. */
  const unsearchedTotals = new Map<string, number | null>();
  let lastSearch = '';
  let pause: ReturnType<typeof setTimeout> | undefined;

  async function load(): Promise<void> {
    clearTimeout(pause);
    const isLatest = loads.start();
    const { source, projectId, preset, isAssignedToMe } = wish;
    const search = wish.search.trim();
    lastSearch = search;
    loaded.value = NO_TASKS;
    errorText.value = '';
    isLoading.value = false;
    if (source === 'project' && !isIdSet(projectId)) return;
    const account = accounts.currentAccount;
    if (!account) {
      errorText.value = 'No account selected.';
      return;
    }
    isLoading.value = true;
    try {
      const { path, query } = taskListRequest(wish, account.account.user.id);
      const { response, xhr } = await apiClient.get<{ 'todo-items'?: ServiceTask[] }>(path, query);
      if (!isLatest()) return;
      const answer = {
        tasks: response?.['todo-items'] ?? [],
        hasMorePages: (wholeNumber(xhr.getResponseHeader('X-Pages')) ?? 1) > 1,
        total: wholeNumber(xhr.getResponseHeader('X-Records')),
      };
      const list = [source, projectId, preset, isAssignedToMe].join('|');
      if (!search) unsearchedTotals.set(list, answer.total);
      loaded.value = withSearchApplied(answer, search, unsearchedTotals.get(list));
    } catch (error) {
      if (!isLatest()) return;
      const data = { source, error: String(error) };
      void useLogger().error('ImportTasksModal', 'Error loading tasks', data);
      errorText.value = "Couldn't load tasks.";
    } finally {
      if (isLatest()) isLoading.value = false;
    }
  }

  watch(
    () => wish.source,
    () => {
      wish.search = '';
      void load();
    },
  );
  watch([() => wish.projectId, () => wish.preset, () => wish.isAssignedToMe], load);
  watch(
    () => wish.search,
    (search) => {
      clearTimeout(pause);
      if (search.trim() !== lastSearch) pause = setTimeout(load, SEARCH_PAUSE_MS);
    },
  );
  onScopeDispose(() => {
    clearTimeout(pause);
    loads.cancel();
  });
  void load();

  const visibleTasks = computed(() => {
    const today = new Date();
    const { tasks, isSearched } = loaded.value;
    return tasks.filter(
      (task) =>
        isInPreset(task, wish.preset, today) && (isSearched || matchesSearch(task, wish.search)),
    );
  });

  return { wish, loaded, isLoading, errorText, visibleTasks, reload: load };
}

function wholeNumber(text: string | null): number | null {
  const number = Number.parseInt(text ?? '', 10);
  return Number.isNaN(number) ? null : number;
}
