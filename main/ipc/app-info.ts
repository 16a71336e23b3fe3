import type { ReleaseEntry } from '@common/updates/records';
import type { IpcContext } from '@main/shell/contexts';
import { openExternalSafe } from '@main/shared/external-links';
import { app, shell } from 'electron';
import { execFile } from 'node:child_process';
import { readFile } from 'node:fs/promises';
import path from 'node:path';
import { handle, listen } from '@main/shared/registration';

const SCREEN_RECORDING_SETTINGS =
  'x-apple.systempreferences:com.apple.preference.security?Privacy_ScreenCapture';

type Context = Pick<IpcContext, 'logger' | 'platformString' | 'requestUserQuit' | 'timerAppWindow'>;

/** Logs, links out of the app, and what the app tells of itself. */
export function register(context: Context): void {
  const { logger } = context;
  handle('log-write', (_event, record) => logger.writeLog(record));
  handle('log-read', () => logger.readLog());
  handle('log-archive', () => logger.archiveLog());
  handle('log-clear', () => logger.clearLog());
  handle('log-get-path', () => logger.getLogPath());

  listen('show-dev-tools', () => context.timerAppWindow?.webContents.openDevTools());
  listen('app-exit', () => void context.requestUserQuit());
  listen('open-external', (_event, url) => void openExternalSafe(url, 'ipc:open-external'));
  listen('open-screen-recording-settings', () => openScreenRecordingSettings(context));

  handle('get-app-version', () => app.getVersion());
  handle('get-releases', readReleases);
}

async function openScreenRecordingSettings({ platformString, logger }: Context): Promise<void> {
  if (platformString !== 'darwin') return shell.openExternal(SCREEN_RECORDING_SETTINGS);
  execFile('open', [SCREEN_RECORDING_SETTINGS], (error) => {
    if (!error) return;
    const data = { error: error.message };
    logger.log('WARN', 'App', 'The screen recording settings could not be opened', data);
  });
}

/** The releases that the app ships with; a build without the file has none to tell of. */
async function readReleases(): Promise<ReleaseEntry[]> {
  try {
    const file = path.join(app.getAppPath(), 'assets/releases.json');
    const releases: unknown = JSON.parse(await readFile(file, 'utf8'));
    // Written by the build, so its entries have the right form.
    return Array.isArray(releases) ? (releases as ReleaseEntry[]) : [];
  } catch {
    return [];
  }
}
