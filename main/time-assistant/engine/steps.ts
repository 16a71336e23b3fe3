import { setImmediate as otherWork } from 'node:timers/promises';

/** Long work that can pause wherever it yields. */
export type Steps<Result> = Generator<void, Result, void>;

export function atOnce<Result>(steps: Steps<Result>): Result {
  let step = steps.next();
  while (!step.done) step = steps.next();
  return step.value;
}

/** Lets other work have its turn after each step: the main process moves every window. */
export async function withPauses<Result>(steps: Steps<Result>): Promise<Result> {
  let step = steps.next();
  while (!step.done) {
    await otherWork();
    step = steps.next();
  }
  return step.value;
}
