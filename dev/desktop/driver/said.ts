/** Enough to see what led to a failure. */
const KEPT_LINES = 40;

const lines: string[] = [];

/** A line that one of this process's apps wrote to its output. */
export function noteSaid(line: string): void {
  lines.push(line);
  if (lines.length > KEPT_LINES) lines.shift();
}

/** Takes the lines since it was last asked. */
export const takeSaid = (): string[] => lines.splice(0);
