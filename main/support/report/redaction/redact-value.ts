import { REDACTED, redactText, type RedactOptions } from './redact-text';
import { isSensitiveKey } from './sensitive-keys';

const DEEPEST = 8;

/** A copy of a tree of plain values, redacted by its members' names and by its texts. */
export function redactValue(value: unknown, options: RedactOptions = {}, depth = 0): unknown {
  if (typeof value === 'string') return redactText(value, options);
  if (typeof value !== 'object' || value === null) return value;
  if (depth >= DEEPEST) return '[nested data removed]';
  if (Array.isArray(value)) return value.map((item) => redactValue(item, options, depth + 1));
  return Object.fromEntries(
    Object.entries(value).map(([name, member]: [string, unknown]) => [
      redactText(name, options),
      isSensitiveKey(name) && member != null && member !== ''
        ? REDACTED
        : redactValue(member, options, depth + 1),
    ]),
  );
}
