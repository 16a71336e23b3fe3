import type { PageChannel } from './channel';

/**
 * Tells a page's events in the order in which they came. Whoever needs an answer of the browser before
 * the app may hear of an event holds everything behind it until then.
 */
export class OrderedChannel implements PageChannel {
  readonly #target: PageChannel;
  readonly #inNextTurn: (run: () => void) => void;
  readonly #waiting: (() => void)[] = [];
  #isHeld = false;
  #takesTurns = false;

  /** What was held follows turn by turn, so that the app's promises go on between two events. */
  constructor(target: PageChannel, inNextTurn: (run: () => void) => void) {
    this.#target = target;
    this.#inNextTurn = inNextTurn;
  }

  send<Result>(method: string, params?: object): Promise<Result> {
    return this.#target.send(method, params);
  }

  on<Params>(event: string, listener: (params: Params) => void): () => void {
    let isOver = false;
    const end = this.#target.on<Params>(event, (params) => {
      this.inOrder(() => {
        if (!isOver) listener(params);
      });
    });
    return () => {
      isOver = true;
      end();
    };
  }

  close(): void {
    this.#target.close();
  }

  /** For what comes by another way and yet has its place among the page's events. */
  inOrder(run: () => void): void {
    this.#waiting.push(run);
    this.#proceed();
  }

  hold(until: Promise<unknown>): void {
    this.#isHeld = true;
    void until.finally(() => {
      this.#isHeld = false;
      this.#proceed();
    });
  }

  #proceed(): void {
    if (this.#isHeld || this.#takesTurns) return;
    const run = this.#waiting.shift();
    if (this.#waiting.length > 0) {
      this.#takesTurns = true;
      this.#inNextTurn(() => {
        this.#takesTurns = false;
        this.#proceed();
      });
    }
    run?.();
  }
}
