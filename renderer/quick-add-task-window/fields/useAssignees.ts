import {
  ASSIGNEES_PATH,
  assigneesQuery,
  readAssigneesPage,
  type AssigneesAnswer,
  type AssigneeScope,
} from '@common/tasks/assignees-page';
import type { AssigneeRef } from '@common/tasks/assignees';
import { isIdSet } from '@common/service/ids';
import { useAccountStore } from '@shared/accounts/account-store';
import { apiClient } from '@shared/api/api-client';
import { createLatestOnly } from '@shared/page/latest-only';
import { useLogger } from '@shared/page/useLogger';
import { onScopeDispose, ref, shallowRef } from 'vue';

/** The service also finds people by their role, whom the list leaves out; so many pages of them are passed. */
const MOST_PAGES_AT_ONCE = 5;

interface AssigneeSearch {
  scope: () => AssigneeScope;
  searchText: () => string;
  /** What is loaded fills the list, so the next page can wait until somebody scrolls there. */
  isFull: () => boolean;
}

/** The people and teams that a task can be given to, read page by page. */
export function useAssignees({ scope, searchText, isFull }: AssigneeSearch) {
  const accounts = useAccountStore();
  const logger = useLogger();
  const loads = createLatestOnly();

  const users = shallowRef<AssigneeRef[]>([]);
  const teams = shallowRef<AssigneeRef[]>([]);
  const isLoading = ref(false);
  const isLoadingMore = ref(false);
  const hasFailed = ref(false);
  let nextCursor = '';
  /** The account and the item that the rows belong to. */
  let source = '';

  function cancel(): void {
    loads.cancel();
    isLoading.value = isLoadingMore.value = false;
  }

  /** Searches anew. What an earlier search found stays until the answer replaces it. */
  async function load(): Promise<void> {
    const { itemType, itemId } = scope();
    const account = accounts.currentAccount;
    const wantedSource = `${account?.uuid} ${itemType} ${itemId}`;
    if (source !== wantedSource) users.value = teams.value = [];
    source = wantedSource;
    nextCursor = '';
    hasFailed.value = false;
    await read(isLoading);
  }

  async function loadMore(): Promise<void> {
    if (nextCursor && !isLoading.value && !isLoadingMore.value) await read(isLoadingMore);
  }

  async function read(isRunning: typeof isLoading): Promise<void> {
    cancel();
    const { itemType, itemId } = scope();
    if (!isIdSet(itemId) || !itemType) {
      const message = 'Cannot load assignees: missing itemId or itemType';
      return void logger.warn('PeoplePicker', message);
    }
    const account = accounts.currentAccount;
    if (!account) return void logger.error('PeoplePicker', 'No current account selected');

    const isLatest = loads.start();
    isRunning.value = true;
    try {
      const client = apiClient.forAccount(account);
      for (let pages = 1; pages <= MOST_PAGES_AT_ONCE; pages += 1) {
        const query = assigneesQuery({ itemType, itemId }, searchText(), nextCursor);
        const { response } = await client.get<AssigneesAnswer>(ASSIGNEES_PATH, query);
        if (!isLatest()) return;
        const isFirst = nextCursor === '';
        const page = readAssigneesPage(response);
        users.value = isFirst ? page.users : [...users.value, ...page.users];
        teams.value = isFirst ? page.teams : [...teams.value, ...page.teams];
        nextCursor = page.nextCursor;
        void logger.info('PeoplePicker', 'Assignees loaded', {
          itemType,
          itemId,
          usersCount: users.value.length,
          teamsCount: teams.value.length,
          hasMore: nextCursor !== '',
        });
        if (!nextCursor || isFull()) break;
      }
    } catch (error) {
      if (!isLatest()) return;
      const data = { itemType, itemId, error: String(error) };
      void logger.error('PeoplePicker', 'Error loading assignees', data);
      // A missing further page leaves a list that can be used.
      hasFailed.value = isRunning === isLoading && nextCursor === '';
    }
    isRunning.value = false;
  }

  onScopeDispose(loads.cancel);

  return { users, teams, isLoading, isLoadingMore, hasFailed, load, loadMore, cancel };
}
