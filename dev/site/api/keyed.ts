import type { Installation } from '../world/records';

/** Look-ups by id answer a list, or the same records keyed by id where the site is set so. */
export function keyedById(
  { settings }: Installation,
  records: { id?: unknown }[],
): object[] | Record<string, object> {
  if (settings.listForm === 'usual') return records;
  return Object.fromEntries(records.map((record) => [String(record.id), record]));
}
