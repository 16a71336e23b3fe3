import { UPLOAD_TOAST } from '@common/document-editor/upload-toast';
import type { ToastRow } from './toast-rows';

interface FinishedRowsOptions {
  isScreenLocked: () => boolean;
  onSeen: (row: ToastRow) => void;
}

/** Keeps finished rows until somebody had the time to see them: a locked screen holds them. */
export class FinishedRows {
  readonly #timers = new Map<ToastRow, NodeJS.Timeout>();
  readonly #held = new Set<ToastRow>();

  constructor(private readonly options: FinishedRowsOptions) {}

  /** Begins with the rows that are new, and forgets those that are gone. */
  follow(rows: readonly ToastRow[]): void {
    for (const row of this.#timers.keys()) if (!rows.includes(row)) this.#forget(row);
    for (const row of rows) if (!this.#timers.has(row)) this.#wait(row, UPLOAD_TOAST.DONE_MS);
  }

  screenUnlocked(): void {
    for (const row of this.#held) this.#wait(row, UPLOAD_TOAST.DONE_MS);
    this.#held.clear();
  }

  #wait(row: ToastRow, time: number): void {
    clearTimeout(this.#timers.get(row));
    this.#timers.set(
      row,
      setTimeout(() => this.#timeIsUp(row), time),
    );
  }

  #timeIsUp(row: ToastRow): void {
    if (this.options.isScreenLocked()) {
      this.#held.add(row);
      this.#wait(row, UPLOAD_TOAST.LOCK_RECHECK_MS);
    } else if (this.#held.delete(row)) {
      this.#wait(row, UPLOAD_TOAST.DONE_MS);
    } else {
      this.#forget(row);
      this.options.onSeen(row);
    }
  }

  #forget(row: ToastRow): void {
    clearTimeout(this.#timers.get(row));
    this.#timers.delete(row);
    this.#held.delete(row);
  }
}
