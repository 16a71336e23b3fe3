import { displaySwitches, quoteForDesktopFile } from '@main/shared/desktop-file';
import { app } from 'electron';
import { access, mkdir, rm, writeFile } from 'node:fs/promises';
import path from 'node:path';

const NAME = 'Lumivane Desktop';

/** Electron knows login items on Windows and macOS; Linux desktops read autostart files. */
export async function setLoginItem(enabled: boolean): Promise<void> {
  if (process.platform !== 'linux') {
    app.setLoginItemSettings({ openAtLogin: enabled, name: NAME });
    return;
  }
  const file = autostartFile();
  if (!enabled) return await rm(file, { force: true });
  await mkdir(path.dirname(file), { recursive: true });
  const program = process.env.APPIMAGE ?? process.execPath;
  await writeFile(file, autostartEntry(program, displaySwitches()));
}

export async function isLoginItemEnabled(): Promise<boolean> {
  if (process.platform !== 'linux') {
    const { openAtLogin, executableWillLaunchAtLogin } = app.getLoginItemSettings();
    // Windows looks for the first under the app's id, not the item's name; only the second knows of
    // the user's switch in the Task Manager.
    return process.platform === 'win32' ? executableWillLaunchAtLogin : openAtLogin;
  }
  return await access(autostartFile()).then(
    () => true,
    () => false,
  );
}

function autostartFile(): string {
  return path.join(app.getPath('appData'), 'autostart', `${NAME}.desktop`);
}

export function autostartEntry(program: string, switches: readonly string[] = []): string {
  const command = [quoteForDesktopFile(program), ...switches].join(' ');
  return ['[Desktop Entry]', 'Type=Application', `Name=${NAME}`, `Exec=${command}`, ''].join('\n');
}
