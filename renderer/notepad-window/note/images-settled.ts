import { pendingImageUploads } from '@shared/markdown-editor/images/image-uploads';
import { soonEnded } from './soon-ended';

/** Completes when no image of the note is on its way any more; a slow one is left behind. */
export const imagesSettled = (): Promise<void> => soonEnded(() => pendingImageUploads.size > 0);
