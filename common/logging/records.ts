export type LogLevel = 'DEBUG' | 'INFO' | 'WARN' | 'ERROR';

export interface LogRecord {
  /** ISO 8601 in UTC with milliseconds, made when the record is. */
  timestamp: string;
  level: LogLevel;
  /** The part that writes, a PascalCase word. */
  component: string;
  message: string;
  /** JSON text of a small record. */
  data: string | null;
}

export type LogClearResult = { success: true; path: string } | { success: true; message: string };
