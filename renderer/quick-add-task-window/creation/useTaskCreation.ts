import type { AccountRecord } from '@common/accounts/records';
import { messageOf } from '@common/errors/message-of';
import type { CustomFieldEntry, CustomFieldValues } from '@common/tasks/custom-field-values';
import { rowsInPlay, type SubtaskDraft } from '@common/tasks/subtasks';
import { apiClient, type AccountClient } from '@shared/api/api-client';
import { useNotifications } from '@shared/notifications/useNotifications';
import { holdWindow } from '@shared/page/hold-window';
import { whenComposed } from '@shared/page/typing-rest';
import { useAlert } from '@shared/page/useAlert';
import { useLogger } from '@shared/page/useLogger';
import { computed, markRaw, ref } from 'vue';
import type { TaskForm } from '../form/task-form';
import type { WindowState } from '../form/window-state';
import { taskCreateErrorMessage } from './create-error-message';
import { createOutcome, failureOf } from './create-outcome';
import {
  newTaskId,
  tasksPathOf,
  wholeAboveZero,
  type CreatedAnswer,
  type CreatedTask,
} from './created-task';
import { countOf } from './result-texts';
import { markUnsent, sendSubtasks } from './send-subtasks';
import { buildSubtaskPayload } from './subtask-payload';
import { buildPersonalTask, buildTodoItem } from './task-payload';

/** Nobody reads what a button says now, and decides, any faster. */
const UNREAD_MS = 1000;

interface CreationOptions {
  form: TaskForm;
  state: WindowState;
  customFieldEntries: (accountUuid: string, values: CustomFieldValues) => CustomFieldEntry[];
  /** Names the uploaded files of a subtask, or of the task. */
  pendingFiles: (accountUuid: string, owner: string | null) => string;
  attachmentsAllowed: () => boolean;
  /** Has the disk say what is on its way, for an app that ends before the answer. */
  keepFirst: () => Promise<unknown>;
  /** Something became of the subtasks that the person has to see. */
  showSubtasks: () => void;
  focusName: () => void;
  /** The service didn't take what the form says. */
  onRefused: () => void;
  /** Nothing is left to do for the task. */
  onFinished: (taskName: string, closing: boolean) => void;
}

/**
 * Creates the task that the form describes, and its subtasks under it. A task is sent once for each
 * time the person asks for it: while something runs, and once the task stands, nothing sends it again.
 */
