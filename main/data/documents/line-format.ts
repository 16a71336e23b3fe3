import { isRecord } from '@common/values/is-record';
import { parseJson } from '@common/values/parse-json';
import type { StoredDocument } from './document';

/** An index that a file declares. Declarations are kept when the file is written anew. */
export interface IndexDeclaration {
  fieldName: string;
  unique: boolean;
  sparse: boolean;
}

type FileLine =
  | { kind: 'document'; document: StoredDocument }
  | { kind: 'deletion'; id: string }
  | { kind: 'index'; index: IndexDeclaration }
  | { kind: 'index-removal'; fieldName: string };

/** What a line of a database file says, or null when it can't be read. */
export function readLine(text: string): FileLine | null {
  const value = parseJson(text);
  if (!isRecord(value)) return null;
  if (hasId(value)) {
    return value['$$deleted'] === true
      ? { kind: 'deletion', id: value._id }
      : { kind: 'document', document: value };
  }
  const created = value['$$indexCreated'];
  if (isRecord(created) && typeof created['fieldName'] === 'string') {
    const { fieldName, unique, sparse } = created;
    return {
      kind: 'index',
      index: { fieldName, unique: unique === true, sparse: sparse === true },
    };
  }
  const removed = value['$$indexRemoved'];
  return typeof removed === 'string' ? { kind: 'index-removal', fieldName: removed } : null;
}

function hasId(value: Record<string, unknown>): value is StoredDocument {
  return typeof value['_id'] === 'string' && value['_id'] !== '';
}

export function documentLine(document: StoredDocument): string {
  return JSON.stringify(document);
}

export function deletionLine(id: string): string {
  return JSON.stringify({ $$deleted: true, _id: id });
}

export function indexLine(index: IndexDeclaration): string {
  return JSON.stringify({ $$indexCreated: index });
}
