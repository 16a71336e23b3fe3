/** Text as people see it: browsers put marks without a width into their titles. */
export function cleanText(value: unknown): string {
  if (typeof value !== 'string' && typeof value !== 'number') return '';
  return String(value)
    .replace(/\p{Cf}/gu, '')
    .trim();
}
