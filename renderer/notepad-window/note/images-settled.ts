import { pendingImageUploads } from '@shared/markdown-editor/images/image-uploads';
import { soonEnded } from './soon-ended';

/** Completes when no image is on its way any more; false when a slow one is left behind. */
export async function imagesSettled(): Promise<boolean> {
  await soonEnded(() => pendingImageUploads.size > 0);
  return pendingImageUploads.size === 0;
}
