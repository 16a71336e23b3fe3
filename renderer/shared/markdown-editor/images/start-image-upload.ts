import { messageOf } from '@common/errors/message-of';
import { useLogger } from '@shared/page/useLogger';
import { imageMarkdown, pendingImageUploads, type ImageUploadOutcome } from './image-uploads';
import { uploadInlineImage } from './upload-inline-image';

interface ImageHolder {
  /** Gives the image its final address, or removes it. Answers whether it was there. */
  settle(previewUrl: string, url: string | null): boolean;
  onUploadFinished(outcome: ImageUploadOutcome): void;
}

/** Settled uploads of this page: an undone or copied preview can come back long after its upload. */
export const settledPreviews = new Map<string, string | null>();

/** Uploads an image and answers the address that shows it meanwhile. */
export function startImageUpload(file: File, holder: ImageHolder): string {
  const previewUrl = URL.createObjectURL(file);
  pendingImageUploads.add(previewUrl);
  void finish(file, previewUrl, holder);
  return previewUrl;
}

/** Uploads images for a text that is in no editor, and answers how it has them meanwhile. */
export function startTextUploads(
  files: readonly File[],
  onUploadFinished: ImageHolder['onUploadFinished'],
): string {
  const holder = { settle: () => false, onUploadFinished };
  return files.map((file) => imageMarkdown(file.name, startImageUpload(file, holder))).join('');
}

async function finish(file: File, previewUrl: string, holder: ImageHolder): Promise<void> {
  const url = await uploadInlineImage(file).catch((error: unknown) => {
    void useLogger().error('MarkdownEditor', 'Error uploading image:', messageOf(error));
    return null;
  });
  pendingImageUploads.delete(previewUrl);
  settledPreviews.set(previewUrl, url);
  const applied = holder.settle(previewUrl, url);
  try {
    holder.onUploadFinished({ previewUrl, url, name: file.name, applied });
  } catch (error) {
    const reason = messageOf(error);
    void useLogger().error('MarkdownEditor', 'Error reporting an image upload:', reason);
  }
  URL.revokeObjectURL(previewUrl);
}
