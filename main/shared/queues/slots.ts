/** Lets so many tasks run at a time, in the order in which they asked. */
export class Slots {
  private readonly waiting: (() => void)[] = [];

  constructor(private free: number) {}

  async run<Result>(task: () => Promise<Result>): Promise<Result> {
    await this.waitForTurn();
    try {
      return await task();
    } finally {
      this.leave();
    }
  }

  /** Answers how to leave again, or null when the wait was given up. */
  async enter(signal: AbortSignal): Promise<(() => void) | null> {
    if (signal.aborted || !(await this.waitForTurn(signal))) return null;
    return () => this.leave();
  }

  private async waitForTurn(signal?: AbortSignal): Promise<boolean> {
    if (this.free > 0) {
      this.free -= 1;
      return true;
    }
    return new Promise((resolve) => {
      const begin = (): void => {
        signal?.removeEventListener('abort', giveUp);
        resolve(true);
      };
      const giveUp = (): void => {
        this.waiting.splice(this.waiting.indexOf(begin), 1);
        resolve(false);
      };
      this.waiting.push(begin);
      signal?.addEventListener('abort', giveUp, { once: true });
    });
  }

  /** A slot stays taken while it passes to the next, so that nobody slips in between. */
  private leave(): void {
    const next = this.waiting.shift();
    if (next) next();
    else this.free += 1;
  }
}
