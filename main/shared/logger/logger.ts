import type { LogClearResult, LogLevel, LogRecord } from '@common/logging/records';
import {
  appendFileSync,
  existsSync,
  mkdirSync,
  renameSync,
  statSync,
  writeFileSync,
} from 'node:fs';
import { readFile } from 'node:fs/promises';
import path from 'node:path';
import { setImmediate as otherWork } from 'node:timers/promises';
import { errorCode } from '../files/busy-files';
import { formatLogLine, parseLogLine } from './log-line';

const FLUSH_DELAY_MS = 5000;
const LINES_PER_FLUSH = 100;
const LINES_PER_STEP = 5000;
const SIZE_CHECK_INTERVAL_MS = 60_000;
const LARGEST_FILE_BYTES = 10 * 1024 * 1024;
/** Lines kept for a disk that refuses them: about a megabyte. The oldest go first. */
const MOST_HELD_LINES = 5000;

interface LoggerOptions {
  directory: string;
  levels: readonly LogLevel[];
  now?: () => Date;
}

export type Logger = ReturnType<typeof createLogger>;

/**
 * The one writer of the log files: a file a UTC day, lines collected and appended in batches.
 *
 * Appends are synchronous. One costs well under a millisecond and comes at most every five seconds
 * or hundred lines; in return lines keep their order, a file that is read or archived is complete,
 * and no append is still under way when the process ends.
 */
export function createLogger({ directory, levels, now = () => new Date() }: LoggerOptions) {
  let activeLevels = levels;
  let buffer: string[] = [];
  let flushTimer: NodeJS.Timeout | undefined;
  let lastSizeCheck = -Infinity;
  let diskRefuses = false;

  const getLogDir = (): string => directory;
  const getLogPath = (): string => fileNamed(now().toISOString().slice(0, 10));
  const fileNamed = (name: string): string => path.join(directory, `${name}.log`);
  const stamp = (): string => now().toISOString().replace(/[:.]/g, '-');

  function setLogLevels(newLevels: readonly LogLevel[]): void {
    if (Array.isArray(newLevels)) activeLevels = newLevels;
  }

  function writeLog(record: LogRecord): void {
    try {
      const isAlwaysWritten = record.level === 'WARN' || record.level === 'ERROR';
      if (!isAlwaysWritten && !activeLevels.includes(record.level)) return;
      buffer.push(formatLogLine(record));
      if (buffer.length >= LINES_PER_FLUSH && !diskRefuses) flushSync();
      else flushTimer ??= setTimeout(flushSync, FLUSH_DELAY_MS).unref();
    } catch (error) {
      console.error('Failed to buffer log entry:', error);
    }
  }

  /** Writes a record stamped with the present moment; `data` is any small plain value. */
  function log(level: LogLevel, component: string, message: string, data?: unknown): void {
    writeLog({ timestamp: now().toISOString(), level, component, message, data: dataText(data) });
  }

  function flushSync(): void {
    cancelFlushTimer();
    if (buffer.length === 0) return;
    try {
      rotateWhenLarge();
      appendToDayFile(buffer.join(''));
      buffer = [];
      diskRefuses = false;
    } catch (error) {
      console.error('Failed to flush log buffer:', error);
      buffer = buffer.slice(-MOST_HELD_LINES);
      diskRefuses = true;
      flushTimer = setTimeout(flushSync, FLUSH_DELAY_MS).unref();
    }
  }

  function appendToDayFile(text: string): void {
    try {
      appendFileSync(getLogPath(), text);
    } catch (error) {
      if (!isMissing(error)) throw error;
      mkdirSync(directory, { recursive: true });
      appendFileSync(getLogPath(), text);
    }
  }

  function rotateWhenLarge(): void {
    const time = now().getTime();
    if (time - lastSizeCheck < SIZE_CHECK_INTERVAL_MS) return;
    lastSizeCheck = time;
    const size = statSync(getLogPath(), { throwIfNoEntry: false })?.size ?? 0;
    if (size <= LARGEST_FILE_BYTES) return;
    try {
      renameSync(getLogPath(), fileNamed(`rotated-${stamp()}`));
    } catch (error) {
      console.error('Failed to rotate log file:', error);
    }
  }

  function cancelFlushTimer(): void {
    clearTimeout(flushTimer);
    flushTimer = undefined;
  }

  async function readLog(): Promise<LogRecord[]> {
    flushSync();
    try {
      const lines = (await readFile(getLogPath(), 'utf8')).split('\n');
      const records: LogRecord[] = [];
      // A day's lines at once would hold up every window.
      for (let start = 0; start < lines.length; start += LINES_PER_STEP) {
        if (start > 0) await otherWork();
        const step = lines.slice(start, start + LINES_PER_STEP);
        records.push(...step.flatMap((line) => parseLogLine(line) ?? []));
      }
      return records;
    } catch (error) {
      if (!isMissing(error)) console.error('Failed to read log file:', error);
      return [];
    }
  }

  /** Sets today's lines aside in a file of their own and begins an empty one. */
  function archiveLog(): string | null {
    flushSync();
    try {
      if (!existsSync(getLogPath())) return null;
      const archive = fileNamed(`archive-${stamp()}`);
      // A move loses no line, and works on a full disk too.
      renameSync(getLogPath(), archive);
      writeFileSync(getLogPath(), '');
      return archive;
    } catch (error) {
      console.error('Failed to archive log file:', error);
      throw error;
    }
  }

  function clearLog(): LogClearResult {
    cancelFlushTimer();
    buffer = [];
    try {
      if (!existsSync(getLogPath())) return { success: true, message: 'Log file does not exist' };
      writeFileSync(getLogPath(), '');
      return { success: true, path: getLogPath() };
    } catch (error) {
      console.error('[Logger] Failed to clear log file:', error);
      throw error;
    }
  }

  return {
    log,
    writeLog,
    flushSync,
    readLog,
    archiveLog,
    clearLog,
    getLogPath,
    getLogDir,
    setLogLevels,
  };
}

function dataText(data: unknown): string | null {
  if (!data) return null;
  try {
    return JSON.stringify(data);
  } catch (error) {
    return JSON.stringify({ unreadableData: String(error) });
  }
}

const isMissing = (error: unknown): boolean => errorCode(error) === 'ENOENT';
