import { log } from '@main/shared/logger';

export interface TabQueue {
  /**
   * Runs the step after all that were asked for before it. Settles when it has run; a step that
   * fails is logged and holds nobody up.
   */
  run(what: string, step: () => void | Promise<void>): Promise<void>;
  /** Settles when all steps have run that were asked for so far. */
  settled(): Promise<void>;
}

/** The order in which tabs are created and switched: a tab is there when it is switched to. */
export function createTabQueue(): TabQueue {
  let last = Promise.resolve();
  return {
    run(what, step) {
      last = last.then(step).catch((error: unknown) => {
        log('ERROR', 'TabWindowManager', `${what} error`, { error: String(error) });
      });
      return last;
    },
    settled: () => last,
  };
}
