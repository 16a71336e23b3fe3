import { app, shell } from 'electron';
import { rmSync } from 'node:fs';
import path from 'node:path';

export const APP_USER_MODEL_ID = 'com.lv.desktop';

/** Windows ties notifications and the taskbar to the id that the Start-menu shortcut carries. */
export function repairStartMenuShortcuts(environment: NodeJS.ProcessEnv = process.env): void {
  const programs = 'Microsoft/Windows/Start Menu/Programs';
  const userFolder = path.join(app.getPath('appData'), programs);
  // Development runs of Electron leave this one.
  ignoringFailure(() => rmSync(path.join(userFolder, 'Electron.lnk'), { force: true }));
  if (!app.isPackaged) return;
  const allUsers = environment.ProgramData;
  const folders = [userFolder, ...(allUsers ? [path.join(allUsers, programs)] : [])];
  for (const folder of folders) {
    ignoringFailure(() => repair(path.join(folder, 'Lumivane Desktop.lnk')));
  }
}

function repair(shortcut: string): void {
  const details = shell.readShortcutLink(shortcut);
  if (!details.target || details.appUserModelId === APP_USER_MODEL_ID) return;
  shell.writeShortcutLink(shortcut, 'update', { ...details, appUserModelId: APP_USER_MODEL_ID });
}

/** Shortcuts that are missing or belong to an administrator stay as they are. */
function ignoringFailure(task: () => void): void {
  try {
    task();
  } catch {
    // The app runs as well without them.
  }
}
