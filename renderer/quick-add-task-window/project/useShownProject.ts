import type { PickerProject } from '@common/projects/records';
import { isSameId } from '@common/service/ids';
import { useAccountStore } from '@shared/accounts/account-store';
import { useProjectList } from '@shared/kit/pickers/useProjectList';
import { computed, ref, shallowRef, watch } from 'vue';
import type { TaskForm } from '../form/task-form';

interface ShownProjectOptions {
  form: TaskForm;
  /** What the service says of the form's project itself, which the list may lack. */
  ownProject: () => PickerProject | null;
  isReadingOwn: () => boolean;
  /** The list, or the rest of it, came without the project that the form began with. */
  onMissing: () => void;
  /** The service answers. */
  onLoaded: () => void;
}

/**
 * The projects to choose from. No task goes to a project that the window doesn't show by name: the one
 * of the last task counts once the list has it, and any other is shown whatever the list has.
 */
export function useShownProject({
  form,
  ownProject,
  isReadingOwn,
  ...options
}: ShownProjectOptions) {
  const accounts = useAccountStore();
  /** The window chose it, because the last task went there. */
  const isSuggested = ref(false);
  /** The form's project as an earlier window named it. */
  const keptProject = shallowRef<PickerProject | null>(null);
  const list = useProjectList({
    component: 'ProjectPicker',
    filter: () => ({ timeLoggingOnly: false, forTaskCreation: true }),
    onFirstPage: options.onLoaded,
  });
  const isComing = computed(() => list.isLoading.value || list.isGrowing.value);

  /** The form's project when the list lacks it; null for one that may not be shown yet. */
  function missingProject(): PickerProject | null {
    const id = form.projectId;
    if (!id || isSuggested.value || list.projects.some((one) => isSameId(one.id, id))) return null;
    const known = [ownProject(), keptProject.value].find((one) => one && isSameId(one.id, id));
    if (known) return known;
    return isReadingOwn() ? null : { id, name: `Project ${id}`, company: null };
  }

  const projects = computed(() => {
    const missing = missingProject();
    return missing ? [missing, ...list.projects] : list.projects;
  });
  const shown = computed(() => projects.value.find(({ id }) => isSameId(id, form.projectId)));
  const isUnnamed = computed(() => form.projectId !== '' && !shown.value);

  const listOwner = () => (form.taskType === 'project' && accounts.currentAccount?.uuid) || null;
  watch(listOwner, (uuid) => uuid && void list.load(), { immediate: true, flush: 'sync' });
  watch(
    () => isSuggested.value && isUnnamed.value && !isComing.value,
    (isMissing) => isMissing && options.onMissing(),
    { immediate: true },
  );

  return {
    projects,
    /** The form's project as the person sees it. */
    shown,
    isSuggested,
    keptProject,
    isLoading: list.isLoading,
    loadError: list.loadError,
    /** The name of the form's project is still to come. */
    isReading: computed(() => isUnnamed.value && (isComing.value || isReadingOwn())),
    load: list.load,
    /** Asks again for the list that the service didn't give. */
    readMissing: () => void (list.loadError.value && list.load()),
  };
}
