import { isRef, toRaw } from 'vue';

/**
 * A deep copy that can cross the page bridge, which refuses reactive records and functions. The copy
 * has the shape of the original, but for dates, which become ISO 8601 texts.
 */
export function toPlain<Value>(value: Value): Value {
  return plain(value) as Value;
}

function plain(value: unknown): unknown {
  if (isRef(value)) return plain(value.value);
  if (typeof value !== 'object' || value === null) return value;
  const raw: object = toRaw(value);
  if (raw instanceof Date) return raw.toISOString();
  if (Array.isArray(raw)) return raw.map(plain);
  if (isPlainRecord(raw)) {
    return Object.fromEntries(
      Object.entries(raw)
        .filter(([, own]) => typeof own !== 'function')
        .map(([key, own]) => [key, plain(own)]),
    );
  }
  return throughJson(raw);
}

function isPlainRecord(value: object): boolean {
  const prototype: unknown = Object.getPrototypeOf(value);
  return prototype === Object.prototype || prototype === null;
}

function throughJson(value: object): unknown {
  try {
    return JSON.parse(JSON.stringify(value));
  } catch {
    return null;
  }
}
