/** The kinds of picture that the service takes into a text. */
export const ACCEPTED_IMAGE_TYPES: readonly string[] = [
  'image/jpeg',
  'image/jpg',
  'image/png',
  'image/gif',
];

export function isAcceptedImage(file: File | null | undefined): file is File {
  return !!file && ACCEPTED_IMAGE_TYPES.includes(file.type);
}

/** The files of a drop or paste that can go into a text, in their order. */
export function acceptedImageFiles(transfer: DataTransfer | null): File[] {
  return [...(transfer?.files ?? [])].filter(isAcceptedImage);
}

/**
 * Whether the clipboard holds more than one image. Office apps put a picture of the copied text
 * beside its markup; the text is what the person wants.
 */
export function isOfficeContent(transfer: DataTransfer | null): boolean {
  const html = transfer?.getData('text/html');
  if (!html) return false;
  const { body } = new DOMParser().parseFromString(html, 'text/html');
  const nodes = [...body.childNodes].filter(
    (node) => node instanceof Element || (node instanceof Text && node.data.trim() !== ''),
  );
  return nodes.length !== 1 || !(nodes[0] instanceof HTMLImageElement);
}
