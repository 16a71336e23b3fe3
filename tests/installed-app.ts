import type { LaunchOptions } from '@dev/desktop/driver';
import { cpSync, writeFileSync } from 'node:fs';
import path from 'node:path';
import { distFolder } from '../scripts/paths';

const FEED = `provider: generic
url: https://downloads.lumivane.example/desktop
useMultipleRangeRequest: false
updaterCacheDirName: lumivane-desktop-updater
`;

/** Puts the built app into a folder as an installer does, and answers how to start it from there. */
export function installApp(folder: string): LaunchOptions {
  const appFolder = path.join(folder, 'resources/app');
  cpSync(path.join(distFolder, 'app'), appFolder, { recursive: true });
  writeFileSync(path.join(folder, 'resources/app-update.yml'), FEED);
  return {
    appFolder,
    isPackaged: true,
    // Older than what the site offers.
    version: '3.1.9',
    relaunches: 'record',
    environment: { XDG_CACHE_HOME: path.join(folder, 'cache') },
  };
}
