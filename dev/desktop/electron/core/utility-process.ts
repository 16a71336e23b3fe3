import { spawn } from 'node:child_process';
import type { ChildProcess, SpawnOptions } from 'node:child_process';
import { EventEmitter } from 'node:events';
import { constants } from 'node:os';
import type { Readable } from 'node:stream';
import { app } from './app/app';
import { followForeground, playsForeground } from '../system/foreground-window';
import type { ForegroundWatcher } from '../system/foreground-window';
import { utilitySource } from './utility-world';

const SERVICE = 'node.mojom.NodeService';
const outputModes = ['inherit', 'pipe', 'ignore'];

const running = new Set<UtilityProcess>();

function stdioOf(wanted: Electron.ForkOptions['stdio'] = 'inherit'): string[] {
  const stdio = typeof wanted === 'string' ? ['ignore', wanted, wanted] : wanted;
  const [input, ...outputs] = stdio;
  if (outputs.length < 2) throw new Error('configuration missing for stdin, stdout or stderr.');
  if (input !== 'ignore') throw new Error('stdin value other than ignore is not supported.');
  if (!outputs.every((mode) => outputModes.includes(mode)))
    throw new Error('stdio must be of the following values: inherit, pipe, ignore');
  return stdio;
}

/** A Node process beside the app's own, as Electron's `UtilityProcess`. */
export class UtilityProcess extends EventEmitter {
  readonly name: string;
  #child: ChildProcess | undefined;
  #isSpawned = false;
  #letGo: (() => void) | undefined;

  constructor(modulePath: string, args: string[] = [], options: Electron.ForkOptions = {}) {
    super();
    if (!modulePath) throw new Error('Missing UtilityProcess entry script.');
    if (!app.isReady())
      throw new TypeError('utilityProcess cannot be created before app is ready.');
    const { env, execArgv = [], cwd, stdio, serviceName } = options;
    this.name = serviceName ?? 'Node Utility Process';
    const command = [...execArgv, '--eval', utilitySource(modulePath), '--', modulePath, ...args];
    const child = spawn(process.execPath, command, {
      env: env as NodeJS.ProcessEnv | undefined,
      cwd,
      stdio: [...stdioOf(stdio), 'ipc'],
      serialization: 'advanced',
    } as SpawnOptions);
    this.#child = child;
    running.add(this);
    // Messages of the app are wrapped; the others are between us and the process's own world.
    const watcher: ForegroundWatcher = {
      tell: (foreground) => child.connected && child.send({ foreground }),
      told: 0,
      seen: 0,
    };
    if (playsForeground()) this.#letGo = followForeground(watcher);
    child.once('spawn', () => {
      this.#isSpawned = true;
      this.emit('spawn');
    });
    child.on('message', (message: [unknown] | { seen: number }) => {
      if (Array.isArray(message)) this.emit('message', message[0]);
      else watcher.seen = message.seen;
    });
    child.once('error', () => this.#ended(1, null));
    child.once('exit', (code, signal) => this.#ended(code, signal));
  }

  get pid(): number | undefined {
    return this.#isSpawned ? this.#child?.pid : undefined;
  }

  get stdout(): Readable | null {
    return this.#child?.stdout ?? null;
  }

  get stderr(): Readable | null {
    return this.#child?.stderr ?? null;
  }

  postMessage(message: unknown, transfer: Electron.MessagePortMain[] = []): void {
    if (transfer.length > 0) throw new Error('This desktop has no message ports to hand over');
    // Wrapped, since a channel takes no bare undefined or null.
    if (this.#child?.connected) this.#child.send([message]);
  }

  kill(): boolean {
    return this.#child?.kill() ?? false;
  }

  #ended(code: number | null, signal: NodeJS.Signals | null): void {
    if (!running.delete(this)) return;
    this.#letGo?.();
    const exitCode = code ?? constants.signals[signal ?? 'SIGKILL'];
    this.emit('exit', exitCode);
    this.#child = undefined;
    if (exitCode === 0) return;
    const reason = signal ? 'killed' : 'abnormal-exit';
    const details = { type: 'Utility', reason, exitCode, serviceName: SERVICE, name: this.name };
    app.emit('child-process-gone', {}, details);
  }
}

export const utilityProcess = {
  fork: (modulePath: string, args?: string[], options?: Electron.ForkOptions): UtilityProcess =>
    new UtilityProcess(modulePath, args, options),
};

/** They don't outlive the app, however busy they are. */
export function endUtilityProcesses(): void {
  for (const { pid } of running) if (pid !== undefined) process.kill(pid, 'SIGKILL');
}
