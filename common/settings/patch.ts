import { isRecord } from '../values/is-record';
import type { NotifySettings } from './records';

/** The notification switches as page stores hold them, and where the document keeps them. */
export const NOTIFY_FIELDS = {
  notifyDelete: 'notify.delete',
  notifyIdle: 'notify.idle',
  notifyLong: 'notify.long',
  notifyStart: 'notify.start',
} as const satisfies Record<string, `notify.${keyof NotifySettings}`>;

/** Values by settings key. */
type Values = Record<string, unknown>;

const isDocumentId = (key: string) => key === '_id' || key === 'id';

function textOf(value: unknown): string | undefined {
  return JSON.stringify(value);
}

export const isSame = (a: unknown, b: unknown) => textOf(a) === textOf(b);

/** Through JSON, since a value may come from a reactive store. */
export function copyOf<Value>(value: Value): Value {
  return value === undefined ? value : JSON.parse(JSON.stringify(value));
}

/** The keys that a message names as changed, or the keys of a patch. */
export function changedKeysOf(message: unknown): string[] {
  if (!isRecord(message)) return [];
  const keys: unknown[] = Array.isArray(message.changedKeys)
    ? message.changedKeys
    : Object.keys(message).filter((key) => !isDocumentId(key));
  return [...new Set(keys.filter((key): key is string => typeof key === 'string' && key !== ''))];
}

export function touches(changedKeys: readonly string[], key: string): boolean {
  return changedKeys.includes(key);
}

/** A copy of the record with the patch laid over it; a key with a dot sets one field below it. */
export function applyPatch<Fields extends object>(
  record: Fields | null | undefined,
  patch: object | null | undefined,
): Fields {
  const patched: Values = { ...record };
  for (const [key, value] of Object.entries(patch ?? {})) {
    if (isDocumentId(key)) continue;
    const dot = key.indexOf('.');
    if (dot < 0) {
      patched[key] = copyOf(value);
      continue;
    }
    const parent = key.slice(0, dot);
    const fields = isRecord(patched[parent]) ? patched[parent] : {};
    patched[parent] = { ...fields, [key.slice(dot + 1)]: copyOf(value) };
  }
  // The patch holds fields of the same record.
  return patched as Fields;
}

/** What was edited since the baseline was taken. */
export function dirtyKeys(values: object, baseline: object): string[] {
  const before: Values = { ...baseline };
  return Object.entries(values)
    .filter(([key, value]) => !isSame(value, before[key]))
    .map(([key]) => key);
}

/** The listed values under the keys that the document stores them by. */
export function toDocumentPatch(values: object, keys: readonly string[]): Values {
  const given: Values = { ...values };
  const storedKeys: Record<string, string> = NOTIFY_FIELDS;
  return Object.fromEntries(
    keys
      .filter((key) => Object.hasOwn(given, key))
      .map((key) => [storedKeys[key] ?? key, copyOf(given[key])]),
  );
}

/**
 * Brings newly stored values into an editor's working copy and its baseline, but leaves alone what
 * is being edited.
 */
export function refreshSnapshot(
  values: Values,
  baseline: Values,
  stored: Readonly<Values>,
): { refreshed: string[]; kept: string[] } {
  const refreshed: string[] = [];
  const kept: string[] = [];
  for (const key of Object.keys(values).filter((key) => Object.hasOwn(stored, key))) {
    const isEdited = !isSame(values[key], baseline[key]);
    if (isEdited && !isSame(stored[key], values[key])) kept.push(key);
    if (isEdited || isSame(stored[key], baseline[key])) continue;
    values[key] = copyOf(stored[key]);
    baseline[key] = copyOf(stored[key]);
    refreshed.push(key);
  }
  return { refreshed, kept };
}
