import { randomBytes } from 'node:crypto';

import { SerialQueue } from '@main/shared/queues/serial-queue';
import { changed, type Change } from './change';
import { copyOf, type DocumentFields, type StoredDocument } from './document';
import { DocumentFile } from './document-file';
import { DocumentSet } from './document-set';
import { FileDamage, type Damage } from './file-damage';
import { inSteps } from './in-steps';
import { readFirstLook } from './first-look';
import {
  deletionLine,
  documentLine,
  indexLine,
  readLine,
  type IndexDeclaration,
} from './line-format';
import type { Query } from './query';

/** A file with more unreadable lines than this share may be another kind of file: left alone. */
const UNREADABLE_SHARE = 0.1;

interface DatabaseOptions {
  /** Fields with few documents a text, looked up without looking at all documents. */
  indexes?: readonly string[];
  /** More such fields, in memory alone: the file doesn't declare them. */
  memoryIndexes?: readonly string[];
  /** Share of unreadable lines up to which a file loads; 1 loads what can be read. */
  unreadableShare?: number;
  /** Documents of these types can be found while the others are still being read. */
  firstTypes?: readonly string[];
  /** The load leaves the file as it is; `compact` writes it anew when there is time. */
  compactsLater?: boolean;
  /** Zeros that a power cut left count as unreadable lines, too. */
  countsZeros?: boolean;
  /**
   * Keeps the file as it is, before it is written anew without the lines that can't be read. While
   * this rejects, it isn't written anew.
   */
  keepDamaged?: (damage: Damage) => Promise<void>;
  /** Hears that a loaded file could not be written anew; it stays in use as it is. */
  onCompactionFailure?: (error: unknown) => void;
}

/** The load was refused, and the file left as it is. */
export class DamagedFileError extends Error {
  constructor(
    path: string,
    /** Share of the lines that can't be read, 0 to 1. */
    readonly share: number,
  ) {
    super(`${Math.floor(share * 100)} % of the lines of ${path} can't be read`);
    this.name = 'DamagedFileError';
  }
}

/**
 * JSON documents in memory over a file that grows by a line a change and is written anew at every
 * load. Commands run one at a time in the order they were issued, and answer once the file has the
 * change. A command that fails has changed nothing.
 */
export class DocumentDatabase {
  private readonly file: DocumentFile;
  private readonly queue = new SerialQueue();
  private readonly indexedFields: readonly string[];
  private readonly documents: DocumentSet;
  private readonly declaredIndexes = new Map<string, IndexDeclaration>();
  private loading: Promise<void> | null = null;
  /** What the file holds of the first types, until it is loaded. */
  private firstLook: Promise<DocumentSet | null> | null = null;
  private mayStillLoad = true;
  /** Somebody has asked for a change meanwhile, and will expect to find it made. */
  private isFirstLookOutdated = false;
  /** Of the loaded file, until that is kept. */
  private damage: Damage | null = null;

  constructor(
    readonly path: string,
    private readonly options: DatabaseOptions = {},
  ) {
    this.file = new DocumentFile(path);
    this.indexedFields = options.indexes ?? [];
    this.documents = new DocumentSet([...this.indexedFields, ...(options.memoryIndexes ?? [])]);
  }

  /**
   * Finds the documents of the first types. The others are loaded by `open`, or with the first command
   * that needs them. `prepare` runs before, such as to make the folder.
   */
  look(prepare?: () => Promise<unknown>): void {
    // Another look at a loaded file would answer instead of what has changed since.
    if (this.firstLook || this.loading) return;
    const { firstTypes = [] } = this.options;
    this.firstLook = this.queue.run(async () => {
      await prepare?.();
      return firstTypes.length > 0 ? readFirstLook(this.file, firstTypes) : null;
    });
    // The load fails for the same reason.
    this.firstLook.catch(() => undefined);
  }

  /**
   * Loads the file. Commands issued meanwhile wait. After a failure they and all later ones reject
   * with the load's error, but for what the first look found: that can still be read.
   */
  open(): Promise<void> {
    if (this.loading) return this.loading;
    this.look();
    this.loading = this.queue.run(async () => {
      try {
        await this.firstLook;
        await this.load();
        this.firstLook = null;
      } finally {
        this.mayStillLoad = false;
        this.isFirstLookOutdated = false;
      }
    });
    return this.loading;
  }

