import { reactive } from 'vue';

/** What became of one image that was put into a text from a file. */
export interface ImageUploadOutcome {
  /** The temporary address that the image was shown with. */
  previewUrl: string;
  /** Its address on the service; null when the upload failed. */
  url: string | null;
  /** The file's name. */
  name: string;
  /** Whether the editor has already changed or removed the image itself. */
  applied: boolean;
}

/** The preview addresses whose uploads still run, of all editors in the page. */
export const pendingImageUploads = reactive(new Set<string>());

/** An image as the text has it; signs in its name mean nothing there. */
export const imageMarkdown = (name: string, address: string): string =>
  `![${name.replace(/\s+/g, ' ').replace(/[!-/:-@[-`{-~]/g, '\\$&')}](${address})`;

const PREVIEW_IMAGE = /!\[(?:[^\]\\]|\\.)*\]\((blob:[^\s)]*)[^)]*\)/g;

/**
 * Takes out the images that still have their preview address, which means nothing beyond this page:
 * for a text that is stored before its uploads are through.
 */
export function withoutPreviewImages(
  markdown: string,
  isKept: (previewUrl: string) => boolean = () => false,
): string {
  if (!markdown.includes('(blob:')) return markdown;
  return markdown.replace(PREVIEW_IMAGE, (image, previewUrl: string) =>
    isKept(previewUrl) ? image : '',
  );
}

export const hasPreviewImages = (markdown: string): boolean =>
  withoutPreviewImages(markdown) !== markdown;

/** As the editor settles its own images, for a text that is in no editor any more. */
export function withSettledImage(
  markdown: string,
  { previewUrl, url }: Pick<ImageUploadOutcome, 'previewUrl' | 'url'>,
): string {
  if (!url) return withoutPreviewImages(markdown, (preview) => preview !== previewUrl);
  const encode = (sign: string): string => `%${sign.charCodeAt(0).toString(16)}`;
  return markdown.replaceAll(previewUrl, () => url.replace(/[ ()<>\\]/g, encode));
}

/** For a text that comes into the page: only uploads that run here can still end well. */
export function withoutLostImages(markdown: string): string {
  return withoutPreviewImages(markdown, (previewUrl) => pendingImageUploads.has(previewUrl));
}
