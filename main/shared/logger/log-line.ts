import type { LogLevel, LogRecord } from '@common/logging/records';

/** `<timestamp> [<level>] [<component>] <message>`, then ` | Data: <data>` when there is any. */
export function formatLogLine(record: LogRecord): string {
  const data = record.data ? ` | Data: ${record.data}` : '';
  return `${record.timestamp} [${record.level}] [${record.component}] ${record.message}${data}\n`;
}

// Names of files and windows may hold U+2028, a line's end for "." alone.
const LOG_LINE = /^(.*?) \[([^\]]*)\] \[([^\]]*)\] (.*?)(?: *\| *Data: *(.*))?$/s;

/** The record of a line, or null for a line that none was written as. */
export function parseLogLine(line: string): LogRecord | null {
  const [, timestamp, level, component, message, data] = LOG_LINE.exec(line) ?? [];
  if (timestamp === undefined || component === undefined || message === undefined) return null;
  return { timestamp, level: level as LogLevel, component, message, data: data ?? null };
}