  /**
   * Changes a document that the first look found without waiting for the others. Answers false, and
   * changes nothing, when the load has begun or the file's end needs it first.
   */
  async changeAhead(key: { _id: string; type: string }, change: Change): Promise<boolean> {
    if (this.loading || !this.firstLook) return false;
    return this.queue.run(async () => {
      const found = await this.firstLook;
      const [document] = found?.find(key) ?? [];
      if (!found || !document || !this.file.endsWithLine) return false;
      const next = changedAsStored(document, change);
      await this.file.append([documentLine(next)]);
      found.put(next);
      return true;
    });
  }

  /** Stores new documents, each with the `_id` it brings or a new one. */
  insert<Fields extends object>(documents: readonly Fields[]): Promise<StoredDocument<Fields>[]> {
    return this.change(async () => {
      const taken = new Set<string>();
      const stored = documents.map((fields) => {
        const document = plain({ ...fields, _id: this.idFor(fields) });
        if (taken.has(document._id) || this.documents.has(document._id)) {
          throw new Error(`A document with the _id "${document._id}" is already stored`);
        }
        taken.add(document._id);
        return document;
      });
      await this.store(stored);
      // What was stored is what came in, with its `_id`.
      return stored.map(copyOf) as StoredDocument<Fields>[];
    });
  }

  async find(query: Query): Promise<StoredDocument[]> {
    const inTurn = (): Promise<StoredDocument[]> =>
      this.command(async () => copiesOf(await this.documents.findInSteps(query)));
    if (!this.firstLook || this.isFirstLookOutdated || !this.isOfFirstTypes(query)) return inTurn();
    const found = (await this.firstLook.catch(() => null))?.find(query) ?? [];
    // That there is none is only sure when every line has been read.
    return found.length > 0 ? found.map(copyOf) : inTurn();
  }

  private isOfFirstTypes({ type }: Query): boolean {
    return typeof type === 'string' && (this.options.firstTypes?.includes(type) ?? false);
  }

  count(query: Query): Promise<number> {
    return this.command(async () => (await this.documents.findInSteps(query)).length);
  }

  /** Changes every matching document and answers their number. */
  update(query: Query, change: Change): Promise<number> {
    return this.change(() => this.updateMatching(query, change));
  }

  /** As `update`; when nothing matches, inserts the key's fields with the new values over them. */
  upsert(key: DocumentFields, values: DocumentFields): Promise<void> {
    return this.change(async () => {
      if ((await this.updateMatching(key, { $set: values })) > 0) return;
      const document = changed({ ...key }, { $set: values });
      await this.store([plain({ ...document, _id: this.idFor(document) })]);
    });
  }

  /** Removes every matching document and answers their number. */
  remove(query: Query): Promise<number> {
    return this.change(async () => {
      const ids = this.documents.find(query).map(({ _id }) => _id);
      await this.file.append(ids.map(deletionLine));
      for (const id of ids) this.documents.delete(id);
      return ids.length;
    });
  }

  /**
   * Drops documents by writing the file without them, so that nothing of them stays in it. Answers
   * their ids.
   */
  drop(isUnwanted: (document: Readonly<StoredDocument>) => boolean): Promise<string[]> {
    return this.change(async () => {
      const kept: StoredDocument[] = [];
      const unwanted: string[] = [];
      await inSteps(this.documents.all(), (document) => {
        if (isUnwanted(document)) unwanted.push(document._id);
        else kept.push(document);
      });
      if (unwanted.length === 0) return [];
      await this.rewrite(this.lines(kept));
      await inSteps(unwanted, (id) => this.documents.delete(id));
      return unwanted;
    });
  }

  /** Writes the file anew, each document once and without what was removed. */
  compact(): Promise<void> {
    return this.command(() => this.writeAnew());
  }

  /** Lines of the loaded file can't be read, and nobody has kept them. */
  get holdsDamage(): boolean {
    return this.damage !== null;
  }

  /** Every document that could be read, also of a file that is too damaged to go on with. */
  async salvage(): Promise<StoredDocument[]> {
    await this.loading?.catch((error: unknown) => {
      if (!(error instanceof DamagedFileError)) throw error;
    });
    return this.queue.run(() => copiesOf(this.documents.all()));
  }

  /** Runs a task between two commands, such as a copy of the file with every change so far. */
  betweenCommands<Result>(task: () => Result | Promise<Result>): Promise<Result> {
    return this.command(task);
  }

  private change<Result>(task: () => Result | Promise<Result>): Promise<Result> {
    this.isFirstLookOutdated = this.mayStillLoad;
    return this.command(task);
  }

