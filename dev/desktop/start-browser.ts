import { readFileSync } from 'node:fs';
import path from 'node:path';
import { getPath, setAppName, setPath } from './electron/core/app/app-folders';
import { startEngine } from './electron/core/engine';
import { LaunchLock } from './electron/core/app/launch-lock';
import { userAgent, usualUserAgent, versions } from './electron/core/app/user-agent';
import { readSettings } from './settings';

/*
 * The browser takes longest to start, so the runner imports this file before everything else:
 * while the browser starts, the rest of the desktop and the app load.
 */

interface Manifest {
  main: string;
  name: string;
  productName?: string;
}

const [, runnerFile = '', folder = 'dist/app', ...appArguments] = process.argv;
const appFolder = path.resolve(folder);
const manifest = JSON.parse(readFileSync(path.join(appFolder, 'package.json'), 'utf8')) as Manifest;
const settings = readSettings(process.env);

/** What this run was started with. */
export const run = {
  runnerFile,
  appFolder,
  appArguments,
  mainFile: path.join(appFolder, manifest.main),
};

/** Makes this process look like Electron's main process. */
function dressProcess(): void {
  const define = (name: string, value: unknown): void => {
    Object.defineProperty(process, name, { value, configurable: true, enumerable: true });
  };
  define('versions', { ...process.versions, ...versions });
  define('platform', settings.platform);
  define('type', 'browser');
  define('resourcesPath', path.dirname(appFolder));
  define('mas', undefined);
  define('windowsStore', undefined);
  define('defaultApp', settings.isPackaged ? undefined : true);
  define('getProcessMemoryInfo', () => {
    const kilobytes = Math.round(process.memoryUsage.rss() / 1024);
    return Promise.resolve({ residentSet: kilobytes, private: kilobytes, shared: 0 });
  });
  // A packaged app isn't started with the path of its folder.
  const own = settings.isPackaged ? [] : [appFolder];
  process.argv = [process.execPath, ...own, ...appArguments];
}

dressProcess();
const appName = manifest.productName ?? manifest.name;
setAppName(appName);
userAgent.fallback = usualUserAgent(appName, settings.version);

const userData = getPath('userData');
// The app may call itself something else later, which leaves its data where it is.
setPath('userData', userData);
// A second launch must leave the running app's profile alone.
if (!settings.anotherInstanceRuns && !new LaunchLock(userData).isHeldByAnother()) {
  const { started } = startEngine({
    profile: path.join(userData, 'Browser'),
    locale: settings.locale,
    userAgent: userAgent.fallback,
    headless: settings.headless,
    scaleFactor: settings.scaleFactor,
    site: settings.site,
  });
  started.catch((error: unknown) => {
    console.error(error instanceof Error ? error.message : error);
    process.exit(1);
  });
}
