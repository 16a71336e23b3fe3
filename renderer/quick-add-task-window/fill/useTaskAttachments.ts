import type { RegisteredFiles } from '@common/attachments/records';
import { messageOf } from '@common/errors/message-of';
import { useAccountStore } from '@shared/accounts/account-store';
import { attachmentsOf } from '@shared/attachments/attachment-items';
import { describeSkippedFiles } from '@shared/attachments/describe-skipped-files';
import { desktopTransport } from '@shared/attachments/desktop-transport';
import { useAttachmentQueue } from '@shared/attachments/useAttachmentQueue';
import { isTyping } from '@shared/page/typing-rest';
import { useLogger } from '@shared/page/useLogger';
import { computed, ref, watch } from 'vue';
import { currentClient } from '@shared/accounts/current-client';
import type { TaskForm } from '../form/task-form';
import type { WindowState } from '../form/window-state';
import { attachmentStatusText } from './attachment-status';
import { useSiteUploads } from './useSiteUploads';
import { uploadGateState } from './upload-gate';

const OTHER_ACCOUNT = 'Attachments were removed: they were uploaded for the other account.';

/** The files of the task that is being written, and of its subtasks. Both arguments are reactive. */
export function useTaskAttachments(form: TaskForm, state: WindowState) {
  const accountStore = useAccountStore();
  const logger = useLogger();
  const queue = useAttachmentQueue({
    getItems: () => state.attachments,
    setItems: (items) => (state.attachments = items),
  });
  /** Files that the main process still takes in; the task mustn't leave without them. */
  const arriving = ref(0);

  const { allows: accountAllows, readMissing } = useSiteUploads(() => form.taskType === 'project');
  const takesFiles = computed(() => form.taskType === 'project' && form.projectId !== '');
  const uploadGate = computed(() =>
    takesFiles.value ? uploadGateState(accountAllows.value, state.projectGate) : 'denied',
  );
  const canAttach = computed(
    () => uploadGate.value === 'allowed' && !state.saving && !state.createdTask,
  );
  const statusText = computed(() => {
    if (form.taskType !== 'project') return '';
    const text = attachmentStatusText(state.attachments, uploadGate.value);
    return text || (arriving.value ? 'Checking attachments…' : '');
  });
  /** As an option of the tab switch; null while there is no such tab. */
  const filesTab = computed(() => {
    const { attachments } = state;
    if (form.taskType !== 'project') return null;
    if (uploadGate.value !== 'allowed' && !attachments.length) return null;
    const own = attachmentsOf(attachments);
    const failed = own.filter(({ status }) => status === 'failed').length;
    const tab = { value: 'files', label: 'Files' } as const;
    return failed
      ? { ...tab, count: failed, countTone: 'danger' as const, countLabel: `${failed} failed` }
      : { ...tab, count: own.length };
  });

  /** Takes in what was picked, dropped or pasted, for a subtask or for the task itself. */
  function addRegisteredFiles(
    { files, skipped }: RegisteredFiles,
    owner: string | null = null,
  ): void {
    const client = files.length ? currentClient() : null;
    if (files.length && !client) {
      void desktopTransport.release(files.map(({ token }) => token));
      return tell('No Lumivane account is selected.', owner);
    }
    const refused = client ? queue.add(files, client, owner).refused : [];
    tell(describeSkippedFiles([...skipped, ...refused]), owner);
  }

  /** Who picks files for a subtask doesn't see the line below the task's own ones. */
  function tell(notice: string, owner: string | null): void {
    if (owner === null) state.attachmentNotice = notice;
    else if (notice) state.projectNotice = notice;
  }

  /** As `addRegisteredFiles`, and holds the task back until the files are there. */
  async function takeIn(
    registering: Promise<RegisteredFiles>,
    owner: string | null = null,
  ): Promise<void> {
    arriving.value += 1;
    try {
      addRegisteredFiles(await registering, owner);
    } finally {
      arriving.value -= 1;
    }
  }

  function logFailure(message: string, error: unknown): void {
    void logger.error('QuickAddTask', message, { error: messageOf(error) });
  }

  async function pickFiles(owner: string | null = null): Promise<void> {
    if (!canAttach.value) return;
    await takeIn(window.desktop.pickAttachments(), owner).catch((error: unknown) =>
      logFailure('Could not open the file picker', error),
    );
  }

  /** Who writes on another tab stays there, with the files counted and what wasn't taken said. */
  function showFiles(): void {
    const { attachments, attachmentNotice } = state;
    if (!attachments.length && !attachmentNotice) return;
    if (!isTyping()) state.activeTab = 'files';
    else if (attachmentNotice) {
      Object.assign(state, { projectNotice: attachmentNotice, attachmentNotice: '' });
    }
  }

  async function addDroppedFiles(files: File[]): Promise<void> {
    try {
      await takeIn(window.desktop.addDroppedAttachments(files));
      showFiles();
    } catch (error) {
      logFailure('Could not add dropped files', error);
    }
  }

  function retryFile(key: string): void {
    state.attachmentNotice = '';
    queue.retry(key);
  }

  function removeFile(key: string): void {
    state.attachmentNotice = '';
    queue.remove(key);
  }

  function clearFiles(): void {
    queue.clear();
    state.attachmentNotice = '';
  }

  /** Tells whether there were any: their uploads are of no use to this account. */
  function dropOtherAccounts(accountUuid: string | null): boolean {
    const isAnyGone = queue.dropOtherAccounts(accountUuid) > 0;
    if (isAnyGone) state.attachmentNotice = OTHER_ACCOUNT;
    return isAnyGone;
  }

  watch(
    () => accountStore.currentAccount?.uuid ?? null,
    (accountUuid) => dropOtherAccounts(accountUuid),
  );

  // After the window's own watchers: a change of project makes the old project's answer void first.
  watch(
    () => takesFiles.value && uploadGate.value === 'denied' && state.attachments.length > 0,
    (isRefused) => {
      if (!isRefused) return;
      clearFiles();
      state.projectNotice = "Attachments were removed: this project doesn't accept file uploads.";
    },
    { flush: 'post' },
  );

  watch(
    () => form.subtasks.map(({ key }) => key),
    (keys) => {
      const owners = new Set(state.attachments.map(({ owner }) => owner));
      for (const owner of owners) {
        if (owner !== null && !keys.includes(owner)) queue.removeOwner(owner);
      }
    },
  );

  return {
    uploadGate,
    canAttach,
    /** Not empty while it holds the task back. */
    statusText,
    filesTab,
    readMissing,
    addRegisteredFiles,
    takeIn,
    pickFiles,
    addDroppedFiles,
    showFiles,
    retryFile,
    removeFile,
    clearFiles,
    dropOtherAccounts,
  };
}

export type TaskAttachments = ReturnType<typeof useTaskAttachments>;
