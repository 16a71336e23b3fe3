import { onBeforeUnmount, onMounted } from 'vue';
import { createAttachmentQueue, type AttachmentQueue } from './attachment-queue';
import { desktopTransport } from './desktop-transport';

type Options = Omit<Parameters<typeof createAttachmentQueue>[0], 'transport'>;

/** The uploads of a window's list, which end with the window. */
export function useAttachmentQueue(options: Options): AttachmentQueue {
  const queue = createAttachmentQueue({ ...options, transport: desktopTransport });
  let stopProgress = (): void => {};
  onMounted(() => (stopProgress = window.desktop.onAttachmentProgress(queue.onProgress)));
  onBeforeUnmount(() => {
    stopProgress();
    queue.clear();
  });
  return queue;
}
