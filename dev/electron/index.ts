import { spawn } from 'node:child_process';
import { mkdirSync, readFileSync, writeFileSync } from 'node:fs';
import path from 'node:path';
import { AppLine } from './app-line';
import { RUN_FILE, type RunFile } from './messages';
import { electronSwitches } from './switches';

/** The app's own clean-up may take some seconds. */
const QUIT_LIMIT_MS = 10_000;

interface ElectronOptions {
  appFolder: string;
  /** The built `before-app.ts`. */
  moduleFile: string;
  /** Keeps the app's data, apart from what the development desktop keeps. */
  home: string;
  /** How Chromium finds and trusts the local site. */
  siteSwitches: string[];
  loopbackPort: number;
  environment: Record<string, string>;
}

interface ElectronRun {
  /** The app's first window is there. Fails when Electron ends before. */
  drawn: Promise<void>;
  /** The app ended, and did not start itself again. */
  finished: Promise<void>;
  /** Lets the app save and quit; one that hangs is ended. */
  stop(): Promise<void>;
  /** Hands over a link of the app's own scheme; false = no app takes it. */
  openLink(link: string): Promise<boolean>;
}

/** Runs the built app on Electron's own program. */
export async function runOnElectron(
  program: string,
  options: ElectronOptions,
): Promise<ElectronRun> {
  const { appFolder, moduleFile, loopbackPort } = options;
  const line = new AppLine();
  const appData = path.join(options.home, '.config');
  const { productName } = JSON.parse(
    readFileSync(path.join(appFolder, 'package.json'), 'utf8'),
  ) as { productName: string };
  const userData = path.join(appData, productName);
  // Electron refuses a folder that isn't there.
  mkdirSync(userData, { recursive: true });
  const run: RunFile = {
    appData,
    userData,
    port: await line.open(),
    token: line.token,
    loopbackPort,
  };
  writeFileSync(path.join(path.dirname(moduleFile), RUN_FILE), JSON.stringify(run), {
    mode: 0o600,
  });

  const switches = electronSwitches(process.platform, process.env, process.getuid?.() === 0);
  const child = spawn(
    program,
    ['-r', moduleFile, ...options.siteSwitches, ...switches, appFolder],
    // In a group of its own, Ctrl+C reaches it through this command alone. Windows would open a
    // console for it, and hands Ctrl+C to consoles only.
    {
      stdio: 'inherit',
      detached: process.platform !== 'win32',
      env: { ...process.env, ...options.environment },
    },
  );
  const drawn = new Promise<void>((resolve, reject) => {
    void line.drawn.then(resolve);
    child.once('error', reject);
    child.once('exit', (code, signal) => {
      // One that was started hidden may quit without ever having shown a window.
      if (line.wasJoined && code === 0) resolve();
      else reject(new Error(`Electron ended before its first window (${code ?? signal}).`));
    });
  });
  const neverBegan = new Promise<void>((resolve) => {
    child.once('error', () => resolve());
    child.once('exit', () => !line.wasJoined && resolve());
  });
  const finished = Promise.race([line.finished, neverBegan]).finally(() => line.close());
  return {
    drawn,
    finished,
    async stop() {
      if (!line.tell({ type: 'quit' })) child.kill();
      const limit = setTimeout(() => line.kill(), QUIT_LIMIT_MS);
      await finished;
      clearTimeout(limit);
    },
    openLink: (link) => Promise.resolve(line.tell({ type: 'link', link })),
  };
}
