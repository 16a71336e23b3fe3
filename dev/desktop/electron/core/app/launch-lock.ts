import { randomUUID } from 'node:crypto';
import {
  mkdirSync,
  readdirSync,
  readFileSync,
  renameSync,
  rmSync,
  watch,
  writeFileSync,
} from 'node:fs';
import type { FSWatcher } from 'node:fs';
import { join } from 'node:path';

interface Holder {
  pid: number;
  /** Tells a process from a later one with the same number, where the system tells it. */
  startedAt: string;
}

function startOf(pid: number): string {
  try {
    return readFileSync(`/proc/${pid}/stat`, 'utf8').split(') ')[1]?.split(' ')[19] ?? '';
  } catch {
    return '';
  }
}

function isAlive({ pid, startedAt }: Holder): boolean {
  try {
    process.kill(pid, 0);
    return startOf(pid) === startedAt;
  } catch {
    return false;
  }
}

export interface SecondLaunch {
  argv: string[];
  workingDirectory: string;
  additionalData: unknown;
}

/** The one running app of a user-data folder, and how later launches hand it their arguments. */
export class LaunchLock {
  readonly #lockFile: string;
  readonly #letters: string;
  #watcher: FSWatcher | undefined;

  constructor(userData: string) {
    this.#lockFile = join(userData, 'running-app.json');
    this.#letters = join(userData, 'Second launches');
  }

  get isHeld(): boolean {
    return this.#watcher !== undefined;
  }

  isHeldByAnother(): boolean {
    try {
      const holder = JSON.parse(readFileSync(this.#lockFile, 'utf8')) as Holder;
      return holder.pid !== process.pid && isAlive(holder);
    } catch {
      return false;
    }
  }

  take(receive: (launch: SecondLaunch) => void): boolean {
    if (this.#watcher) return true;
    if (this.isHeldByAnother()) return false;
    rmSync(this.#letters, { recursive: true, force: true });
    mkdirSync(this.#letters, { recursive: true });
    const holder: Holder = { pid: process.pid, startedAt: startOf(process.pid) };
    writeFileSync(this.#lockFile, JSON.stringify(holder));
    this.#watcher = watch(this.#letters, () => this.#readLetters(receive)).unref();
    return true;
  }

  /** A letter takes its name when it is whole. */
  handOver(launch: SecondLaunch): void {
    const letter = join(this.#letters, randomUUID());
    writeFileSync(`${letter}.new`, JSON.stringify(launch));
    renameSync(`${letter}.new`, `${letter}.json`);
  }

  release(): void {
    if (!this.#watcher) return;
    this.#watcher.close();
    this.#watcher = undefined;
    rmSync(this.#lockFile, { force: true });
  }

  #readLetters(receive: (launch: SecondLaunch) => void): void {
    for (const name of readdirSync(this.#letters).filter((file) => file.endsWith('.json'))) {
      const letter = join(this.#letters, name);
      const launch = JSON.parse(readFileSync(letter, 'utf8')) as SecondLaunch;
      rmSync(letter);
      receive(launch);
    }
  }
}
