/** Text as people see it: browsers put marks without a width into their titles. */
export function cleanText(value: unknown): string {
  if (typeof value !== 'string' && typeof value !== 'number') return '';
  return String(value)
    .replace(/\p{Cf}/gu, '')
    .trim();
}

/**
 * For comparisons: some systems write "ü" as two letters, a small "İ" has a dot that nobody types, and "❤️"
 * ends in a mark. Not NFKC, which makes letters of "™".
 */
export const lowerText = (value: unknown): string =>
  cleanText(value)
    .toLowerCase()
    .normalize('NFC')
    .replace(/[\u0307\ufe0f]/g, '');
