import type { PickerProject } from '@common/projects/records';
import type { WantedTaskPlace } from '@common/tasks/records';
import { isSameId } from '@common/service/ids';
import { useAccountStore } from '@shared/accounts/account-store';
import { useSettingsStore } from '@shared/settings/settings-store';
import { computed, nextTick, ref, type Ref } from 'vue';
import type { TaskForm, TemplateValues } from '../form/task-form';
import type { WindowState } from '../form/window-state';
import { leaveProject, leaveProjects } from './leave-project';
import { lastProject, rememberProject } from './remembered-places';
import { useShownProject } from './useShownProject';

interface TaskPlaceOptions {
  form: TaskForm;
  state: WindowState;
  templateValues: TemplateValues;
  isNotifyTouched: Ref<boolean>;
  /** The project that the window was opened for; empty for none. */
  openedProjectId: string;
  clearTemplate: () => void;
  dropOtherAccounts: (accountUuid: string | null) => unknown;
  ownProject: () => PickerProject | null;
  isReadingOwn: () => boolean;
  /** The service answers. */
  onLoaded: () => void;
}

/** Where the task goes: to the person's own list or to a project, and on which site. */
export function useTaskPlace({ form, state, templateValues, ...options }: TaskPlaceOptions) {
  const accounts = useAccountStore();
  const settings = useSettingsStore();
  let { openedProjectId } = options;
  /** Of which the subtasks still know people and fields while the task is a personal one. */
  let leftProjectId = '';
  /** Grows with each account chosen here, so that the pickers are made anew for it. */
  const pickerGeneration = ref(0);
  const project = useShownProject({
    form,
    ownProject: options.ownProject,
    isReadingOwn: options.isReadingOwn,
    onMissing: () => leaveFor(''),
    onLoaded() {
      if (!form.projectId) beginInProject();
      options.onLoaded();
    },
  });

  /** Where the window was opened for, else where the last task went. */
  function beginInProject(): void {
    project.isSuggested.value = !openedProjectId;
    form.projectId = openedProjectId || lastProject();
  }

  /** The form's project is the person's own choice, whatever the list has. */
  function keepProject(): void {
    project.isSuggested.value = false;
  }

  /** Goes on with the project of an earlier window, by its name even when the service is silent. */
  function resumeProject(id: string, name: string): void {
    keepProject();
    project.keptProject.value = name ? { id, name, company: null } : null;
  }

  function forgetProject(): void {
    leaveProjects(form, templateValues);
    state.showFieldErrors = false;
    state.projectNotice = '';
    options.isNotifyTouched.value = false;
  }

  function setTaskType(type: TaskForm['taskType']): void {
    if (type === form.taskType) return;
    form.taskType = type;
    if (type === 'personal') {
      leftProjectId = form.projectId;
      return forgetProject();
    }
    beginInProject();
    if (leftProjectId && form.projectId !== leftProjectId) leaveFor(form.projectId);
  }

  /** The person's own choice, which the next window begins with. */
  function chooseTaskType(type: TaskForm['taskType']): void {
    setTaskType(type);
    settings.quickAddTaskType = type;
    // What couldn't be saved is in the store's log; the task doesn't depend on it.
    settings.saveSingleField('quickAddTaskType', type).catch(() => {});
  }

  function chooseProject(projectId: string): void {
    keepProject();
    if (projectId === form.projectId) return;
    leaveFor(projectId);
    if (projectId) rememberProject(projectId);
  }

  function leaveFor(projectId: string): void {
    Object.assign(form, { projectId, tasklistId: '' });
    const messages = leaveProject(form, templateValues);
    state.showFieldErrors = false;
    options.isNotifyTouched.value = false;
    state.projectNotice = messages.length ? `The project changed. ${messages.join(' ')}` : '';
  }

  /** The person has gone to another of their accounts, perhaps for a project there. */
  async function followAccount(projectId = ''): Promise<void> {
    openedProjectId = projectId;
    project.keptProject.value = null;
    forgetProject();
    for (const row of form.subtasks) {
      Object.assign(row, { assignees: [], tags: [], customFieldValues: {} });
    }
    options.dropOtherAccounts(accounts.currentAccount?.uuid ?? null);
    options.clearTemplate();
    pickerGeneration.value += 1;
    await nextTick();
    if (form.taskType === 'project') beginInProject();
  }

  /** Another window wants the task there. */
  async function goTo({ accountUuid, projectId }: WantedTaskPlace): Promise<void> {
    const isSameAccount = accountUuid === accounts.currentAccount?.uuid;
    if (isSameAccount && isSameId(projectId, form.projectId)) return;
    const find = () => accounts.accounts.find(({ uuid }) => uuid === accountUuid);
    // Perhaps somebody has signed in to it since the window opened.
    if (!find()) await accounts.refreshAccounts({ silent: true }).catch(() => {});
    const account = find();
    // Its projects mean nothing on another account's site.
    if (!account) return;
    accounts.setCurrentAccount(account, true);
    if (projectId) form.taskType = 'project';
    await followAccount(`${projectId ?? ''}`);
  }

  if (form.taskType === 'project') beginInProject();

  return {
    pickerGeneration,
    project,
    projectName: computed(() => project.shown.value?.name ?? ''),
    setTaskType,
    chooseTaskType,
    chooseProject,
    resumeProject,
    followAccount,
    goTo,
  };
}
