import type { LogLevel } from '@common/logging/records';
import { log } from '@main/shared/logger';

export function logSession(level: LogLevel, message: string, data?: unknown): void {
  log(level, 'SessionManager', message, data instanceof Error ? errorData(data) : data);
}

/** An error has no fields of its own that JSON would keep. */
export function errorData({ message, stack }: Error): { message: string; stack?: string } {
  return { message, stack };
}
