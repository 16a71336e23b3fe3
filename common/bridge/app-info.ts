import type { LogClearResult, LogRecord } from '../logging/records';
import type { ReleaseEntry } from '../updates/records';
import { message, request, typed } from './operation';

/** Logs, links out of the app and what the app says of itself. */
export const appInfo = {
  logWrite: request('log-write', typed<(record: LogRecord) => void>()),
  logRead: request('log-read', typed<() => LogRecord[]>()),
  /** The archive's path. */
  logArchive: request('log-archive', typed<() => string | null>()),
  logClear: request('log-clear', typed<() => LogClearResult>()),
  logGetPath: request('log-get-path', typed<() => string>()),
  /** Of the Timer window. */
  showDevTools: message('show-dev-tools'),
  exit: message('app-exit'),
  openExternal: message('open-external', typed<(url: string) => void>()),
  openScreenRecordingSettings: message('open-screen-recording-settings'),
  getAppVersion: request('get-app-version', typed<() => string>()),
  getReleases: request('get-releases', typed<() => ReleaseEntry[]>()),
};
