import type { AttachmentItem, RegisteredFiles } from '@common/attachments/records';
import { messageOf } from '@common/errors/message-of';
import { formatFileSize } from '@common/files/format-file-size';
import { useAccountStore } from '@shared/accounts/account-store';
import { currentClient } from '@shared/accounts/current-client';
import { uploadedFileRefs, uploadStatusText } from '@shared/attachments/attachment-items';
import { describeSkippedFiles } from '@shared/attachments/describe-skipped-files';
import { desktopTransport } from '@shared/attachments/desktop-transport';
import { useAttachmentQueue } from '@shared/attachments/useAttachmentQueue';
import { useFileDrop } from '@shared/attachments/useFileDrop';
import { useLogger } from '@shared/page/useLogger';
import { computed, ref, watch } from 'vue';

const LARGEST = 2 * 1024 * 1024;

export const NO_ACCOUNT = 'No Lumivane account is selected.';

/** The one picture that goes along. It belongs to the account that it is uploaded for. */
export function useScreenshot(isEditing: () => boolean) {
  const accountStore = useAccountStore();
  const items = ref<AttachmentItem[]>([]);
  const notice = ref('');
  /** Files that the main process still takes in; the feedback mustn't leave without them. */
  const arriving = ref(0);
  const queue = useAttachmentQueue({
    getItems: () => items.value,
    setItems: (list) => (items.value = list),
    maxItems: 1,
    checkStorage: false,
  });

  function addScreenshotFiles({ files, skipped }: RegisteredFiles): void {
    const tooLarge = files.filter(({ size }) => size > LARGEST);
    if (tooLarge.length) void desktopTransport.release(tooLarge.map(({ token }) => token));
    const fitting = files.filter((file) => !tooLarge.includes(file));
    const client = fitting.length ? currentClient() : null;
    if (fitting.length && !client) {
      void desktopTransport.release(fitting.map(({ token }) => token));
      notice.value = NO_ACCOUNT;
      return;
    }
    const isRefused = client !== null && queue.add(fitting, client).refused.length > 0;
    const [first] = tooLarge;
    if (first) {
      notice.value = `${first.name} is ${formatFileSize(first.size)}. Attach a file of 2 MB or less.`;
    } else if (isRefused) {
      notice.value = 'Only one file can be attached. Remove it to attach a different one.';
    } else notice.value = describeSkippedFiles(skipped);
  }

  async function takeIn(registering: Promise<RegisteredFiles>, failure: string): Promise<void> {
    arriving.value += 1;
    try {
      const answer = await registering;
      // It was sent, or closed, while the files were looked at.
      if (canAdd.value) addScreenshotFiles(answer);
      else void desktopTransport.release(answer.files.map(({ token }) => token));
    } catch (error) {
      void useLogger().error('SendFeedback', failure, { error: messageOf(error) });
    } finally {
      arriving.value -= 1;
    }
  }

  const canAdd = computed(
    () => isEditing() && !!accountStore.currentAccount?.account.installation?.apiEndPoint,
  );

  async function pick(): Promise<void> {
    if (!canAdd.value) return;
    await takeIn(window.desktop.pickAttachments(), 'Could not open the file picker');
  }

  const { isOver } = useFileDrop({
    isOpen: () => canAdd.value,
    take: (files) =>
      takeIn(window.desktop.addDroppedAttachments(files), 'Could not add a dropped file'),
  });

  watch(
    () => accountStore.currentAccount?.uuid ?? null,
    (accountUuid) => queue.dropOtherAccounts(accountUuid),
  );

  return {
    items,
    notice,
    canAdd,
    /** Files that would be taken are over the window. */
    isOver,
    /** Not empty while it holds the feedback back. */
    statusText: computed(
      () => uploadStatusText(items.value) || (arriving.value ? 'Checking attachments…' : ''),
    ),
    pick,
    retry(key: string): void {
      notice.value = '';
      queue.retry(key);
    },
    remove(key: string): void {
      notice.value = '';
      queue.remove(key);
    },
    clear: queue.clear,
    refsFor: (accountUuid: string) => uploadedFileRefs(items.value, accountUuid),
  };
}
