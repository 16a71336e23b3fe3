import { names } from './queries';
import type { ApiRequest } from './routing';

/** Leaves the fields that `fields[kind]` names; without it a record is sent whole. */
export function withAskedFields(request: ApiRequest, kind: string, records: object[]): object[] {
  const asked = new Set(names(request, `fields[${kind}]`));
  if (!asked.size) return records;
  return records.map((record) =>
    Object.fromEntries(Object.entries(record).filter(([name]) => asked.has(name))),
  );
}
