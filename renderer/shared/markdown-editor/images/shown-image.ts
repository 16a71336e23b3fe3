/** Whether a text may show the image: one from the web, or one that came with the text itself. */
export function isShownImage(src: string | null): boolean {
  return !!src && /^(https?:\/\/|blob:|data:image\/)/i.test(src);
}
