import type { AccountRecord } from '@common/accounts/records';
import type { LoadError } from '@common/projects/load-error';
import {
  PROJECTS_PATH,
  projectsQuery,
  readProjectsPage,
  type ProjectFilter,
} from '@common/projects/projects-page';
import type { PickerProject } from '@common/projects/records';
import { useAccountStore } from '@shared/accounts/account-store';
import { apiClient } from '@shared/api/api-client';
import { createLatestOnly } from '@shared/page/latest-only';
import { useLogger } from '@shared/page/useLogger';
import { useSettingsStore } from '@shared/settings/settings-store';
import { onScopeDispose, ref, shallowReactive } from 'vue';
import { describeLoadError } from './describe-load-error';

interface ProjectListOptions {
  /** Names the owner in the log. */
  component: string;
  /** Whose projects; those of the page's current account when absent. */
  account?: () => AccountRecord | null;
  filter: () => Pick<ProjectFilter, 'timeLoggingOnly' | 'forTaskCreation'>;
  /** The list is ready for use; it goes on growing with the pages that follow. */
  onFirstPage?: (projects: PickerProject[], blockedIds: ReadonlySet<string>) => void;
}

/** The projects of an account, loaded page by page. */
export function useProjectList(options: ProjectListOptions) {
  const { component, account: ownAccount, filter, onFirstPage } = options;
  const accounts = useAccountStore();
  const settings = useSettingsStore();
  const logger = useLogger();
  const loads = createLatestOnly();

  const projects = shallowReactive<PickerProject[]>([]);
  const isLoading = ref(false);
  /** Further pages are coming. */
  const isGrowing = ref(false);
  /** All pages are there; one that can't be loaded ends the list early. */
  const isWhole = ref(false);
  const loadError = ref<LoadError | null>(null);

  /** Loads anew, from the first page. */
  async function load(): Promise<void> {
    const isLatest = loads.start();
    projects.length = 0;
    loadError.value = null;
    const account = ownAccount ? ownAccount() : accounts.currentAccount;
    isLoading.value = account !== null;
    isGrowing.value = false;
    isWhole.value = false;
    if (!account) return logger.error(component, 'No current account selected');

    const { starredOnly } = settings;
    const wanted = { ...filter(), starredOnly, userId: account.account.user?.id };
    let page = 1;
    try {
      // The user may change the account while pages are still coming.
      const client = apiClient.forAccount(account);
      for (let hasMore = true; hasMore; page += 1) {
        const { response } = await client.get<Parameters<typeof readProjectsPage>[0]>(
          PROJECTS_PATH,
          projectsQuery(page, wanted),
        );
        if (!isLatest()) return;
        const answer = readProjectsPage(response, wanted);
        projects.push(...answer.projects);
        hasMore = answer.hasMore;
        isGrowing.value = hasMore;
        isWhole.value = !hasMore;
        if (page === 1) {
          isLoading.value = false;
          const count = projects.length;
          void logger.info(component, 'Projects loaded (first page)', { count, starredOnly });
          onFirstPage?.(projects, answer.blockedIds);
        } else if (!hasMore) {
          void logger.info(component, 'All projects loaded', {
            count: projects.length,
            pages: page,
          });
        }
      }
    } catch (error) {
      if (!isLatest()) return;
      void logger.error(component, 'Error loading projects', { error: String(error) });
      isGrowing.value = false;
      // The projects of earlier pages stay usable.
      if (page > 1) return;
      isLoading.value = false;
      loadError.value = describeLoadError(error, 'projects');
    }
  }

  const onOnline = () => void (loadError.value && load());
  window.addEventListener('online', onOnline);
  onScopeDispose(() => {
    loads.cancel();
    window.removeEventListener('online', onOnline);
  });

  return { projects, isLoading, isGrowing, isWhole, loadError, load };
}
