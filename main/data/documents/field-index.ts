import type { StoredDocument } from './document';

/** Ids of the documents by the texts in one field. A list in the field counts with each element. */
export class FieldIndex {
  private readonly idsByText = new Map<string, Set<string>>();

  constructor(private readonly fieldName: string) {}

  add(document: StoredDocument): void {
    for (const text of this.textsOf(document)) {
      const ids = this.idsByText.get(text);
      if (ids) ids.add(document._id);
      else this.idsByText.set(text, new Set([document._id]));
    }
  }

  remove(document: StoredDocument): void {
    for (const text of this.textsOf(document)) {
      const ids = this.idsByText.get(text);
      ids?.delete(document._id);
      if (ids?.size === 0) this.idsByText.delete(text);
    }
  }

  idsOf(text: string): ReadonlySet<string> {
    return this.idsByText.get(text) ?? new Set();
  }

  private textsOf(document: StoredDocument): string[] {
    const value = document[this.fieldName];
    const values: unknown[] = Array.isArray(value) ? value : [value];
    return values.filter((one) => typeof one === 'string');
  }
}
