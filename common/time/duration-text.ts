/** The longest duration that is read or shown. */
export const MAX_MINUTES = 999_999;

/** Each form with the minutes that its numbers stand for; the first that matches is taken. */
const FORMS: [pattern: RegExp, ...unitMinutes: number[]][] = [
  [/^([0-9]*\.[0-9]+)$/, 60],
  [/^([0-9]+):([0-9]+)m?$/i, 60, 1],
  [/^(?:([0-9]+)\s*hours?)?\s*(?:([0-9]+)\s*(?:minutes?|mins?))?$/i, 60, 1],
  [/^(?:([0-9]+)h)?\s*(?:([0-9]+)m)?$/i, 60, 1],
  [/^([0-9]+)$/, 1],
];

/**
 * Minutes of a typed duration: 1.5 (hours), 1:30, "1 hour 30 minutes", 1h 30m or 90 (minutes).
 * 0 when the text holds none.
 */
export function parseDurationInput(text: unknown): number {
  if (typeof text !== 'string') return 0;
  for (const [pattern, ...unitMinutes] of FORMS) {
    const numbers = pattern.exec(text.trim())?.slice(1);
    if (!numbers) continue;
    const minutes = unitMinutes.reduce((sum, unit, i) => sum + unit * Number(numbers[i] ?? 0), 0);
    return Math.min(Math.round(minutes), MAX_MINUTES);
  }
  return 0;
}
