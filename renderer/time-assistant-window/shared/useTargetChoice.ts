import type { AccountRecord } from '@common/accounts/records';
import { projectDisplayName } from '@common/projects/projects-page';
import type { PickerProject } from '@common/projects/records';
import { isIdSet, isSameId, type ServiceId } from '@common/service/ids';
import type { SelectedTask } from '@common/tasks/records';
import type { LogTarget } from '@common/time-assistant/records/suggestions';
import type { TargetIds } from '@common/time-logging/records';
import { useAccountStore } from '@shared/accounts/account-store';
import { pageBridge } from '@shared/page/page-bridge';
import { computed, ref, shallowRef } from 'vue';
import { readLastProjectId, rememberLastProjectId } from './logging-defaults';
import type { ChosenTask } from './records';
import { useKnownProjects } from './useKnownProjects';
import { useTaskSelectedWhileOpen } from './useTaskSelectedWhileOpen';

interface TargetChoiceOptions {
  /** For a dialog that lives on while it is closed. */
  isOpen?: () => boolean;
  /** The one that the dialog was opened for; the page's current account when absent. */
  account?: () => AccountRecord | null;
  /** A picked project is the account's last one at once, not only when the dialog has done its work. */
  remembersPick?: boolean;
}

/** The project and task of a dialog: `ProjectField` and `TaskField` show and change them. */
export function useTargetChoice(options: TargetChoiceOptions = {}) {
  const { isOpen = () => true, account, remembersPick } = options;
  const accounts = useAccountStore();
  const accountNow = account ?? (() => accounts.currentAccount);
  const accountUuid = () => accountNow()?.uuid ?? null;
  /** Text, as the picker has it; empty for none. */
  const projectId = ref('');
  const projectName = ref('');
  const task = shallowRef<ChosenTask | null>(null);
  /** Nobody has chosen the project: it is the account's last one. */
  const isRemembered = ref(false);
  /** Nor is it shown by its name yet, so that nobody can mean it. */
  const isUnnamed = computed(() => isRemembered.value && !projectName.value && !task.value);
  const list = useKnownProjects({ account: accountNow, onReady: takeProjects });

  /** Also one that the account's list lacks: nobody logs on a project that they don't see. */
  const projects = computed<readonly PickerProject[]>(() => {
    const [id, name] = [projectId.value, projectName.value];
    const { value: listed } = list.projects;
    const isMissing = id && name && !listed.some((project) => isSameId(project.id, id));
    return isMissing ? [{ id, name, company: null }, ...listed] : listed;
  });

  const target = computed<TargetIds | null>(() => {
    if (!isOpen()) return null;
    if (task.value) return { taskId: task.value.id };
    return projectId.value ? { projectId: projectId.value } : null;
  });

  function setProject(id: ServiceId | null | undefined, name: string | null | undefined): void {
    projectId.value = isIdSet(id) ? String(id) : '';
    projectName.value = (projectId.value && name) || '';
    isRemembered.value = false;
  }

  function start({ taskId, taskName, ...project }: Partial<LogTarget>): void {
    setProject(project.projectId, project.projectName);
    task.value = isIdSet(taskId)
      ? { id: taskId, name: taskName ?? '', projectId: project.projectId ?? null }
      : null;
  }

  function startFromMemory(): void {
    start({ projectId: readLastProjectId(accountUuid()) });
    isRemembered.value = projectId.value !== '';
  }

  function pickProject(id: string, name: string | null): void {
    if (isSameId(id, projectId.value)) setProject(id, name);
    else start({ projectId: id, projectName: name });
    if (remembersPick) rememberLastProjectId(id, accountUuid());
  }

  /** The list's first page. A remembered project that it lacks takes no time any more. */
  function takeProjects(loaded: readonly PickerProject[]): void {
    const project = loaded.find(({ id }) => isSameId(id, projectId.value));
    if (project) projectName.value = projectDisplayName(project);
    else if (isUnnamed.value && loaded.length > 0) start({});
  }

  function takeTask(selected: SelectedTask): void {
    if (selected.accountUuid && selected.accountUuid !== accountUuid()) return;
    const ownProject = selected['project-id'] ?? null;
    const isShown = projectName.value && isSameId(ownProject, projectId.value);
    if (isIdSet(ownProject) && !isShown) {
      setProject(ownProject, selected['project-name']);
    }
    task.value = {
      id: selected.id,
      name: selected.content,
      projectId: ownProject,
      estimateMinutes: Number(selected['estimated-minutes']) || 0,
    };
  }

  useTaskSelectedWhileOpen(isOpen, takeTask);

  return {
    projectId,
    projectName,
    task,
    projects,
    isLoading: list.isLoading,
    loadError: list.loadError,
    loadProjects: list.load,
    isUnnamed,
    /** What `useLogTargetCheck` looks at; null while the dialog is closed. */
    target,
    /** What somebody has chosen: the account's last project may go again by itself. */
    chosenTarget: computed(() => (isRemembered.value && !task.value ? null : target.value)),
    /** The choice as records hold it. */
    namedTarget: (): LogTarget => ({
      projectId: Number.parseInt(projectId.value, 10) || null,
      projectName: projectName.value || null,
      taskId: task.value?.id ?? null,
      taskName: task.value?.name ?? null,
    }),
    start,
    startFromMemory,
    pickProject,
    takeProjects,
    /** Opens the Select Task window in the project. */
    chooseTask(): void {
      pageBridge().openSelectTaskWindow?.({
        projectId: projectId.value || null,
        accountUuid: accountUuid(),
      });
    },
    clearTask(): void {
      task.value = null;
    },
  };
}

export type TargetChoice = ReturnType<typeof useTargetChoice>;
