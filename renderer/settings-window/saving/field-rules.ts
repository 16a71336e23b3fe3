import { copyOf, toDocumentPatch } from '@common/settings/patch';
import { WORKING_HOURS_MESSAGES, workingHoursProblem } from '@common/timers/working-hours';

/** A pause in typing of this length, in milliseconds, lets a field be stored. */
export const TYPING_DEBOUNCE_MS = 400;

export interface FieldRule {
  /** The pause between the last change and the save; without one a change is stored at once. */
  debounceMs?: number | ((value: unknown) => number);
  /** A sentence for a value that can't be stored. */
  problem?(value: unknown): string | null;
  /** The repaired value, or null when the field goes back to the stored one. */
  normalize?(value: unknown, stored: unknown): unknown;
}

export type FieldRules = Readonly<Record<string, FieldRule>>;

/** Null for what is no number at all, such as an emptied field. */
function numberOf(value: unknown): number | null {
  if (value === '' || value == null) return null;
  const number = Number(value);
  return Number.isFinite(number) ? number : null;
}

const clamp = (value: number, min: number, max: number) => Math.min(Math.max(value, min), max);

function rangeRule(min: number, max: number, message: string, isWhole = true): FieldRule {
  return {
    debounceMs: TYPING_DEBOUNCE_MS,
    problem(value) {
      const number = numberOf(value);
      const fits = number !== null && number >= min && number <= max;
      return fits && (!isWhole || Number.isInteger(number)) ? null : message;
    },
    normalize(value, stored) {
      const number = numberOf(value);
      if (number === null) return copyOf(stored);
      return clamp(isWhole ? Math.round(number) : number, min, max);
    },
  };
}

/** The minutes that a button chooses; all others are typed. 0 is off. */
const OFFERED_ROUNDINGS: readonly unknown[] = [0, 5, 15];

const ROUNDING_MESSAGE = 'Enter a whole number of minutes, 1 to 59.';

const roundingRule: FieldRule = {
  ...rangeRule(1, 59, ROUNDING_MESSAGE),
  debounceMs: (value) => (OFFERED_ROUNDINGS.includes(value) ? 0 : TYPING_DEBOUNCE_MS),
  problem(value) {
    const isMinutes =
      typeof value === 'number' && Number.isInteger(value) && value >= 0 && value <= 59;
    return isMinutes ? null : ROUNDING_MESSAGE;
  },
};

const workingHoursRule: FieldRule = {
  debounceMs: TYPING_DEBOUNCE_MS,
  problem(value) {
    const problem = workingHoursProblem(value);
    return problem && WORKING_HOURS_MESSAGES[problem];
  },
};

export const FIELD_RULES: FieldRules = Object.freeze({
  dailyTargetHours: rangeRule(0.5, 24, 'Enter between 0.5 and 24 hours.', false),
  idleTime: rangeRule(1, 120, 'Enter a whole number of minutes, 1 to 120.'),
  timeAssistantIdleTimeout: rangeRule(30, 600, 'Enter a whole number of seconds, 30 to 600.'),
  roundTimeToNearest: roundingRule,
  workingHours: workingHoursRule,
});

/** Fields of the window that write other keys than their own. */
export const FIELD_ALIASES: Readonly<Record<string, readonly string[]>> = Object.freeze({
  scrollTimerNames: ['scrollLongTimerNamesCompact', 'scrollLongTimerNamesFull'],
});

/** What storing a field writes into the settings document. */
export function documentPatchFor(field: string, value: unknown): Record<string, unknown> {
  const keys = (Object.hasOwn(FIELD_ALIASES, field) && FIELD_ALIASES[field]) || [field];
  return toDocumentPatch(Object.fromEntries(keys.map((key) => [key, value])), keys);
}
