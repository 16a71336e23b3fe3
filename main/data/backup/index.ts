import { relaunchApp } from '@main/shared/relaunch';
import { flushSync, log } from '@main/shared/logger';
import { app, dialog } from 'electron';

import { flushAllNotepadMeta } from '@main/notepad';
import type { SessionManager } from '@main/accounts/session-manager';
import type { DataManager } from '../data-manager';
import { Backups } from './backups';

let backups: Backups | null = null;

/** Makes the app's one instance, which also knows of the restore that waits for the quit. */
export function createBackups({
  dataManager,
  sessionManager,
}: {
  dataManager: DataManager;
  sessionManager: SessionManager;
}): Backups {
  backups = new Backups({
    dataManager,
    sessions: sessionManager,
    userFolder: app.getPath('userData'),
    log: (level, message, data) => log(level, 'Backup', message, data),
    flushNotes: flushAllNotepadMeta,
  });
  return backups;
}

/** To be awaited before anything uses the accounts' cookies. Never rejects. */
export async function undoInterruptedRestore(): Promise<void> {
  try {
    await backups?.undoInterruptedRestore();
  } catch (error) {
    log('ERROR', 'Backup', 'Could not look for a restore that was cut off', String(error));
  }
}

/** Part of the housekeeping after a start. */
export async function removeRestoreLeftovers(): Promise<void> {
  await backups?.removeRestoreLeftovers();
}

/**
 * The restore that waits for the app to quit, once. Its `commit` belongs after the app's clean-up; it
 * restarts the app and ends the process.
 */
export function takePendingRestore(): { commit: () => Promise<void> } | null {
  const current = backups;
  const plan = current?.takePendingRestore();
  if (!current || !plan) return null;
  return {
    async commit() {
      try {
        const outcome = await current.commitRestore(plan);
        if (outcome.ok) return;
        const advice = outcome.rolledBack
          ? 'Nothing was changed, and the app will open as it was.'
          : `Some files could not be put back. Your data as it was before is in:\n${plan.safetyBackupPath}\n\nRestore that file from Settings once the app opens.`;
        dialog.showErrorBox('The backup could not be restored', `${outcome.error}\n\n${advice}`);
      } finally {
        flushSync();
        relaunchApp();
        app.exit(0);
      }
    },
  };
}
