import { readdirSync, readFileSync } from 'node:fs';
import path from 'node:path';

/** Enough to see what led to a failure. */
const KEPT_LINES = 40;

const lines: string[] = [];
const logFolders = new Set<string>();

/** An app of this process has its home there. */
export function followLog(home: string): void {
  logFolders.add(path.join(home, '.config/Lumivane Desktop/Logs'));
}

/** A line that one of this process's apps wrote to its output. */
export function noteSaid(line: string): void {
  lines.push(line);
  if (lines.length > KEPT_LINES) lines.shift();
}

/** Takes the lines since it was last asked. */
export const takeSaid = (): string[] => lines.splice(0);

/** What this process's apps have warned of in their logs since then. */
export function warningsSince(time: Date): string[] {
  const begin = time.toISOString();
  return [...logFolders]
    .flatMap(linesOfLogs)
    .filter((line) => line >= begin && /^\S+ \[(WARN|ERROR)\]/.test(line))
    .slice(-KEPT_LINES);
}

function linesOfLogs(folder: string): string[] {
  try {
    const files = readdirSync(folder).filter((name) => name.endsWith('.log'));
    return files.flatMap((name) => readFileSync(path.join(folder, name), 'utf8').split('\n'));
  } catch {
    // The home may be gone with its test.
    return [];
  }
}
