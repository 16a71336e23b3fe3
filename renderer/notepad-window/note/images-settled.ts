import { pendingImageUploads } from '@shared/markdown-editor/images/image-uploads';
import { watch } from 'vue';

const LIMIT_MS = 5000;

/** Completes when no image of the note is on its way any more; a slow one is left behind. */
export function imagesSettled(): Promise<void> {
  return new Promise((resolve) => {
    const finish = (): void => {
      clearTimeout(limit);
      stop();
      resolve();
    };
    const limit = setTimeout(finish, LIMIT_MS);
    const stop = watch(
      () => pendingImageUploads.size,
      (count) => count === 0 && queueMicrotask(finish),
      { immediate: true },
    );
  });
}
