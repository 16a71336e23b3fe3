import { ref, shallowRef } from 'vue';
import type { LogClearResult, LogLevel, LogRecord } from '@common/logging/records';

const MAX_ENTRIES = 1000;

type LogAtLevel = (component: string, message: string, data?: unknown) => Promise<void>;

export type PageLogger = Record<'debug' | 'info' | 'warn' | 'error', LogAtLevel>;

const logEntries = shallowRef<LogRecord[]>([]);
const isLoading = ref(false);

/** Never fails its caller. */
async function log(
  level: LogLevel,
  component: string,
  message: string,
  data: unknown = null,
): Promise<void> {
  const record: LogRecord = {
    timestamp: new Date().toISOString(),
    level,
    component,
    message,
    data: data ? toJson(data) : null,
  };
  logEntries.value = [record, ...logEntries.value.slice(0, MAX_ENTRIES - 1)];
  try {
    await window.desktop.logWrite(record);
  } catch (error) {
    console.error('Failed to write log to file:', error);
  }
}

function toJson(data: unknown): string | null {
  try {
    return JSON.stringify(data) ?? null;
  } catch {
    // A circular record still leaves its message in the log.
    return null;
  }
}

const atLevel =
  (level: LogLevel): LogAtLevel =>
  (component, message, data) =>
    log(level, component, message, data);

const info = atLevel('INFO');

/** Replaces the list with the records of the day's file. */
async function loadLogs(): Promise<LogRecord[]> {
  isLoading.value = true;
  try {
    logEntries.value = (await window.desktop.logRead()) ?? [];
    return logEntries.value;
  } catch (error) {
    console.error('Failed to load logs:', error);
    return [];
  } finally {
    isLoading.value = false;
  }
}

async function archiveLog(): Promise<string | null> {
  try {
    const path = await window.desktop.logArchive();
    // Nothing was logged today.
    if (!path) return null;
    await info('Logger', `Log archived to: ${path}`);
    await loadLogs();
    return path;
  } catch (error) {
    console.error('Failed to archive log:', error);
    throw error;
  }
}

async function clearLog(): Promise<LogClearResult> {
  try {
    const result = await window.desktop.logClear();
    logEntries.value = [];
    await info('Logger', 'Log cleared');
    return result;
  } catch (error) {
    console.error('Failed to clear log:', error);
    throw error;
  }
}

async function getLogPath(): Promise<string | null> {
  try {
    return await window.desktop.logGetPath();
  } catch (error) {
    console.error('Failed to get log path:', error);
    return null;
  }
}

/** The page's log: its recent records, newest first, each handed to the main logger too. */
export function useLogger() {
  return {
    logEntries,
    isLoading,
    log,
    debug: atLevel('DEBUG'),
    info,
    warn: atLevel('WARN'),
    error: atLevel('ERROR'),
    loadLogs,
    archiveLog,
    clearLog,
    getLogPath,
  };
}
