import process from 'node:process';

/** One press comes several times: from the terminal, from npm, and from the command that started us. */
const ONE_PRESS_MS = 500;

/** Ctrl+C, and the other ways in which a terminal asks to end. */
export class CtrlC {
  /** The whole command has to end. */
  readonly asked: Promise<void>;
  private step: AbortController | undefined;
  private stepEndedAt = -Infinity;

  constructor() {
    this.asked = new Promise((resolve) => {
      process.on('SIGINT', () => {
        if (this.step && !this.step.signal.aborted) {
          this.stepEndedAt = performance.now();
          this.step.abort();
        } else if (performance.now() - this.stepEndedAt > ONE_PRESS_MS) resolve();
      });
      for (const signal of ['SIGTERM', 'SIGHUP'] as const) process.on(signal, () => resolve());
    });
  }

  /** Meanwhile a press ends only this step. */
  async endsOnly<Result>(step: (ended: AbortSignal) => Promise<Result>): Promise<Result> {
    const controller = new AbortController();
    this.step = controller;
    void this.asked.then(() => controller.abort());
    try {
      return await step(controller.signal);
    } finally {
      this.step = undefined;
    }
  }
}
