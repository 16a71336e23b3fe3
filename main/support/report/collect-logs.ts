import { open, readdir, stat } from 'node:fs/promises';
import path from 'node:path';
import { setImmediate as otherWork } from 'node:timers/promises';
import { redactLogLine } from './redaction/redact-log-line';
import type { RedactOptions } from './redaction/redact-text';

export interface LogExcerpt {
  name: string;
  /** Only the file's end fitted. */
  truncated: boolean;
  /** Redacted, the oldest first. */
  lines: string[];
}

export const LOG_LIMITS = Object.freeze({ maxBytes: 1_048_576, maxLines: 5000, maxFiles: 3 });

/** Windows and timers get their turn after this long. */
const STEP_MS = 15;

interface Collection {
  logDir: string | null;
  redactOptions?: RedactOptions;
  limits?: Record<keyof typeof LOG_LIMITS, number>;
}

/** The ends of the newest log files, the newest file first. */
export async function collectLogs({
  logDir,
  redactOptions = {},
  limits = LOG_LIMITS,
}: Collection): Promise<LogExcerpt[]> {
  if (!logDir) return [];
  let bytesLeft = limits.maxBytes;
  let linesLeft = limits.maxLines;
  const excerpts: LogExcerpt[] = [];
  for (const { name, size } of await newestLogs(logDir, limits.maxFiles)) {
    if (bytesLeft <= 0 || linesLeft <= 0) break;
    const length = Math.min(size, bytesLeft);
    const text = await readTail(path.join(logDir, name), size, length);
    const all = text.split(/\r?\n/).filter((line) => line !== '');
    const kept = all.slice(-linesLeft);
    excerpts.push({
      name,
      truncated: size > bytesLeft || all.length > linesLeft,
      lines: await redactLines(kept, redactOptions),
    });
    bytesLeft -= length;
    linesLeft -= kept.length;
  }
  return excerpts;
}

async function newestLogs(folder: string, most: number): Promise<{ name: string; size: number }[]> {
  const names = await readdir(folder).catch(() => []);
  const files = await Promise.all(
    names
      .filter((name) => name.endsWith('.log'))
      .map(async (name) => {
        const status = await stat(path.join(folder, name)).catch(() => null);
        return status?.isFile() ? [{ name, size: status.size, changedAt: status.mtimeMs }] : [];
      }),
  );
  return files
    .flat()
    .sort((a, b) => b.changedAt - a.changedAt)
    .slice(0, most);
}

/** Without the line that the tail begins in; empty when the file can't be read. */
async function readTail(file: string, size: number, length: number): Promise<string> {
  try {
    const handle = await open(file);
    try {
      const { buffer, bytesRead } = await handle.read(
        Buffer.alloc(length),
        0,
        length,
        size - length,
      );
      const text = buffer.toString('utf8', 0, bytesRead);
      if (length === size) return text;
      const firstEnd = text.indexOf('\n');
      return firstEnd < 0 ? '' : text.slice(firstEnd + 1);
    } finally {
      await handle.close();
    }
  } catch {
    return '';
  }
}

async function redactLines(lines: readonly string[], options: RedactOptions): Promise<string[]> {
  const redacted: string[] = [];
  let stepEnd = performance.now() + STEP_MS;
  for (const line of lines) {
    redacted.push(redactLogLine(line, options));
    if (performance.now() < stepEnd) continue;
    await otherWork();
    stepEnd = performance.now() + STEP_MS;
  }
  return redacted;
}
