/** The kinds of picture that the service takes into a text. */
export const ACCEPTED_IMAGE_TYPES: readonly string[] = [
  'image/jpeg',
  'image/jpg',
  'image/png',
  'image/gif',
];

/** Some bullets are pictures, this many pixels wide. */
const LARGEST_BULLET = 24;

export function isAcceptedImage(file: File | null | undefined): file is File {
  return !!file && ACCEPTED_IMAGE_TYPES.includes(file.type);
}

/** The files of a drop or paste that can go into a text, in their order. */
export function acceptedImageFiles(transfer: DataTransfer | null): File[] {
  return [...(transfer?.files ?? [])].filter(isAcceptedImage);
}

/**
 * Whether the clipboard holds more than one image. Office apps put a picture of the copied text
 * beside its markup; the text is what the person wants. A picture alone they wrap in a paragraph.
 */
export function isOfficeContent(transfer: DataTransfer | null): boolean {
  const body = markupOf(transfer);
  return !!body && (body.querySelectorAll('img').length !== 1 || body.textContent.trim() !== '');
}

/** Office apps keep the pictures within a text in files of their own, which no page can read. */
export function leavesPictures(transfer: DataTransfer | null): boolean {
  if (!isOfficeContent(transfer)) return false;
  const images = markupOf(transfer)?.querySelectorAll('img[src^="file:"]') ?? [];
  return [...images].some((image) => Number(image.getAttribute('width')) > LARGEST_BULLET);
}

function markupOf(transfer: DataTransfer | null): HTMLElement | null {
  const html = transfer?.getData('text/html');
  return html ? new DOMParser().parseFromString(html, 'text/html').body : null;
}
