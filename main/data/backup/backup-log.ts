import type { LogLevel } from '@common/logging/records';

/** Writes records of the component "Backup". */
export type BackupLog = (level: LogLevel, message: string, data?: object) => void;
