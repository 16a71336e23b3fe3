import { isRecord } from '@common/values/is-record';
import { isDeepStrictEqual } from 'node:util';

import type { DocumentFields } from './document';

/**
 * Values that a document's fields must have. A field that holds a list matches when one of its
 * elements does. A value can be a record of operators (`$in`, `$nin`, `$exists`, `$lt`), and `$or`
 * and `$and` combine queries.
 */
export type Query = Record<string, unknown>;

export function matches(document: DocumentFields, query: Query): boolean {
  for (const key in query) {
    const wanted = query[key];
    const holds =
      key === '$or'
        ? listOf<Query>(key, wanted).some((part) => matches(document, part))
        : key === '$and'
          ? listOf<Query>(key, wanted).every((part) => matches(document, part))
          : fieldMatches(document[key], wanted);
    if (!holds) return false;
  }
  return true;
}

function fieldMatches(value: unknown, wanted: unknown): boolean {
  if (!isRecord(wanted) || !Object.keys(wanted).some((key) => key.startsWith('$'))) {
    return equals(value, wanted);
  }
  return Object.entries(wanted).every(([operator, operand]) => {
    switch (operator) {
      case '$in':
        return listOf(operator, operand).some((one) => equals(value, one));
      case '$nin':
        return !listOf(operator, operand).some((one) => equals(value, one));
      case '$exists':
        return (value !== undefined) === Boolean(operand);
      case '$lt':
        return isBelow(value, operand);
      default:
        throw new Error(`Unknown query operator ${operator}`);
    }
  });
}

/** A missing value equals nothing, not even another missing one: an empty id must match no owner. */
function equals(value: unknown, wanted: unknown): boolean {
  if (value === undefined || wanted === undefined) return false;
  if (value === wanted) return true;
  if (Array.isArray(value) && !Array.isArray(wanted)) {
    return value.some((element) => equals(element, wanted));
  }
  return typeof wanted === 'object' && isDeepStrictEqual(value, wanted);
}

function isBelow(value: unknown, limit: unknown): boolean {
  if (typeof value === 'number' && typeof limit === 'number') return value < limit;
  return typeof value === 'string' && typeof limit === 'string' && value < limit;
}

function listOf<Element = unknown>(operator: string, value: unknown): Element[] {
  if (!Array.isArray(value)) throw new Error(`${operator} needs a list`);
  return value;
}
