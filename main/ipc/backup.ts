import type { BackupFailure } from '@common/backup/records';
import { messageOf } from '@common/errors/message-of';
import { createBackups } from '@main/data/backup';
import type { IpcContext } from '@main/shell/contexts';
import { app, BrowserWindow, type IpcMainInvokeEvent, type MessageBoxOptions } from 'electron';
import path from 'node:path';
import { handle } from '@main/shared/registration';
import { chooseFiles, chooseWhereToSave, showMessage } from '@main/shared/system-dialogs';
import { whenTypingRests } from '@main/shared/typing-rest';

const filters = [{ name: 'Lumivane Desktop backup', extensions: ['json'] }];

/** Saving everything into a backup file and restoring it, with their dialogs. */
export function register(
  context: Pick<IpcContext, 'dataManager' | 'requestUserQuit' | 'sessionManager'>,
): void {
  const backups = createBackups(context);
  /** The one last chosen in this run. */
  let folder: string | undefined;

  handle('backup-create', async (event, { encrypt } = {}) => {
    const name = `lumivane-desktop-backup-${new Date().toISOString().slice(0, 10)}.json`;
    const { canceled, filePath } = await chooseWhereToSave(windowOf(event), {
      title: 'Save backup',
      defaultPath: path.join(app.getPath('documents'), name),
      filters,
    });
    if (canceled || !filePath) return { canceled: true };
    folder = path.dirname(filePath);
    return answer(() => backups.createBackup(filePath, { encrypt: encrypt !== false }));
  });

  handle('backup-inspect', async (event) => {
    const { canceled, filePaths } = await chooseFiles(windowOf(event), {
      title: 'Choose a backup to restore',
      defaultPath: folder ?? app.getPath('documents'),
      filters,
      properties: ['openFile'],
    });
    const [filePath] = filePaths;
    if (canceled || !filePath) return { canceled: true };
    folder = path.dirname(filePath);
    return answer(() => backups.inspect(filePath));
  });

  handle('backup-apply', (event, { filePath }) =>
    answer(async () => {
      if (!filePath) throw new Error('No backup file given.');
      // They may close it until all is prepared.
      const parent = windowOf(event);
      const { safetyBackupPath, summary } = await backups.prepare(filePath);
      let restarts = false;
      try {
        await tellOfRestart(parent, safetyBackupPath);
        restarts = await context.requestUserQuit();
      } finally {
        // Left as it is, it would replace everything when they quit some day.
        if (!restarts) await backups.dropPendingRestore();
      }
      return { ...summary, safetyBackupPath, restarts };
    }),
  );
}

async function tellOfRestart(parent: BrowserWindow | null, safetyBackup: string): Promise<void> {
  const options: MessageBoxOptions = {
    type: 'info',
    title: 'Restore backup',
    message: 'Your current data has been saved',
    detail: `Everything in the app as it is now was saved to:\n\n${safetyBackup}\n\nTo go back, restore that file from Settings. The app will now restart to finish restoring.`,
    buttons: ['Restart now'],
  };
  // Preparing it may have taken long, and they type elsewhere now.
  if (!(await whenTypingRests())) return;
  // The restart needs no consent any more.
  await showMessage(parent, options).catch(() => undefined);
}

/** Dialogs belong to the window that asked for them. */
function windowOf({ sender }: IpcMainInvokeEvent): BrowserWindow | null {
  return BrowserWindow.fromWebContents(sender);
}

async function answer<Result extends object>(
  task: () => Promise<Result>,
): Promise<({ ok: true } & Result) | BackupFailure> {
  try {
    return { ok: true, ...(await task()) };
  } catch (error) {
    return { ok: false, error: messageOf(error) };
  }
}
