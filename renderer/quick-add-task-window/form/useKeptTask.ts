import { newSubtaskDraft, type SubtaskDraft } from '@common/tasks/subtasks';
import { useAccountStore } from '@shared/accounts/account-store';
import { maybeSavedMessage } from '@shared/api/api-error';
import { withoutLostImages } from '@shared/markdown-editor/images/image-uploads';
import { saveBeforeQuit } from '@shared/page/save-before-quit';
import { markRaw, onScopeDispose, toRaw, watch, type Ref } from 'vue';
import { markUnsent } from '../creation/send-subtasks';
import { currentClient } from './current-client';
import { keptTaskText, type KeptTask } from './kept-task';
import type { TaskForm, TemplateValues } from './task-form';
import type { WindowState } from './window-state';

const TYPING_PAUSE_MS = 300;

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
  let pause: ReturnType<typeof setTimeout> | undefined;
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

  function keep(): void {
    clearTimeout(pause);
    if (isDone) return;
    const isThere = isDirty.value || state.createdTask !== null;
    keepQuickAddTask(isThere ? keptTaskText(currentTask()) : null);
  }

  function forget(): void {
    isDone = true;
    clearTimeout(pause);
    keepQuickAddTask(null);
  }

  watch(
    [form, () => state.saving, () => state.createdTask, () => state.attachments.length],
    () => {
      clearTimeout(pause);
      // What is sent has to be known before its answer, which may find no app any more.
      if (state.saving) keep();
      else pause = setTimeout(keep, TYPING_PAUSE_MS);
    },
    { deep: true },
  );

  const forgetQuit = saveBeforeQuit(() => {
    isQuitting = true;
    keep();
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
    // What is missing of it can't be sent any more.
    if (createdTask && !isSameAccount) return;

    Object.assign(templateValues, kept.templateValues);
    Object.assign(form, kept.form, {
      description: withoutLostImages(kept.form.description),
      subtasks: kept.form.subtasks.map(resumedRow),
    });
    isNotifyTouched.value = kept.isNotifyTouched;
    if (createdTask && client) {
      state.createdTask = markRaw({ ...createdTask, client });
      options.showSubtasks();
      return;
    }
    lastFailureUncertain.value = isUncertain;
    if (!isSameAccount) options.leaveAccount();
    state.nameNotice = noticeOf(kept);
  }

  return { resume, forget };
}

function resumedRow(row: SubtaskDraft): SubtaskDraft {
  const resumed = newSubtaskDraft(row.content, row);
  if (row.status === 'pending') markUnsent(resumed, 'the app closed.');
  if (row.status === 'creating') {
    Object.assign(resumed, { status: 'uncertain', error: maybeSavedMessage('The subtask') });
  }
  return resumed;
}

function noticeOf({ isUncertain, fileNames }: KeptTask): string {
  const sentence = isUncertain
    ? 'The app closed before Lumivane answered. The task may have been saved — check before trying again.'
    : 'The app closed before this task was created.';
  const [file, ...others] = fileNames;
  if (!file) return sentence;
  return `${sentence} Attach ${others.length ? `its ${fileNames.length} files` : `"${file}"`} again.`;
}
