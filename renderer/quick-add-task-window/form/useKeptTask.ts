import { newSubtaskDraft, type SubtaskDraft } from '@common/tasks/subtasks';
import { useAccountStore } from '@shared/accounts/account-store';
import { maybeSavedMessage } from '@shared/api/api-error';
import { withoutLostImages } from '@shared/markdown-editor/images/image-uploads';
import { pause } from '@shared/page/pause';
import { saveBeforeQuit } from '@shared/page/save-before-quit';
import { markRaw, onScopeDispose, toRaw, watch, type Ref } from 'vue';
import { markUnsent } from '../creation/send-subtasks';
import { currentClient } from './current-client';
import { keptTaskText, type KeptTask } from './kept-task';
import type { TaskForm, TemplateValues } from './task-form';
import type { WindowState } from './window-state';

/** Counted from the first key: who types on and on would otherwise never be kept. */
const TYPING_MS = 300;
/** A disk that doesn't answer keeps no task from the service. */
const DISK_LIMIT_MS = 1000;

interface KeptTaskOptions {
  form: TaskForm;
  state: WindowState;
  templateValues: TemplateValues;
  isNotifyTouched: Ref<boolean>;
  lastFailureUncertain: Ref<boolean>;
  isDirty: Readonly<Ref<boolean>>;
  /** Takes out what only another account's site knows. */
  leaveAccount: () => unknown;
  showSubtasks: () => void;
}

/**
 * Has the app keep the task while it is written and sent. Only a window that closes with it lets
 * go of it: however the app ends, the next window goes on where this one was.
 */
export function useKeptTask({ form, state, ...options }: KeptTaskOptions) {
  const { templateValues, isNotifyTouched, lastFailureUncertain, isDirty } = options;
  const { keepQuickAddTask } = window.desktop;
  const accounts = useAccountStore();
  let waiting: ReturnType<typeof setTimeout> | undefined;
  let isDone = false;
  let isQuitting = false;

  function currentTask(): KeptTask {
    const { createdTask: created, saving, attachments } = state;
    const { client, ...createdTask } = created ?? {};
    return {
      accountUuid: client?.account.uuid ?? accounts.currentAccount?.uuid ?? null,
      form: toRaw(form),
      templateValues: toRaw(templateValues),
      isNotifyTouched: isNotifyTouched.value,
      isUncertain: lastFailureUncertain.value || saving,
      createdTask: created && (createdTask as KeptTask['createdTask']),
      fileNames: attachments.map(({ name }) => name),
    };
  }

  async function keep(): Promise<void> {
    clearTimeout(waiting);
    waiting = undefined;
    if (isDone) return;
    const isThere = isDirty.value || state.createdTask !== null;
    await keepQuickAddTask(isThere ? keptTaskText(currentTask()) : null);
  }

  /** Answers once the disk knows what is about to be sent. */
  async function keepForSending(): Promise<void> {
    await Promise.race([keep(), pause(DISK_LIMIT_MS)]);
  }

  function forget(): void {
    isDone = true;
    clearTimeout(waiting);
    void keepQuickAddTask(null);
  }

  watch(
    [form, () => state.saving, () => state.createdTask, () => state.attachments.length],
    () => {
      // An answer has to be known at once: without it, what was sent looks uncertain.
      if (state.saving) void keep();
      else waiting ??= setTimeout(() => void keep(), TYPING_MS);
    },
    { deep: true },
  );

  const forgetQuit = saveBeforeQuit(() => {
    isQuitting = true;
    return keep();
  });
  const leave = (): void => void (isQuitting || forget());
  window.addEventListener('pagehide', leave);
  onScopeDispose(() => {
    leave();
    forgetQuit();
    window.removeEventListener('pagehide', leave);
  });

  /** Goes on with the task that the last window left. */
  function resume(kept: KeptTask): void {
    const { accountUuid, createdTask, isUncertain } = kept;
    const client = currentClient();
    const isSameAccount = client?.account.uuid === accountUuid;
    const isCutOff = createdTask !== null && !isSameAccount;
    const subtasks = isCutOff ? missingRows(kept) : kept.form.subtasks.map(resumedRow);
    if (isCutOff && !subtasks.length) return;

    Object.assign(templateValues, kept.templateValues);
    Object.assign(form, kept.form, {
      description: withoutLostImages(kept.form.description),
      subtasks,
    });
    isNotifyTouched.value = kept.isNotifyTouched;
    if (createdTask && client && isSameAccount) {
      state.createdTask = markRaw({ ...createdTask, client });
      options.showSubtasks();
      return;
    }
    lastFailureUncertain.value = isUncertain && !isCutOff;
    if (!isSameAccount) options.leaveAccount();
    state.nameNotice = noticeOf(kept);
    if (isCutOff) options.showSubtasks();
  }

  return { resume, forget, keepForSending };
}

function resumedRow(row: SubtaskDraft): SubtaskDraft {
  const resumed = newSubtaskDraft(row.content, row);
  if (row.status === 'pending') markUnsent(resumed, 'the app closed.');
  if (row.status === 'creating') {
    Object.assign(resumed, { status: 'uncertain', error: maybeSavedMessage('The subtask') });
  }
  return resumed;
}

/** What can only be sent elsewhere, since the account of their task is gone. */
const missingRows = ({ form }: KeptTask): SubtaskDraft[] =>
  form.subtasks
    .filter(({ status }) => status !== 'created')
    .map((row) =>
      newSubtaskDraft(row.content, { ...row, status: 'draft', notSent: false, error: '' }),
    );

function noticeOf({ createdTask, isUncertain, fileNames }: KeptTask): string {
  if (createdTask) {
    return 'The account that this task was created on has been removed. The subtasks that it lacked are still here.';
  }
  const sentence = isUncertain
    ? 'The app closed before Lumivane answered. The task may have been saved — check before trying again.'
    : 'The app closed before this task was created.';
  const [file, ...others] = fileNames;
  if (!file) return sentence;
  return `${sentence} Attach ${others.length ? `its ${fileNames.length} files` : `"${file}"`} again.`;
}
