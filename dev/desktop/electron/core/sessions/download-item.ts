import { EventEmitter } from 'node:events';
import { copyFileSync, mkdirSync, renameSync, rmSync } from 'node:fs';
import { dirname } from 'node:path';
import { dialog } from '../../system/dialog';

export interface DownloadProgress {
  totalBytes: number;
  receivedBytes: number;
  state: 'inProgress' | 'completed' | 'canceled';
}

type State = 'progressing' | 'completed' | 'cancelled' | 'interrupted';

/** One download, as Electron's `DownloadItem`. */
export class DownloadItem extends EventEmitter {
  savePath = '';
  readonly #url: string;
  readonly #filename: string;
  readonly #source: string;
  readonly #stop: () => void;
  readonly #startTime = Date.now() / 1000;
  #endTime = 0;
  #state: State = 'progressing';
  #isPaused = false;
  #received = 0;
  #total = 0;
  #dialogOptions: Electron.SaveDialogOptions = {};
  /** What the browser told while the download was held up. */
  #latest: DownloadProgress | undefined;
  #placeIsKnown = false;

  constructor(options: { url: string; filename: string; source: string; stop: () => void }) {
    super();
    this.#url = options.url;
    this.#filename = options.filename;
    this.#source = options.source;
    this.#stop = options.stop;
  }

  getURL(): string {
    return this.#url;
  }
  getURLChain(): string[] {
    return [this.#url];
  }
  getFilename(): string {
    return this.#filename;
  }
  getMimeType(): string {
    return '';
  }
  getContentDisposition(): string {
    return '';
  }
  getETag(): string {
    return '';
  }
  getLastModifiedTime(): string {
    return '';
  }
  getStartTime(): number {
    return this.#startTime;
  }
  getEndTime(): number {
    return this.#endTime;
  }
  getReceivedBytes(): number {
    return this.#received;
  }
  getTotalBytes(): number {
    return this.#total;
  }
  getPercentComplete(): number {
    return this.#total ? Math.floor((this.#received / this.#total) * 100) : -1;
  }
  getCurrentBytesPerSecond(): number {
    return this.#received / Math.max(Date.now() / 1000 - this.#startTime, 0.001);
  }
  getState(): State {
    return this.#state;
  }
  getSavePath(): string {
    return this.savePath;
  }
  getSaveDialogOptions(): Electron.SaveDialogOptions {
    return this.#dialogOptions;
  }
  hasUserGesture(): boolean {
    return true;
  }
  isPaused(): boolean {
    return this.#isPaused;
  }
  canResume(): boolean {
    return this.#isPaused || this.#state === 'interrupted';
  }

  /** Counts only while the app is told of the download, as in Electron. */
  setSavePath(path: string): void {
    if (!this.#placeIsKnown) this.savePath = path;
  }

  setSaveDialogOptions(options: Electron.SaveDialogOptions): void {
    this.#dialogOptions = options;
  }

  pause(): void {
    this.#isPaused = true;
  }

  resume(): void {
    if (!this.canResume()) return;
    this.#isPaused = false;
    this.#state = 'progressing';
    this.#tell();
  }

  cancel(): void {
    this.#stop();
    this.#finish('cancelled');
  }

  /** The app has been told. Without a place from it, the person is asked for one. */
  begin(): void {
    if (this.savePath) {
      this.#placeIsKnown = true;
      this.#tell();
      return;
    }
    const options = { defaultPath: this.#filename, ...this.#dialogOptions };
    dialog
      .showSaveDialog(options)
      .then(({ canceled, filePath }) => {
        if (canceled || !filePath) return this.cancel();
        this.savePath = filePath;
        this.#placeIsKnown = true;
        this.#tell();
      })
      .catch(() => this.cancel());
  }

  progress(progress: DownloadProgress): void {
    this.#latest = progress;
    this.#tell();
  }

  /** The connection breaks, with or without a chance to go on. */
  interrupt(canResume: boolean): void {
    if (this.#state !== 'progressing') return;
    if (!canResume) {
      this.#stop();
      this.#finish('interrupted');
      return;
    }
    this.#state = 'interrupted';
    this.emit('updated', {}, 'interrupted');
  }

  #tell(): void {
    const progress = this.#latest;
    if (!progress || !this.#placeIsKnown) return;
    if (this.#isPaused || this.#state !== 'progressing') return;
    this.#received = progress.receivedBytes;
    this.#total = progress.totalBytes;
    if (progress.state === 'completed') this.#complete();
    else if (progress.state === 'canceled') this.#finish('interrupted');
    else this.emit('updated', {}, 'progressing');
  }

  #complete(): void {
    try {
      moveFile(this.#source, this.savePath);
      this.#finish('completed');
    } catch {
      this.#finish('interrupted');
    }
  }

  #finish(state: 'completed' | 'cancelled' | 'interrupted'): void {
    if (this.#endTime) return;
    this.#state = state;
    this.#endTime = Date.now() / 1000;
    rmSync(this.#source, { force: true });
    this.emit('done', {}, state);
  }
}

function moveFile(from: string, to: string): void {
  mkdirSync(dirname(to), { recursive: true });
  try {
    renameSync(from, to);
  } catch (error) {
    // Another disk.
    if ((error as NodeJS.ErrnoException).code !== 'EXDEV') throw error;
    copyFileSync(from, to);
  }
}
