import type { EventEmitter } from 'node:events';
import { refusableEvent } from '../events';
import { windowsByAge } from '../windows/window-stack';

/** How the app ends, in Electron's order: before-quit, each window, will-quit, quit. */
export class AppQuit {
  /** Ends the process. Without one (in unit tests) the app stands as it was after its end. */
  endProcess: ((exitCode: number) => void) | undefined;
  readonly #events: EventEmitter;
  #isQuitting = false;
  #isExiting = false;
  #isOver = false;
  #exitCode = 0;

  constructor(events: EventEmitter) {
    this.#events = events;
  }

  quit(): void {
    if (this.#isQuitting) return;
    this.#isQuitting = true;
    if (!this.#allows('before-quit')) {
      this.#isQuitting = false;
      return;
    }
    const windows = windowsByAge();
    if (windows.length === 0) {
      this.#finish();
      return;
    }
    for (const window of windows) {
      if (!window.isDestroyed() && !window.requestClose()) this.#isQuitting = false;
    }
  }

  /** Asks nobody. */
  exit(exitCode: number): void {
    this.#exitCode = exitCode;
    this.#isQuitting = this.#isExiting = true;
    for (const window of windowsByAge()) if (!window.isDestroyed()) window.destroy();
    this.#shutDown();
  }

  windowClosed(): void {
    if (windowsByAge().length > 0 || this.#isExiting) return;
    if (this.#isQuitting) this.#finish();
    else if (this.#events.listenerCount('window-all-closed') > 0)
      this.#events.emit('window-all-closed');
    else this.quit();
  }

  callOff(): void {
    if (!this.#isExiting) this.#isQuitting = false;
  }

  #finish(): void {
    if (this.#allows('will-quit')) this.#shutDown();
    else this.#isQuitting = false;
  }

  #shutDown(): void {
    if (this.#isOver) return;
    this.#isOver = true;
    this.#events.emit('quit', {}, this.#exitCode);
    // What the app does after the call that ended it, it still does.
    if (this.endProcess) process.nextTick(this.endProcess, this.#exitCode);
    else this.#isOver = this.#isQuitting = this.#isExiting = false;
  }

  #allows(eventName: 'before-quit' | 'will-quit'): boolean {
    const event = refusableEvent({});
    this.#events.emit(eventName, event);
    return !event.defaultPrevented;
  }
}
