import { mkdirSync } from 'node:fs';
import { join, resolve } from 'node:path';
import { readSettings } from '../../../settings';

export type PathName = Parameters<Electron.App['getPath']>[0];

const chosen = new Map<PathName, string>();
let appName = 'Electron';

export const getAppName = (): string => appName;

export function setAppName(name: string): void {
  appName = name;
}

/** The system's own folders are there. */
function folderAt(path: string): string {
  mkdirSync(path, { recursive: true });
  return path;
}

function usualPath(name: PathName): string {
  const home = resolve(readSettings(process.env).home);
  switch (name) {
    case 'home':
      return home;
    case 'appData':
      return join(home, '.config');
    case 'userData':
    case 'sessionData':
      return join(getPath('appData'), appName);
    case 'logs':
      return join(getPath('userData'), 'logs');
    case 'crashDumps':
      return join(getPath('userData'), 'Crashpad');
    case 'temp':
      return folderAt(join(home, 'tmp'));
    case 'exe':
      return process.execPath;
    case 'desktop':
    case 'documents':
    case 'downloads':
    case 'music':
    case 'pictures':
    case 'videos':
      return join(home, name.charAt(0).toUpperCase() + name.slice(1));
    default:
      throw new Error(`Failed to get '${name}' path`);
  }
}

export const getPath = (name: PathName): string => chosen.get(name) ?? usualPath(name);

export function setPath(name: PathName, path: string): void {
  chosen.set(name, resolve(path));
}
