import { readSync, writeSync } from 'node:fs';

const FIRST_ID = 1_000_000_000;
const PAUSE_MS = 2;

const sleeper = new Int32Array(new SharedArrayBuffer(4));

/** Numbers of open files, which nobody else may use any more. */
export interface PipeFiles {
  commands: number;
  messages: number;
  /** Closes with the browser's process; what it has to say ends before it has saved everything. */
  life: number;
}

/**
 * Speaks with the browser once the app's own code may run no more: every command holds the whole
 * process until it is answered.
 */
export class BlockingPipe {
  readonly #files: PipeFiles;
  readonly #chunk = Buffer.alloc(1 << 16);
  readonly #end: number;
  #rest = Buffer.alloc(0);
  #lastId = FIRST_ID;

  constructor(files: PipeFiles, limit: number) {
    this.#files = files;
    this.#end = Date.now() + limit;
  }

  /** Undefined when the browser refuses, or ends first. */
  ask<Result>(method: string, params: object = {}): Result | undefined {
    const id = ++this.#lastId;
    if (!this.#write(`${JSON.stringify({ id, method, params })}\0`)) return undefined;
    const beginning = `{"id":${id},`;
    for (let message = this.#next(); message; message = this.#next()) {
      // Everything else that it still has to say is left unread.
      if (message.toString('latin1', 0, beginning.length) === beginning)
        return (JSON.parse(message.toString()) as { result?: Result }).result;
    }
    return undefined;
  }

  /** False when the browser takes too long. It can't end while nobody takes what it says. */
  waitForEnd(): boolean {
    while (this.#read(this.#files.messages));
    while (this.#read(this.#files.life));
    return Date.now() < this.#end;
  }

  #write(text: string): boolean {
    let left = Buffer.from(text);
    while (left.length > 0) {
      try {
        left = left.subarray(writeSync(this.#files.commands, left));
      } catch (error) {
        if (!isBusy(error) || !this.#wait()) return false;
      }
    }
    return true;
  }

  #next(): Buffer | undefined {
    for (let end = this.#rest.indexOf(0); end < 0; end = this.#rest.indexOf(0)) {
      const chunk = this.#read(this.#files.messages);
      if (!chunk) return undefined;
      this.#rest = Buffer.concat([this.#rest, chunk]);
    }
    const end = this.#rest.indexOf(0);
    const message = this.#rest.subarray(0, end);
    this.#rest = this.#rest.subarray(end + 1);
    return message;
  }

  /** Undefined at the file's end, and when the time is over. */
  #read(file: number): Buffer | undefined {
    do {
      try {
        const length = readSync(file, this.#chunk);
        return length > 0 ? this.#chunk.subarray(0, length) : undefined;
      } catch (error) {
        if (!isBusy(error)) return undefined;
      }
    } while (this.#wait());
    return undefined;
  }

  /** False when the time is over. */
  #wait(): boolean {
    Atomics.wait(sleeper, 0, 0, PAUSE_MS);
    return Date.now() < this.#end;
  }
}

const isBusy = (error: unknown): boolean => (error as NodeJS.ErrnoException).code === 'EAGAIN';
