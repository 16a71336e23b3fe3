import type { AssigneeScope } from '@common/tasks/assignees-page';
import { summarizeFieldProblems } from '@common/tasks/custom-field-values';
import type { QuickAddTaskWindowData, WantedTaskPlace } from '@common/tasks/records';
import { pendingFileRefs } from '@shared/attachments/attachment-items';
import { useAccountStore } from '@shared/accounts/account-store';
import { useAlert } from '@shared/page/useAlert';
import { useSendWhenReady } from '@shared/page/useSendWhenReady';
import { useSettingsStore } from '@shared/settings/settings-store';
import { computed, nextTick, reactive, ref } from 'vue';
import { missingSubtasksMessage, resultLine } from './creation/result-texts';
import { useCreateButton } from './creation/useCreateButton';
import { useTaskCreation } from './creation/useTaskCreation';
import { useTaskAttachments } from './fill/useTaskAttachments';
import { enteredText, formSnapshot } from './form/form-snapshot';
import { readKeptTask, type KeptTask } from './form/kept-task';
import { emptyTaskForm } from './form/task-form';
import { useKeptTask } from './form/useKeptTask';
import { useNextNames } from './form/useNextNames';
import { useNotepadDraft } from './form/useNotepadDraft';
import { newWindowState } from './form/window-state';
import { useProjectSettings } from './project/useProjectSettings';
import { useTasklistTemplate } from './project/useTasklistTemplate';
import { useTaskPlace } from './project/useTaskPlace';

/** What the window begins with. */
export interface TaskBeginning {
  opening: QuickAddTaskWindowData | null;
  /** What the last window was about when the app ended. */
  kept: KeptTask | null;
  waitingDrafts: readonly string[];
}

/** A window that is opened for something new leaves what was kept to a later one. */
export function beginningOf(
  opening: QuickAddTaskWindowData | null,
  drafts: readonly string[],
): TaskBeginning {
  const [latest = null, ...others] = drafts;
  return opening
    ? { opening, kept: null, waitingDrafts: drafts }
    : { opening, kept: readKeptTask(latest), waitingDrafts: others };
}

/** What the page does for its task. */
interface PageParts {
  focusName: () => void;
  appendSubtasks: (lines: string[]) => Promise<void>;
  /** Brings the last ones into view. */
  showSubtasks: () => void;
  /** Opens the further fields of a subtask. */
  revealSubtask: (key: string) => void;
  focusCustomField: (id: number) => void;
}

