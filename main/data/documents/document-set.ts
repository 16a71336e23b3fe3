import type { StoredDocument } from './document';
import { FieldIndex } from './field-index';
import { inSteps } from './in-steps';
import { matches, type Query } from './query';

/** The documents in memory, in store order, found by id, by indexed field or by looking at all. */
export class DocumentSet {
  private readonly documents = new Map<string, StoredDocument>();
  private readonly indexes: Map<string, FieldIndex>;

  constructor(private readonly indexedFields: readonly string[]) {
    this.indexes = new Map(indexedFields.map((field) => [field, new FieldIndex(field)]));
  }

  get size(): number {
    return this.documents.size;
  }

  has(id: string): boolean {
    return this.documents.has(id);
  }

  put(document: StoredDocument): void {
    const former = this.documents.get(document._id);
    this.documents.set(document._id, document);
    for (const [field, index] of this.indexes) {
      if (former && former[field] === document[field]) continue;
      if (former) index.remove(former);
      index.add(document);
    }
  }

  delete(id: string): void {
    const former = this.documents.get(id);
    if (!former) return;
    this.documents.delete(id);
    for (const index of this.indexes.values()) index.remove(former);
  }

  all(): Iterable<StoredDocument> {
    return this.documents.values();
  }

  find(query: Query): StoredDocument[] {
    const found: StoredDocument[] = [];
    for (const document of this.candidates(query)) {
      if (matches(document, query)) found.push(document);
    }
    return found;
  }

  /** As `find`, for any number of documents, none of which may change meanwhile. */
  async findInSteps(query: Query): Promise<StoredDocument[]> {
    const found: StoredDocument[] = [];
    await inSteps(this.candidates(query), (document) => {
      if (matches(document, query)) found.push(document);
    });
    return found;
  }

  private candidates(query: Query): Iterable<StoredDocument> {
    const ids = idsIn(query['_id']) ?? this.indexedIds(query);
    return ids ? this.byIds(ids) : this.documents.values();
  }

  private *byIds(ids: Iterable<string>): Iterable<StoredDocument> {
    for (const id of ids) {
      const document = this.documents.get(id);
      if (document) yield document;
    }
  }

  private indexedIds(query: Query): ReadonlySet<string> | null {
    let fewest: ReadonlySet<string> | null = null;
    for (const field of this.indexedFields) {
      const wanted = query[field];
      if (typeof wanted !== 'string') continue;
      const ids = this.indexes.get(field)?.idsOf(wanted);
      if (ids && (!fewest || ids.size < fewest.size)) fewest = ids;
    }
    return fewest;
  }
}

/** The ids that a query names: one, or a list under `$in`. Null when it names none. */
function idsIn(wanted: unknown): Iterable<string> | null {
  if (typeof wanted === 'string') return [wanted];
  if (typeof wanted !== 'object' || wanted === null || !('$in' in wanted)) return null;
  return Array.isArray(wanted.$in) ? new Set<string>(wanted.$in) : null;
}
