import type { DocumentEditorState } from '@common/document-editor/records';
import type { BrowserWindow } from 'electron';
import { FinishedRows } from './finished-rows';
import { ToastPanel } from './toast-panel';
import { ToastRows } from './toast-rows';

interface UploadToastOptions {
  prepareWindow: (window: BrowserWindow) => void;
  /** Whether the person wants to hear of uploads. */
  isEnabled: () => boolean;
  isDocumentEditorFocused: () => boolean;
  isScreenLocked: () => boolean;
  onClick: () => void;
  onUploadNow: (entryId: string) => void;
}

/**
 * The small panel that tells what happens to the files being edited while their window isn't in
 * front. It follows the state of the document editor and decides nothing there.
 */
export class DocumentEditorUploadToast {
  readonly #rows: ToastRows;
  readonly #finished: FinishedRows;
  readonly #panel: ToastPanel;
  #lastState: Partial<DocumentEditorState> = {};
  #hasEnded = false;

  constructor(private readonly options: UploadToastOptions) {
    this.#rows = new ToastRows(options);
    this.#panel = new ToastPanel(options.prepareWindow, () => this.#end());
    this.#finished = new FinishedRows({
      isScreenLocked: options.isScreenLocked,
      onSeen: ({ id }) => {
        this.#rows.remove(id);
        // The next upload of the file may wait already.
        this.#rows.follow(this.#lastState);
        this.#render();
      },
    });
  }

  update(state: DocumentEditorState): void {
    this.#lastState = state;
    if (!this.#hasEnded && this.#rows.follow(state)) this.#render();
  }

  /** Whether a finished upload shows here, and needs no notification of its own. */
  willAnnounce(entryId: string): boolean {
    return this.#rows.willAnnounce(entryId);
  }

  /** A click on a row, or on the line that counts the others. */
  click(id: string | null): void {
    const row = id === null ? undefined : this.#rows.get(id);
    if (row?.phase === 'waiting') this.options.onUploadNow(row.id);
    else this.options.onClick();
  }

  close(id: string | null): void {
    this.#rows.dismiss(id);
    this.#render();
  }

  screenUnlocked(): void {
    this.#finished.screenUnlocked();
  }

  /** For good: the app quits, and no late news may open the panel again. */
  destroy(): void {
    this.#hasEnded = true;
    this.#end();
  }

  #end(): void {
    this.#rows.clear();
    this.#finished.follow([]);
    this.#panel.destroy();
  }

  #render(): void {
    this.#finished.follow(this.#rows.finished);
    if (this.#rows.isEmpty) this.#panel.hide();
    else this.#panel.show(this.#rows.toMessage());
  }
}
