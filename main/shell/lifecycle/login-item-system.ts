import { displaySwitches, quoteForDesktopFile } from '@main/shared/desktop-file';
import { ifMissing } from '@main/shared/files/missing-files';
import { app } from 'electron';
import { mkdir, readFile, rm, writeFile } from 'node:fs/promises';
import path from 'node:path';

const NAME = 'Lumivane Desktop';
const EXEC_LINE = /^Exec=.*$/m;
/** The settings of Linux desktops leave the file there. */
const SWITCHED_OFF = /^(?:Hidden *= *true|X-GNOME-Autostart-enabled *= *false) *$/m;

/** Electron knows login items on Windows and macOS; Linux desktops read autostart files. */
export async function setLoginItem(enabled: boolean): Promise<void> {
  if (process.platform !== 'linux') {
    app.setLoginItemSettings({ openAtLogin: enabled, name: NAME });
    return;
  }
  const file = autostartFile();
  if (!enabled) return await rm(file, { force: true });
  await mkdir(path.dirname(file), { recursive: true });
  await writeFile(file, ownEntry());
}

/** The file of an AppImage may have been moved since, or have the name of a new version. */
export async function renewLoginItem(): Promise<void> {
  if (process.platform !== 'linux') return;
  const file = autostartFile();
  const stored = await readFile(file, 'utf8');
  const [command = ''] = EXEC_LINE.exec(ownEntry()) ?? [];
  // The rest may hold what the system's own settings have added.
  const renewed = stored.replace(EXEC_LINE, () => command);
  if (renewed !== stored) await writeFile(file, renewed);
}

export async function isLoginItemEnabled(): Promise<boolean> {
  if (process.platform !== 'linux') {
    const { openAtLogin, executableWillLaunchAtLogin } = app.getLoginItemSettings();
    // Windows looks for the first under the app's id, not the item's name; only the second knows of
    // the user's switch in the Task Manager.
    return process.platform === 'win32' ? executableWillLaunchAtLogin : openAtLogin;
  }
  const stored = await ifMissing(readFile(autostartFile(), 'utf8'), null);
  return stored !== null && !SWITCHED_OFF.test(stored);
}

function autostartFile(): string {
  return path.join(app.getPath('appData'), 'autostart', `${NAME}.desktop`);
}

const ownEntry = (): string =>
  autostartEntry(process.env.APPIMAGE ?? process.execPath, displaySwitches());

export function autostartEntry(program: string, switches: readonly string[] = []): string {
  const command = [quoteForDesktopFile(program), ...switches].join(' ');
  return ['[Desktop Entry]', 'Type=Application', `Name=${NAME}`, `Exec=${command}`, ''].join('\n');
}
