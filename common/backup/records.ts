export interface BackupSummary {
  accounts: number;
  timers: number;
  documents: number;
  cookies: number;
  files: number;
}

export interface BackupCanceled {
  canceled: true;
}

export interface BackupFailure {
  ok: false;
  error: string;
}

export type BackupCreateResult =
  | BackupCanceled
  | ({ ok: true; encrypted: boolean; filePath: string } & BackupSummary)
  | BackupFailure;

export type BackupInspectResult =
  | BackupCanceled
  | {
      ok: true;
      filePath: string;
      safetyBackupFolder: string;
      createdAt: string;
      appVersion: string;
      encrypted: boolean;
      summary: BackupSummary;
    }
  | BackupFailure;

/** Without the restart nothing is restored: the person kept the app open. */
export type BackupApplyResult =
  ({ ok: true; safetyBackupPath: string; restarts: boolean } & BackupSummary) | BackupFailure;