  private async command<Result>(task: () => Result | Promise<Result>): Promise<Result> {
    if (!this.firstLook && !this.loading) throw new Error(`${this.path} has not been opened`);
    const loading = this.open();
    return this.queue.run(async () => {
      await loading;
      return task();
    });
  }

  private async load(): Promise<void> {
    let lines = 0;
    const damage = new FileDamage(this.options.countsZeros);
    await this.file.read((text, isWhole) => {
      lines += 1;
      const isReadable = this.replay(text);
      // A line that isn't whole is a change that a crash cut off, and that nobody was told of.
      if (!isReadable && isWhole) damage.note(text, lines);
      return isReadable;
    });
    this.damage = damage.in(lines);
    const share = lines === 0 ? 0 : damage.unreadable / lines;
    if (share > (this.options.unreadableShare ?? UNREADABLE_SHARE)) {
      // Restoring a backup will replace the file.
      await this.keepDamaged().catch(() => undefined);
      throw new DamagedFileError(this.path, share);
    }
    for (const fieldName of this.indexedFields) {
      if (this.declaredIndexes.has(fieldName)) continue;
      this.declaredIndexes.set(fieldName, { fieldName, unique: false, sparse: false });
    }
    // Lines that are documents, one each, are what the file would get again.
    const isCompact = this.declaredIndexes.size === 0 && lines === this.documents.size;
    // What was kept of a damaged file must not take part in what changes from now on.
    const isUrgent = this.damage !== null || !this.options.compactsLater;
    if (!isCompact && isUrgent) await this.writeAnew();
  }

  private async keepDamaged(): Promise<void> {
    if (this.damage) await this.options.keepDamaged?.(this.damage);
    this.damage = null;
  }

  private async rewrite(lines: Iterable<string>): Promise<void> {
    await this.keepDamaged();
    await this.file.rewrite(lines);
  }

  private async writeAnew(): Promise<void> {
    try {
      await this.rewrite(this.lines());
    } catch (error) {
      // A full disk must not take the user's data away: it is read, and the file goes on growing.
      this.options.onCompactionFailure?.(error);
    }
  }

  /** Does what a line says, or answers false when it can't be read. */
  private replay(text: string): boolean {
    const line = readLine(text);
    if (!line) return false;
    if (line.kind === 'document') this.documents.put(line.document);
    else if (line.kind === 'deletion') this.documents.delete(line.id);
    else if (line.kind === 'index') this.declaredIndexes.set(line.index.fieldName, line.index);
    else this.declaredIndexes.delete(line.fieldName);
    return true;
  }

  private async updateMatching(query: Query, change: Change): Promise<number> {
    const documents = this.documents
      .find(query)
      .map((document) => changedAsStored(document, change));
    await this.store(documents);
    return documents.length;
  }

  private async store(documents: readonly StoredDocument[]): Promise<void> {
    await this.file.append(documents.map(documentLine));
    for (const document of documents) this.documents.put(document);
  }

  private *lines(documents = this.documents.all()): Iterable<string> {
    for (const document of documents) yield documentLine(document);
    for (const index of this.declaredIndexes.values()) yield indexLine(index);
  }

  private idFor(fields: object): string {
    const id = '_id' in fields ? fields._id : null;
    if (typeof id === 'string' && id !== '') return id;
    if (id !== null && id !== undefined && id !== '') {
      throw new Error("A document's _id must be a text");
    }
    let fresh: string;
    do fresh = newDocumentId();
    while (this.documents.has(fresh));
    return fresh;
  }
}

async function copiesOf(documents: Iterable<StoredDocument>): Promise<StoredDocument[]> {
  const copies: StoredDocument[] = [];
  await inSteps(documents, (document) => copies.push(copyOf(document)));
  return copies;
}

/** Sixteen random characters. */
export function newDocumentId(): string {
  return randomBytes(12).toString('base64url');
}

function changedAsStored(document: StoredDocument, change: Change): StoredDocument {
  const next = plain(changed(document, change));
  if (next._id !== document._id) throw new Error("A document's _id can't be changed");
  return next;
}

/** The document as its line in the file will give it back, so that a restart changes nothing. */
function plain(document: StoredDocument): StoredDocument {
  const reserved = Object.keys(document).find((name) => name.startsWith('$'));
  if (reserved) throw new Error(`A field can't be named "${reserved}"`);
  return JSON.parse(documentLine(document)) as StoredDocument;
}
