import { isRecord } from '@common/values/is-record';

/** A document as callers give it: plain values that JSON can hold. */
export type DocumentFields = Record<string, unknown>;

export type StoredDocument<Fields extends object = DocumentFields> = Fields & { _id: string };

/** A copy of a stored value, so that callers can't change what the database holds. */
export function copyOf<Value>(value: Value): Value {
  // The casts rebuild the very shape that came in.
  if (Array.isArray(value)) return value.map(copyOf) as Value;
  if (!isRecord(value)) return value;
  const copy: Record<string, unknown> = {};
  for (const key in value) copy[key] = copyOf(value[key]);
  return copy as Value;
}
