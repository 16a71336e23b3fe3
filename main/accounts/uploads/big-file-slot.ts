/** Lets one big upload run at a time, in the order in which they asked. */
export class BigFileSlot {
  private isTaken = false;
  private readonly waiting: (() => void)[] = [];

  /** Answers how to leave the slot, or null when the wait was given up. */
  async enter(signal: AbortSignal): Promise<(() => void) | null> {
    if (signal.aborted) return null;
    if (this.isTaken && !(await this.waitForTurn(signal))) return null;
    this.isTaken = true;
    return () => this.leave();
  }

  private waitForTurn(signal: AbortSignal): Promise<boolean> {
    return new Promise((resolve) => {
      const begin = (): void => {
        signal.removeEventListener('abort', giveUp);
        resolve(true);
      };
      const giveUp = (): void => {
        this.waiting.splice(this.waiting.indexOf(begin), 1);
        resolve(false);
      };
      this.waiting.push(begin);
      signal.addEventListener('abort', giveUp, { once: true });
    });
  }

  /** The slot stays taken while it passes to the next, so that nobody slips in between. */
  private leave(): void {
    const next = this.waiting.shift();
    if (next) next();
    else this.isTaken = false;
  }
}