export function useTaskCreation(options: CreationOptions) {
  const { form, state } = options;
  const logger = useLogger();
  const { showNotification } = useNotifications();

  /** The task may be there already. */
  const lastFailureUncertain = ref(false);
  let lastStrayPress = -Infinity;
  const rows = computed(() => rowsInPlay(form.subtasks));
  const failedCount = computed(() => countOf(rows.value, 'failed'));
  const canRetry = computed(() => failedCount.value > 0 && state.createdTask?.taskId != null);

  /** Nothing else starts, and the window stays, until the outcome is known. */
  async function whileSaving(work: () => Promise<void>): Promise<void> {
    if (state.saving) return;
    state.saving = true;
    const release = holdWindow();
    try {
      await work();
      // The next task's name may be under way.
      await whenComposed();
    } finally {
      state.saving = false;
      release();
    }
    if (state.createdTask && !isSomethingMissing()) finishCreation();
  }

  const isSomethingMissing = () =>
    rows.value.some(({ status }) => status === 'failed' || status === 'uncertain');

  async function post(client: AccountClient, path: string, body: object, showError?: boolean) {
    await options.keepFirst();
    return client.post<CreatedAnswer>(path, body, null, showError);
  }

  async function postTask(client: AccountClient): Promise<CreatedTask> {
    const { uuid } = client.account;
    // What is chosen while the answer is awaited changes nothing of this task.
    const { taskType, projectId, tasklistId, assignees } = form;
    const attachmentsAllowed = options.attachmentsAllowed();
    const task = {
      client,
      taskName: form.name,
      taskType,
      projectId,
      parentAssignees: [...assignees],
      attachmentsAllowed,
    };
    if (taskType === 'personal') {
      await post(client, '/me/personaltasks.json', buildPersonalTask(form));
      void logger.info('QuickAddTask', 'Personal task created');
      return { ...task, taskId: null, tasklistId: '' };
    }
    const body = buildTodoItem({
      ...form,
      notify: form.notify || undefined,
      customFields: options.customFieldEntries(uuid, form.customFieldValues),
      pendingFiles: attachmentsAllowed ? options.pendingFiles(uuid, null) : '',
    });
    const reply = await post(client, tasksPathOf(projectId, tasklistId), body);
    const taskId = newTaskId(reply);
    void logger.info('QuickAddTask', 'Project task created', { id: taskId });
    const listOfReply = wholeAboveZero(reply.response?.affectedTasklistId);
    return { ...task, taskId, tasklistId: tasklistId || `${listOfReply ?? ''}` };
  }

  async function send(client: AccountClient): Promise<void> {
    lastFailureUncertain.value = false;
    state.createdNote = '';
    const subtasks = form.taskType === 'project' ? rows.value : [];
    let task: CreatedTask;
    try {
      task = await postTask(client);
    } catch (error) {
      return explain(error, client);
    }
    state.createdTask = markRaw(task);
    form.subtasks = form.subtasks.filter(({ content }) => content.trim());
    const { taskId } = task;
    if (taskId !== null) {
      window.desktop.quickAddTaskCreated({ id: taskId, accountUuid: client.account.uuid });
      await createSubtasks(subtasks);
    } else {
      for (const row of subtasks) markUnsent(row, "Lumivane didn't say the new task's id.");
      if (subtasks.length) options.showSubtasks();
    }
  }

  function explain(error: unknown, { account }: AccountClient): void {
    const isProjectTask = form.taskType === 'project';
    const { status } = failureOf(error);
    void logger.error('QuickAddTask', 'Error creating task', {
      taskType: form.taskType,
      accountUuid: account.uuid,
      status,
      error: messageOf(error),
    });
    const isUncertain = createOutcome(error) === 'uncertain';
    lastFailureUncertain.value = isUncertain;
    const circumstances = { isProjectTask, online: navigator.onLine !== false };
    const { title, message } = taskCreateErrorMessage(error, circumstances);
    void useAlert()
      .showError(message, title, { tone: isUncertain ? 'warning' : '' })
      .then((isAnswered) => {
        if (!isUncertain) return;
        if (!isAnswered) lastStrayPress = performance.now();
        // The next Enter on the button would send the task again.
        options.focusName();
      });
    if (status !== null && !isUncertain) options.onRefused();
  }

  async function createSubtasks(subtasks: readonly SubtaskDraft[]): Promise<void> {
    const task = state.createdTask;
    if (!task || task.taskId === null || !subtasks.length) return;
    const { uuid } = task.client.account;
    const path = tasksPathOf(task.projectId, task.tasklistId);
    await sendSubtasks(subtasks, (row) => {
      const body = buildSubtaskPayload(row, task, {
        customFields: options.customFieldEntries(uuid, row.customFieldValues),
        pendingFiles: task.attachmentsAllowed ? options.pendingFiles(uuid, row.key) : '',
      });
      return post(task.client, path, body, false);
    });
    if (isSomethingMissing()) options.showSubtasks();
    if (subtasks.some(({ status, notSent }) => status === 'failed' && !notSent)) {
      options.onRefused();
    }
  }

  /** Who clicks on and on, over the message that the answer got lost, asks for one task. */
  function isStrayPress(): boolean {
    const now = performance.now();
    const isStray = lastFailureUncertain.value && now - lastStrayPress < UNREAD_MS;
    if (isStray) lastStrayPress = now;
    return isStray;
  }

  /** Sends the task. Null when there is no account to create it on. */
  function createTask(account: AccountRecord | null): Promise<void> | null {
    if (isStrayPress()) return null;
    let client: AccountClient;
    try {
      client = apiClient.forAccount(account);
    } catch (error) {
      const data = { error: messageOf(error) };
      void logger.error('QuickAddTask', 'No account to create the task on', data);
      const message = 'No Lumivane account is selected. Choose an account and try again.';
      void useAlert().showError(message, "Couldn't create the task");
      return null;
    }
    return whileSaving(() => send(client));
  }

  /** Shows that the task stands, and goes on to the next one or closes the window. */
  function finishCreation({ closing = false } = {}): void {
    const task = state.createdTask;
    if (!task) return;
    state.createdTask = null;
    const { taskId, taskName, taskType, client } = task;
    const created = countOf(form.subtasks, 'created');
    const label = taskType === 'project' ? 'Project' : 'Personal';
    const subtasks = created ? ` with ${created} subtask${created === 1 ? '' : 's'}` : '';
    const hint = taskId === null ? '' : ' Click to open it.';
    showNotification(
      'Task created',
      `${label} task "${taskName}" has been created successfully${subtasks}.${hint}`,
      taskId === null
        ? {}
        : {
            action: 'open-task',
            actionPayload: { accountUuid: client.account.uuid, taskId },
            buttons: [{ label: 'Open task', action: 'open-task' }],
          },
    );
    options.onFinished(taskName, closing);
  }

  return {
    lastFailureUncertain,
    rows,
    failedCount,
    canRetry,
    isSomethingMissing,
    createTask,
    finishCreation,
    /** Sends the subtasks that surely aren't there. */
    retrySubtasks: () =>
      whileSaving(() =>
        createSubtasks(
          rows.value.filter(({ status }) => ['draft', 'pending', 'failed'].includes(status)),
        ),
      ),
    /** Also one that may be there already: the person asked for this one. */
    resendSubtask: (key: string) =>
      state.createdTask
        ? whileSaving(() =>
            createSubtasks(rows.value.filter((row) => row.key === key && row.status !== 'created')),
          )
        : Promise.resolve(),
  };
}
