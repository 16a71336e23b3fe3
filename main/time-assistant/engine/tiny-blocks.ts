import { endOf, spanMs, startOf, type SessionRun } from './work-block';

const TINY_MS = 120_000;
const REACH_MS = 300_000;
const MOST_PASSES = 5;

/** Gives crumbs of activity to the nearer neighbour, whatever that is about. */
export function absorbTinyBlocks(runs: readonly SessionRun[]): SessionRun[] {
  let blocks = [...runs];
  for (let pass = 0; pass < MOST_PASSES; pass += 1) {
    const next = absorbOnce(blocks);
    const isSettled = next.length === blocks.length;
    blocks = next;
    if (isSettled) break;
  }
  return blocks;
}

function absorbOnce(runs: readonly SessionRun[]): SessionRun[] {
  const input = [...runs];
  const output: SessionRun[] = [];
  for (const [index, run] of input.entries()) {
    const [previous, next] = [output.at(-1), input[index + 1]];
    const gapBefore = previous ? startOf(run) - endOf(previous) : Infinity;
    const gapAfter = next ? startOf(next) - endOf(run) : Infinity;
    const staysAlone = spanMs(run) >= TINY_MS || Math.min(gapBefore, gapAfter) >= REACH_MS;
    if (staysAlone) output.push(run);
    else if (previous && gapBefore <= gapAfter) output[output.length - 1] = joined(previous, run);
    // The neighbour is met again and may, while it is tiny itself, join the one after it.
    else if (next) input[index + 1] = joined(run, next);
  }
  return output;
}

export const joined = ([first, ...others]: SessionRun, next: SessionRun): SessionRun => [
  first,
  ...others,
  ...next,
];
