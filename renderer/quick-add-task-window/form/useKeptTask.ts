import { newSubtaskDraft, type SubtaskDraft } from '@common/tasks/subtasks';
import { useAccountStore } from '@shared/accounts/account-store';
import { maybeSavedMessage } from '@shared/api/api-error';
import { hasPreviewImages, withoutLostImages } from '@shared/markdown-editor/images/image-uploads';
import { useKeptDraft } from '@shared/page/useKeptDraft';
import { markRaw, toRaw, watch, type Ref } from 'vue';
import { markUnsent } from '../creation/send-subtasks';
import { currentClient } from '@shared/accounts/current-client';
import { keptTaskText, type KeptTask } from './kept-task';
import type { TaskForm, TemplateValues } from './task-form';
import type { NextNames } from './useNextNames';
import type { WindowState } from './window-state';

interface KeptTaskOptions {
  form: TaskForm;
  state: WindowState;
  projectName: Readonly<Ref<string>>;
  nextNames: NextNames;
  templateValues: TemplateValues;
  isNotifyTouched: Ref<boolean>;
  lastFailureUncertain: Ref<boolean>;
  isDirty: Readonly<Ref<boolean>>;
  /** Of earlier windows. */
  waitingDrafts: readonly string[];
  /** Takes out what only another account's site knows. */
  leaveAccount: () => unknown;
  showSubtasks: () => void;
  /** Puts into the form what the next task begins with. */
  beginNext: () => unknown;
}

/** Keeps the task while it is written and sent, and goes on with one that an earlier window left. */
export function useKeptTask({ form, state, projectName, nextNames, ...options }: KeptTaskOptions) {
  const { templateValues, isNotifyTouched, lastFailureUncertain, isDirty } = options;
  const accounts = useAccountStore();
  const draft = useKeptDraft(
    'quickAddTask',
    () => (isDirty.value || state.createdTask ? keptTaskText(currentTask()) : null),
    options.waitingDrafts,
  );

  function currentTask(): KeptTask {
    const { createdTask: created, saving, attachments } = state;
    const { client, ...createdTask } = created ?? {};
    return {
      accountUuid: client?.account.uuid ?? accounts.currentAccount?.uuid ?? null,
      form: toRaw(form),
      projectName: projectName.value,
      templateValues: toRaw(templateValues),
      isNotifyTouched: isNotifyTouched.value,
      isUncertain: lastFailureUncertain.value || saving,
      createdTask: created && (createdTask as KeptTask['createdTask']),
      fileNames: attachments.map(({ name }) => name),
      nextNames: nextNames.texts.value,
    };
  }

  watch(
    [form, () => state.saving, () => state.createdTask, () => state.attachments.length],
    () => {
      // An answer has to be known at once: without it, what was sent looks uncertain.
      if (state.saving) void draft.keep();
      else draft.keepSoon();
    },
    { deep: true },
  );
  watch([nextNames.texts, projectName], () => draft.keepSoon());

  /** Goes on with the task that the last window left. */
  function resume(kept: KeptTask): void {
    const { accountUuid, createdTask, isUncertain } = kept;
    const client = currentClient();
    const isSameAccount = client?.account.uuid === accountUuid;
    const isCutOff = createdTask !== null && !isSameAccount;
    const subtasks = isCutOff ? missingRows(kept) : kept.form.subtasks.map(resumedRow);
    nextNames.restore(kept.nextNames);
    if (createdTask && subtasks.every(({ status }) => status === 'created')) {
      state.createdNote = `Created "${createdTask.taskName}"`;
      void options.beginNext();
      return;
    }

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

  return { draft, resume };
}

function resumedRow(row: SubtaskDraft): SubtaskDraft {
  const resumed = newSubtaskDraft(row.content, row);
  if (row.status === 'pending') markUnsent(resumed, 'the window closed.');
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

function noticeOf({ form, createdTask, isUncertain, fileNames }: KeptTask): string {
  if (createdTask) {
    return 'The account that this task was created on has been removed. The subtasks that it lacked are still here.';
  }
  const sentences = [
    isUncertain
      ? 'The window closed before Lumivane answered. The task may have been saved — check before trying again.'
      : 'The window closed before this task was created.',
  ];
  if (hasPreviewImages(form.description)) {
    sentences.push('Its description lacks what was still uploading: add the image again.');
  }
  const [file, ...others] = fileNames;
  if (file) {
    sentences.push(
      `Attach ${others.length ? `its ${fileNames.length} files` : `"${file}"`} again.`,
    );
  }
  return sentences.join(' ');
}
