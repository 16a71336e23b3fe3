import { isRecord } from '@common/values/is-record';
import { copyOf, type DocumentFields } from './document';

export interface Change {
  /** New values. A name with a dot sets that field of the nested record and keeps its others. */
  $set?: DocumentFields;
  /** Names of fields to remove, each with true. */
  $unset?: Record<string, unknown>;
}

/** The document with a change laid over it. The given document stays as it is. */
export function changed<Document extends DocumentFields>(
  document: Document,
  { $set = {}, $unset = {} }: Change,
): Document {
  const result = copyOf(document);
  for (const [path, value] of Object.entries($set)) {
    const [record, name] = placeOf(result, path);
    if (value === undefined) delete record[name];
    else record[name] = value;
  }
  for (const path of Object.keys($unset)) {
    const [record, name] = placeOf(result, path);
    delete record[name];
  }
  return result;
}

/** The record that holds the field of a dotted path, made where it is missing, and its name there. */
function placeOf(document: DocumentFields, path: string): [DocumentFields, string] {
  const names = path.split('.');
  const last = names.pop() ?? path;
  let record = document;
  for (const name of names) {
    const inner = Object.hasOwn(record, name) ? record[name] : undefined;
    const next = isRecord(inner) ? inner : {};
    record[name] = next;
    record = next;
  }
  return [record, last];
}
