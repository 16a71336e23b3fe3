export interface WrittenTable<Row> {
  nextId: number;
  rows: Row[];
}

/** Records of one kind, kept by id in the order they were added. */
export class Table<Row extends { id: number }> {
  private readonly byId = new Map<number, Row>();
  private nextId: number;

  constructor(firstId = 1) {
    this.nextId = firstId;
  }

  /** A table as `toJSON` wrote it down. */
  static from<Row extends { id: number }>({ nextId, rows }: WrittenTable<Row>): Table<Row> {
    const table = new Table<Row>(nextId);
    for (const row of rows) table.byId.set(row.id, row);
    return table;
  }

  toJSON(): WrittenTable<Row> {
    return { nextId: this.nextId, rows: this.all() };
  }

  /** Ids that another table gave away are not given again. */
  goOnAfter(other: Table<Row>): void {
    this.nextId = Math.max(this.nextId, other.nextId);
  }

  get size(): number {
    return this.byId.size;
  }

  get(id: number | string | undefined): Row | undefined {
    return id === undefined ? undefined : this.byId.get(Number(id));
  }

  /** Adds a record; it gets the next free id unless it brings its own. */
  add(fields: Omit<Row, 'id'> & { id?: number }): Row {
    const id = fields.id ?? this.nextId;
    this.nextId = Math.max(this.nextId, id + 1);
    // Every field but the id comes from the caller, and the id has just been set.
    const row = { ...fields, id } as unknown as Row;
    this.byId.set(id, row);
    return row;
  }

  remove(id: number): boolean {
    return this.byId.delete(id);
  }

  all(): Row[] {
    return [...this.byId.values()];
  }

  where(test: (row: Row) => boolean): Row[] {
    return this.all().filter(test);
  }

  find(test: (row: Row) => boolean): Row | undefined {
    for (const row of this.byId.values()) if (test(row)) return row;
    return undefined;
  }
}
