import type {
  DocumentEditorRow,
  DocumentEditorState,
  UploadToastMessage,
  UploadToastRow,
} from '@common/document-editor/records';
import { UPLOAD_TOAST } from '@common/document-editor/upload-toast';
import { nameWithProject } from '../files/file-names';

/** A row never changes: what is new about its file makes a new one. */
export interface ToastRow extends Readonly<UploadToastRow> {
  /** The last upload of its file when the row began: a later one is the upload that it shows. */
  readonly startedFrom: string | null;
}

interface ToastRowsOptions {
  /** Whether the person wants to hear of uploads here. */
  isEnabled: () => boolean;
  /** Its window shows all of this already. */
  isDocumentEditorFocused: () => boolean;
}

const FIND_PREFIX = 'find:';

/** What the panel tells of the files being edited, and what the person closed. */
export class ToastRows {
  readonly #rows = new Map<string, ToastRow>();
  readonly #dismissed = new Set<string>();
  /** Of each file in the last state: a file that isn't here is seen for the first time. */
  readonly #lastUploads = new Map<string, string | null>();

  constructor(private readonly options: ToastRowsOptions) {}

  get isEmpty(): boolean {
    return this.#rows.size === 0;
  }

  get finished(): ToastRow[] {
    return [...this.#rows.values()].filter(({ phase }) => phase === 'done');
  }

  get(id: string): ToastRow | undefined {
    return this.#rows.get(id);
  }

  /** Answers whether there is something new to show. */
  follow({ entries = [], openings = [] }: Partial<DocumentEditorState>): boolean {
    const before = [...this.#rows.values()];
    this.#followOpenings(new Set(openings.map(({ id }) => FIND_PREFIX + id)));
    this.#followRows(new Map(entries.map((entry) => [entry.id, entry])));
    for (const entry of entries) this.#followEntry(entry);
    const known = new Set(entries.map(({ id }) => id));
    for (const id of this.#lastUploads.keys()) if (!known.has(id)) this.#lastUploads.delete(id);

    const after = [...this.#rows.values()];
    return after.length !== before.length || after.some((row, index) => row !== before[index]);
  }

  /** An upload on the panel, or one that would come there, needs no notification of its own. */
  willAnnounce(id: string): boolean {
    if (this.#dismissed.has(id)) return false;
    return this.#rows.get(id)?.kind === 'upload' || this.#showsNewUploads();
  }

  /** Closes the row, or all when there is none of that name, until the work on its file ends. */
  dismiss(id: string | null): void {
    const ids = id !== null && this.#rows.has(id) ? [id] : [...this.#rows.keys()];
    for (const closed of ids) {
      this.#rows.delete(closed);
      this.#dismissed.add(closed);
    }
  }

  remove(id: string): void {
    this.#rows.delete(id);
  }

  clear(): void {
    this.#rows.clear();
  }

  toMessage(): UploadToastMessage {
    const rows = [...this.#rows.values()];
    return {
      rows: rows.slice(0, UPLOAD_TOAST.MAX_ROWS).map(({ startedFrom: _, ...row }) => row),
      more: Math.max(0, rows.length - UPLOAD_TOAST.MAX_ROWS),
    };
  }

  #showsNewUploads(): boolean {
    return this.options.isEnabled() && !this.options.isDocumentEditorFocused();
  }

  #followOpenings(ids: ReadonlySet<string>): void {
    for (const { id, kind } of this.#rows.values()) {
      if (kind === 'find' && !ids.has(id)) this.#rows.delete(id);
    }
    for (const id of ids) {
      if (!this.#rows.has(id) && !this.#dismissed.has(id)) this.#rows.set(id, findRow(id));
    }
    for (const id of this.#dismissed) {
      if (id.startsWith(FIND_PREFIX) && !ids.has(id)) this.#dismissed.delete(id);
    }
  }

  #followRows(entries: ReadonlyMap<string, DocumentEditorRow>): void {
    for (const row of this.#rows.values()) {
      if (row.kind === 'find' || row.phase === 'done') continue;
      const next = rowAfter(row, entries.get(row.id));
      if (next) this.#rows.set(row.id, next);
      else this.#rows.delete(row.id);
    }
  }

  #followEntry(entry: DocumentEditorRow): void {
    const { id, lastUploadedAt } = entry;
    const isKnown = this.#lastUploads.has(id);
    const lastUpload = this.#lastUploads.get(id) ?? null;
    this.#lastUploads.set(id, lastUploadedAt);
    const row = this.#rows.get(id);
    const isFree = (!row || row.phase === 'done') && !this.#dismissed.has(id);
    const phase = phaseOf(entry);
    // The version of a quick upload may be there when the upload is first seen.
    const startedFrom = isKnown && phase !== 'waiting' ? lastUpload : lastUploadedAt;

    if (!phase) {
      // It began and ended between two states.
      const wasUploaded = lastUploadedAt !== null && lastUploadedAt !== startedFrom;
      if (wasUploaded && isFree && this.#showsNewUploads()) {
        this.#rows.set(id, finishedRow({ ...rowFor(entry, 'uploading'), startedFrom }, entry));
      }
      this.#dismissed.delete(id);
      return;
    }
    // The next wait shows once the finished upload was seen.
    if (!isFree || (row && phase === 'waiting')) return;
    const isWanted =
      phase === 'downloading' ? !this.options.isDocumentEditorFocused() : this.#showsNewUploads();
    if (isWanted) this.#rows.set(id, { ...rowFor(entry, phase), startedFrom });
  }
}

type Phase = 'waiting' | 'uploading' | 'downloading';

const isWaiting = ({ status, uploadDueAt }: DocumentEditorRow): boolean =>
  status === 'changed' && uploadDueAt !== null;

/** What goes on with the file; null when nothing does. */
function phaseOf(entry: DocumentEditorRow): Phase | null {
  if (entry.status === 'uploading' || entry.status === 'downloading') return entry.status;
  return isWaiting(entry) ? 'waiting' : null;
}

const findRow = (id: string): ToastRow => ({
  id,
  kind: 'find',
  name: 'Finding the file you clicked',
  phase: 'working',
  progress: null,
  version: null,
  dueAt: null,
  waitFrom: null,
  startedFrom: null,
});

function rowFor(entry: DocumentEditorRow, phase: Phase): Omit<ToastRow, 'startedFrom'> {
  const waits = phase === 'waiting';
  return {
    id: entry.id,
    kind: phase === 'downloading' ? 'download' : 'upload',
    name: nameWithProject(entry),
    phase,
    progress: entry.progress,
    version: null,
    dueAt: waits ? entry.uploadDueAt : null,
    waitFrom: waits ? entry.uploadWaitFrom : null,
  };
}

const finishedRow = (row: ToastRow, { version }: DocumentEditorRow): ToastRow => ({
  ...row,
  phase: 'done',
  progress: 1,
  version,
  dueAt: null,
  waitFrom: null,
});

/** The row of a transfer that was under way; null when that ended without success. */
function rowAfter(row: ToastRow, entry: DocumentEditorRow | undefined): ToastRow | null {
  if (!entry) return null;
  const phase = phaseOf(entry);
  if (row.phase === 'waiting' && phase === 'waiting') {
    const { uploadDueAt: dueAt, uploadWaitFrom: waitFrom } = entry;
    return dueAt === row.dueAt ? row : { ...row, dueAt, waitFrom };
  }
  if (phase === (row.kind === 'download' ? 'downloading' : 'uploading')) {
    const { progress } = entry;
    if (row.phase === phase && row.progress === progress) return row;
    return { ...row, phase, progress, dueAt: null, waitFrom: null };
  }
  const hasSucceeded =
    row.kind === 'download'
      ? // A newer version that could not be fetched leaves its conflict open.
        entry.status !== 'error' && entry.status !== 'conflict'
      : entry.lastUploadedAt !== null && entry.lastUploadedAt !== row.startedFrom;
  return hasSucceeded ? finishedRow(row, entry) : null;
}
