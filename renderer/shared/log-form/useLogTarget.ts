import type { PickerProject } from '@common/projects/records';
import { isIdSet, isSameId, type ServiceId } from '@common/service/ids';
import type { SelectedTask } from '@common/tasks/records';
import type { TargetIds } from '@common/time-logging/records';
import { useAccountStore } from '@shared/accounts/account-store';
import { useProjectList } from '@shared/kit/pickers/useProjectList';
import { useLogger } from '@shared/page/useLogger';
import { computed, onScopeDispose, ref } from 'vue';

/** The task that the time goes to. */
export interface LoggedTask {
  id: ServiceId;
  name: string;
  projectName: string;
  projectId: ServiceId | null;
}

interface LogTargetOptions {
  /** Names the window in the log. */
  component: string;
  /** With the first projects there, and those that take no time. */
  onProjects?: (blockedIds: ReadonlySet<string>) => void;
}

/** What a log form logs on: a task chosen in the Select Task window, else the picked project. */
export function useLogTarget({ component, onProjects }: LogTargetOptions) {
  const accounts = useAccountStore();
  const task = ref<LoggedTask | null>(null);
  const pickedId = ref('');
  /** One that the form knows by itself, which the account's list may lack. */
  const ownProject = ref<PickerProject | null>(null);
  const list = useProjectList({
    component,
    filter: () => ({ timeLoggingOnly: true }),
    onFirstPage: (_projects, blockedIds) => onProjects?.(blockedIds),
  });

  const projects = computed(() => {
    const own = ownProject.value;
    const isMissing = own && !list.projects.some(({ id }) => isSameId(id, own.id));
    return isMissing ? [own, ...list.projects] : list.projects;
  });
  /** Only what the picker shows by name counts: nobody logs on a project that they don't see. */
  const project = computed(() => projects.value.find(({ id }) => isSameId(id, pickedId.value)));

  /** The name of the picked project is on its way. */
  const isComing = computed(
    () =>
      pickedId.value !== '' &&
      !project.value &&
      !task.value &&
      (list.isLoading.value || list.isGrowing.value),
  );

  const target = computed<TargetIds | null>(() => {
    if (task.value) return { taskId: task.value.id };
    return project.value ? { projectId: project.value.id } : null;
  });

  function setProject(id: ServiceId | null, name: string): void {
    pickedId.value = isIdSet(id) ? `${id}` : '';
    ownProject.value = isIdSet(id) && name ? { id, name, company: null } : null;
  }

  function setTask(chosen: LoggedTask): void {
    task.value = chosen;
    if (isIdSet(chosen.projectId)) setProject(chosen.projectId, chosen.projectName);
  }

  const stopListening = window.desktop.onTaskSelected((selected: SelectedTask | null) => {
    const { currentAccount } = accounts;
    if (!selected || (selected.accountUuid && selected.accountUuid !== currentAccount?.uuid))
      return;
    const projectId = selected['project-id'] ?? null;
    void useLogger().info(component, 'Task selected', { taskId: selected.id, projectId });
    setTask({
      id: selected.id,
      name: selected.content,
      projectName: selected['project-name'] ?? '',
      projectId,
    });
  });
  onScopeDispose(stopListening);

  return {
    task,
    pickedId,
    project,
    projects,
    target,
    isComing,
    isLoading: list.isLoading,
    loadError: list.loadError,
    loadProjects: list.load,
    setProject,
    setTask,

    /** Opens the Select Task window, in the picked project when there is one. */
    chooseTask(searchText?: string): void {
      window.desktop.openSelectTaskWindow({
        projectId: project.value?.id ?? null,
        accountUuid: accounts.currentAccount?.uuid ?? null,
        ...(searchText && { searchText }),
      });
    },

    pickProject(id: string): void {
      task.value = null;
      pickedId.value = id;
    },

    /** For another account, which has neither the task nor the project. */
    clear(): void {
      task.value = null;
      setProject(null, '');
    },
  };
}

export type LogTargetChoice = ReturnType<typeof useLogTarget>;
