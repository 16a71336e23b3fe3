/** Runs tasks one after another, in the order they came. A task that fails fails only its caller. */
export class SerialQueue {
  private last: Promise<unknown> = Promise.resolve();

  run<Result>(task: () => Result | Promise<Result>): Promise<Result> {
    const result = this.last.then(task);
    this.last = result.catch(() => undefined);
    return result;
  }

  /** Answers once everything queued so far has settled. */
  async idle(): Promise<void> {
    await this.last;
  }
}
