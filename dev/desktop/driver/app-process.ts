import { spawn, spawnSync } from 'node:child_process';
import type { ChildProcess } from 'node:child_process';
import { createInterface } from 'node:readline';
import type { Socket } from 'node:net';
import path from 'node:path';
import { findChromium } from '../../chromium.mjs';
import { readAddressLine } from '../server/address';
import type { DesktopAddress } from '../server/address';
import { OWNED_VARIABLE, OWNER_PIPE, ownedStdio } from '../server/owner';
import { defaultSettings, SETTINGS_VARIABLE } from '../settings';
import type { LaunchOptions } from './options';
import { followLog, noteSaid } from './said';

const builtFolder = path.resolve(process.env.LUMIVANE_DIST || 'dist');
const START_LIMIT_MS = 30_000;
/** Enough to see what led to a failure. */
const KEPT_LINES = 400;

const running = new Set<AppProcess>();
process.once('exit', () => {
  for (const app of running) app.kill();
});

/** The app as a process of its own, with the browser that it starts. */
export class AppProcess {
  readonly address: Promise<DesktopAddress>;
  /** The exit code of the app as it was launched. */
  readonly exited: Promise<number | null>;
  /** Later than `exited` when the app started itself again. */
  readonly finished: Promise<void>;
  private readonly child: ChildProcess;
  private readonly lines: string[] = [];
  /** The launch and the relaunches; each leads a process group with its browser. */
  private readonly pids = new Set<number>();

  constructor(
    home: string,
    options: LaunchOptions,
    private readonly tell: (line: string) => void = () => undefined,
  ) {
    const {
      args = [],
      environment,
      appFolder = path.join(builtFolder, 'app'),
      runnerFile = path.join(builtFolder, 'dev/desktop.cjs'),
      ...settings
    } = options;
    this.child = spawn(process.execPath, [runnerFile, appFolder, ...args], {
      detached: true,
      stdio: ownedStdio,
      env: {
        ...process.env,
        // Node reads these certificates at each start, which takes longer than all the rest of it.
        // The app's hosts are trusted by their key.
        NODE_EXTRA_CA_CERTS: undefined,
        // Under the name of another system the app would look in that one's places.
        LUMIVANE_CHROMIUM: findChromium(),
        ...environment,
        [OWNED_VARIABLE]: '1',
        [SETTINGS_VARIABLE]: JSON.stringify({ ...defaultSettings, ...settings, home }),
      },
    });
    if (this.child.pid !== undefined) this.pids.add(this.child.pid);
    running.add(this);
    followLog(home);
    this.exited = new Promise((resolve) => this.child.once('exit', resolve));
    // Relaunches write to the same output, which closes with the last of them.
    this.finished = new Promise((resolve) => {
      this.child.once('close', () => {
        this.kill();
        running.delete(this);
        resolve();
      });
    });
    this.address = this.readAddress();
    this.address.catch(() => undefined);
  }

  get log(): string {
    return this.lines.join('\n');
  }

  private readAddress(): Promise<DesktopAddress> {
    return new Promise((resolve, reject) => {
      const fail = (reason: string): void => reject(new Error(`${reason}\n${this.log}`));
      const limit = setTimeout(() => fail('The app did not start in time'), START_LIMIT_MS);
      for (const output of [this.child.stdout, this.child.stderr]) {
        if (!output) continue;
        createInterface({ input: output }).on('line', (line) => {
          const address = readAddressLine(line);
          if (address) {
            clearTimeout(limit);
            this.pids.add(address.pid);
            resolve(address);
            return;
          }
          this.lines.push(line);
          noteSaid(line);
          this.tell(line);
          if (this.lines.length > KEPT_LINES) this.lines.shift();
        });
      }
      void this.exited.then((code) => {
        clearTimeout(limit);
        fail(`The app ended at its start with code ${code}`);
      });
      this.child.once('error', (error) => fail(error.message));
    });
  }

  /** Lets the app save and quit, as it does when its owner is gone. */
  terminate(): void {
    (this.child.stdio[OWNER_PIPE] as Socket | null | undefined)?.destroy();
  }

  /** Ends the app and its browser at once, without a chance to save. */
  kill(): void {
    for (const pid of this.pids) endFamily(pid);
  }
}

/** Ends a process with all that it started. */
function endFamily(pid: number): void {
  if (process.platform === 'win32') {
    spawnSync('taskkill', ['/pid', String(pid), '/t', '/f'], { stdio: 'ignore' });
    return;
  }
  try {
    process.kill(-pid, 'SIGKILL');
  } catch {
    // It ended already.
  }
}
