import { isRecord } from '@common/values/is-record';

const kindOf = (value: unknown): string => (Array.isArray(value) ? 'list' : typeof value);

/**
 * Of fields that were kept on the disk, those of the same kind as a form's own. Another version may have
 * written them, and a wrong one is no reason to lose the others.
 */
export function fittingFields<Fields extends object>(own: Fields, kept: unknown): Partial<Fields> {
  const kinds = new Map(Object.entries(own).map(([name, value]) => [name, kindOf(value)]));
  const fitting = Object.entries(isRecord(kept) ? kept : {}).filter(
    ([name, value]) => value !== null && kindOf(value) === kinds.get(name),
  );
  return Object.fromEntries(fitting) as Partial<Fields>;
}