/** The task that the window is for, from the first letter until it stands on the site. */
export function useQuickAddTask({ opening, kept, waitingDrafts }: TaskBeginning, page: PageParts) {
  const { closeQuickAddTaskWindow, openQuickAddTaskWindow } = window.desktop;
  let isClosed = false;
  /** Where another window wants the next task, of which nothing was typed yet. */
  let nextPlace: WantedTaskPlace | null = null;
  const accounts = useAccountStore();
  const settings = useSettingsStore();
  const { showConfirm } = useAlert();

  const form = reactive(emptyTaskForm());
  const state = reactive(newWindowState());
  const nextNames = useNextNames();
  const openedProjectId = opening && 'projectId' in opening ? `${opening.projectId ?? ''}` : '';
  form.taskType = openedProjectId ? 'project' : settings.quickAddTaskType;

  const project = useProjectSettings(form, state);
  const { customFields, notifyDefault, isNotifyTouched } = project;
  const template = useTasklistTemplate(form, {
    fillIn: (change) => sending.fillIn(change),
    onLoaded: readMissing,
  });
  const attachments = useTaskAttachments(form, state);
  const place = useTaskPlace({
    form,
    state,
    templateValues: template.templateValues,
    isNotifyTouched,
    openedProjectId,
    clearTemplate: template.clear,
    dropOtherAccounts: attachments.dropOtherAccounts,
    ownProject: () => project.ownProject.value,
    isReadingOwn: () => project.isReadingSettings.value,
    onLoaded: readMissing,
  });

  const sending = useSendWhenReady({
    isReading: () => [place.project, template, project].some(({ isReading }) => isReading.value),
    entered: () =>
      `${accounts.currentAccount?.uuid} ${enteredText(form, template.templateValues, isNotifyTouched.value)}`,
    send: sendTask,
  });

  const creation = useTaskCreation({
    form,
    state,
    customFieldEntries: (accountUuid, values) =>
      customFields.customFieldEntries(accountUuid, form.projectId, values),
    pendingFiles: (accountUuid, owner) => pendingFileRefs(state.attachments, accountUuid, owner),
    attachmentsAllowed: () => attachments.uploadGate.value === 'allowed',
    keepFirst: () => draft.keepForSending(),
    showSubtasks: page.showSubtasks,
    focusName: page.focusName,
    onRefused: () => void readFieldsAgain(),
    onFinished: finish,
  });

  const button = useCreateButton({
    form,
    state,
    fields: () => customFields.fields.value,
    isAwaited: () => sending.isAwaited.value,
    rows: () => creation.rows.value,
    canRetry: () => creation.canRetry.value,
    isFailureUncertain: () => creation.lastFailureUncertain.value,
    attachmentStatus: () => attachments.statusText.value,
  });

  const takeSnapshot = () =>
    formSnapshot(form, {
      templateValues: template.templateValues,
      notifyDefault: notifyDefault.value,
      attachmentCount: state.attachments.length,
    });
  const cleanSnapshot = ref(takeSnapshot());
  const isDirty = computed(() => takeSnapshot() !== cleanSnapshot.value);

  const { draft, resume } = useKeptTask({
    form,
    state,
    projectName: place.projectName,
    nextNames,
    templateValues: template.templateValues,
    isNotifyTouched,
    lastFailureUncertain: creation.lastFailureUncertain,
    isDirty,
    waitingDrafts,
    leaveAccount: place.followAccount,
    showSubtasks: page.showSubtasks,
    beginNext,
  });
  if (kept) {
    place.resumeProject(kept.form.projectId, kept.projectName);
    resume(kept);
  }

  function closeWindow(): void {
    isClosed = true;
    sending.withdraw();
    draft.forget();
    closeQuickAddTaskWindow();
  }

  /** The task is sent, or will be as soon as its fields are there. */
  const isOnItsWay = () => state.saving || sending.isAwaited.value;

  /** For the next task: this window is none for it while it sends one, or when it is about to go. */
  function takeWindowWish(wanted: WantedTaskPlace | null): void {
    if (isClosed) return openQuickAddTaskWindow(wanted ?? undefined);
    const isForNext = isOnItsWay();
    nextNames.isWindowAsked.value = isForNext;
    if (!wanted) return;
    if (isForNext) {
      if (!nextNames.texts.value.length) nextPlace = wanted;
    } else if (!isDirty.value && !state.createdTask) void place.goTo(wanted).then(page.focusName);
  }

  /** Somebody may have given the project another required field since they were read. */
  async function readFieldsAgain(): Promise<void> {
    if (form.taskType !== 'project') return;
    await project.readFieldsAgain();
    const { problems, rowsWithProblems } = button;
    if (problems.value.length || rowsWithProblems.value.length) state.showFieldErrors = true;
  }

  /** The service answers: what it didn't answer before, such as offline, is asked for again. */
  function readMissing(): void {
    place.project.readMissing();
    template.readMissing();
    project.readMissing();
    attachments.readMissing();
  }

  /** Shows what the custom fields of the task or of a subtask still need; false when that is nothing. */
  function showFieldProblems(): boolean {
    const [problem] = button.problems.value;
    const [row] = button.rowsWithProblems.value;
    if (!problem && !row) return false;
    state.showFieldErrors = true;
    if (problem) page.focusCustomField(problem.id);
    else if (row) page.revealSubtask(row.key);
    return true;
  }

  /** What the window's main button does. */
  function createTask(): void {
    if (isOnItsWay()) return nextNames.finish();
    if (!button.isEnabled.value) return;
    if (state.createdTask && !creation.canRetry.value) return creation.finishCreation();
    sending.ask();
  }

  function sendTask(): void {
    if (state.saving || !button.isEnabled.value || showFieldProblems()) return;
    if (state.createdTask) return void creation.retrySubtasks();
    const account = accounts.currentAccount;
    // The person has to see that they are gone before the task goes without them.
    const isProjectTask = form.taskType === 'project';
    if (account && isProjectTask && attachments.dropOtherAccounts(account.uuid)) return;
    void creation.createTask(account);
  }

  function finish(taskName: string, isClosing: boolean): void {
    const { texts, isWindowAsked, restore } = nextNames;
    const isAnotherWanted = !isClosing && (settings.quickAddCreateAnother || isWindowAsked.value);
    if (isClosing) restore(texts.value);
    if (isAnotherWanted || texts.value.length) return void beginAnother(`Created "${taskName}"`);
    // The window takes a moment to go, in which another press would create the task again.
    state.saving = true;
    closeWindow();
  }

  /** Gives up this task alone: those that were typed after it are still to come. */
  function giveUp(): void {
    const { texts, restore } = nextNames;
    if (!texts.value.length) return closeWindow();
    restore(texts.value);
    void beginAnother('');
  }

  /** The next task goes to the same place and people, for the same days, unless a new window was asked for. */
  async function beginAnother(createdNote: string): Promise<void> {
    if (!settings.quickAddCreateAnother) {
      Object.assign(form, template.templateValues);
      isNotifyTouched.value = false;
      form.notify = notifyDefault.value;
    }
    Object.assign(form, {
      name: '',
      description: template.templateValues.description,
      subtasks: [],
      customFieldValues: {},
    });
    attachments.clearFiles();
    Object.assign(state, {
      showFieldErrors: false,
      nameNotice: '',
      projectNotice: '',
      activeTab: 'details',
      createdNote,
    });
    creation.lastFailureUncertain.value = false;
    if (createdNote) readMissing();
    if (nextPlace) await place.goTo(nextPlace);
    nextPlace = null;
    await nextTick();
    cleanSnapshot.value = takeSnapshot();
    const isAskedFor = await beginNext();
    if (!isAskedFor) {
      nextNames.isWindowAsked.value = false;
      return;
    }
    await nextTick();
    createTask();
  }

  /** Answers whether the person wants that task created at once. */
  async function beginNext(): Promise<boolean> {
    const { name, subtasks, isAskedFor } = nextNames.take();
    form.name = name;
    page.focusName();
    if (subtasks.length) await page.appendSubtasks(subtasks);
    return isAskedFor;
  }

  async function requestClose(): Promise<void> {
    if (state.saving) return;
    sending.withdraw();
    const task = state.createdTask;
    if (!task) return giveUp();
    if (task.taskId !== null && creation.isSomethingMissing()) {
      const isSure = await showConfirm(missingSubtasksMessage(creation.rows.value), {
        title: 'Close with subtasks missing?',
        confirmText: 'Close anyway',
        cancelText: 'Keep open',
      });
      if (!isSure) return;
    }
    creation.finishCreation({ closing: true });
  }

  async function askToDiscard(): Promise<void> {
    sending.withdraw();
    const isSure = await showConfirm("Closing now loses what you've entered.", {
      title: 'Discard this task?',
      confirmText: 'Discard',
      cancelText: 'Keep editing',
      isDanger: true,
    });
    if (isSure) giveUp();
  }

  const { takeDraft } = useNotepadDraft({
    form,
    state,
    isResumed: kept !== null,
    isDirty,
    isClosed: () => isClosed,
    setTaskType: place.setTaskType,
    goTo: place.goTo,
    appendSubtasks: page.appendSubtasks,
  });

  /** Who types on begins the next task. */
  const isNextTyped = computed(() => {
    const { isWindowAsked, texts } = nextNames;
    const isAnotherWanted = settings.quickAddCreateAnother || isWindowAsked.value;
    return isOnItsWay() && (isAnotherWanted || texts.value.length > 0);
  });

  const fieldsAlert = computed(() => {
    const { problems } = button;
    const isShown = state.activeTab === 'fields' && state.showFieldErrors && problems.value.length;
    const call = problems.value.length === 1 ? 'Fix it' : 'Fix them';
    return isShown ? `${summarizeFieldProblems(problems.value)}. ${call} to create the task.` : '';
  });

  const assigneeScope = computed<AssigneeScope>(() =>
    form.tasklistId
      ? { itemType: 'tasklist', itemId: form.tasklistId }
      : { itemType: 'project', itemId: form.projectId },
  );
  return {
    form,
    state,
    nextNames,
    draft,
    project,
    template,
    attachments,
    place,
    creation,
    button,
    assigneeScope,
    isDirty,
    sending,
    isOnItsWay,
    isNextTyped,
    fieldsAlert,
    resultText: computed(() =>
      state.createdTask ? resultLine(state.createdTask, form.subtasks) : '',
    ),
    createTask,
    requestClose,
    askToDiscard,
    takeDraft,
    takeWindowWish,
  };
}

export type QuickAddTask = ReturnType<typeof useQuickAddTask>;
