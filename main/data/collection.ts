import type { Change } from './documents/change';
import type { DocumentFields, StoredDocument } from './documents/document';
import type { DocumentDatabase } from './documents/document-database';
import type { Query } from './documents/query';

/** The documents of one type. The type is part of every query, so a caller never reaches others. */
export class Collection<Fields extends object> {
  constructor(
    private readonly database: DocumentDatabase,
    private readonly type: string,
  ) {}

  /** In store order. */
  async find(query: Query = {}): Promise<StoredDocument<Fields>[]> {
    // The database keeps what the type's owner gave it; the type says which record that is.
    return (await this.database.find(this.typed(query))) as StoredDocument<Fields>[];
  }

  async findFirst(query: Query = {}): Promise<StoredDocument<Fields> | null> {
    return (await this.find(query))[0] ?? null;
  }

  async insert(fields: DocumentFields): Promise<StoredDocument<Fields>> {
    const [stored] = await this.database.insert([this.typed(fields)]);
    return stored as StoredDocument<Fields>;
  }

  update(query: Query, change: Change): Promise<number> {
    return this.database.update(this.typed(query), this.typedChange(change));
  }

  /** Doesn't wait until the whole database is read; false when it would have to. */
  updateAhead(_id: string, change: Change): Promise<boolean> {
    return this.database.changeAhead({ _id, type: this.type }, this.typedChange(change));
  }

  /** Stores the values in the document with this key, which is made when there is none. */
  upsert(key: DocumentFields, values: DocumentFields): Promise<void> {
    const { _id: _, ...fields } = values;
    return this.database.upsert(this.typed(key), this.typed({ ...fields, ...key }));
  }

  remove(query: Query): Promise<number> {
    return this.database.remove(this.typed(query));
  }

  private typedChange(change: Change): Change {
    return { ...change, $set: this.typed(change.$set ?? {}) };
  }

  private typed(fields: DocumentFields): DocumentFields {
    return { ...fields, type: this.type };
  }
}

export function byId(a: { _id: string }, b: { _id: string }): number {
  return a._id < b._id ? -1 : a._id > b._id ? 1 : 0;
}
