import type { AccountRecord } from '@common/accounts/records';
import type { PickerProject } from '@common/projects/records';
import { useAccountStore } from '@shared/accounts/account-store';
import { useProjectList } from '@shared/kit/pickers/useProjectList';
import { computed, watch } from 'vue';

interface KnownProjectsOptions {
  account: () => AccountRecord | null;
  /** The list is ready for use. */
  onReady?: (projects: readonly PickerProject[]) => void;
}

/** Each account's projects when they were last read to the end. */
const known = new Map<string, readonly PickerProject[]>();

/**
 * The projects that take time. Whoever has logged something before needn't wait for them: the list that
 * the page knows stands until the new one is whole.
 */
export function useKnownProjects({ account, onReady }: KnownProjectsOptions) {
  const uuid = account()?.uuid ?? '';
  const earlier = known.get(uuid);
  const list = useProjectList({
    component: 'TimeAssistant',
    account,
    filter: () => ({ timeLoggingOnly: true }),
    onFirstPage: onReady,
  });
  const { isLoading, isWhole, loadError } = list;
  watch(isWhole, (whole) => whole && list.projects.length && known.set(uuid, [...list.projects]));

  return {
    projects: computed(() => (earlier && !isWhole.value ? earlier : list.projects)),
    isLoading: computed(() => !earlier && isLoading.value),
    loadError: computed(() => (earlier ? null : loadError.value)),
    load(): Promise<void> {
      if (earlier) onReady?.(earlier);
      return list.load();
    },
  };
}

/** Before the first dialog is opened: who picks a project there types its name at once. */
export function readProjectsAhead(): void {
  const accounts = useAccountStore();
  void useKnownProjects({ account: () => accounts.currentAccount }).load();
}
