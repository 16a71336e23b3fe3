import type { LogLevel } from '@common/logging/records';
import { errorCode, retryBlocking } from '@main/shared/files/busy-files';
import { writeStateFileSync } from '@main/shared/files/state-file';
import { readdirSync, readFileSync, renameSync, rmSync, statSync } from 'node:fs';
import { basename, dirname, join } from 'node:path';
import { readTabStates, type TabStates } from './tab-states';

export type TabStateLog = (level: LogLevel, message: string, data?: object) => void;

/** "tab-state.json", with the text before the last write beside it. */
export class TabStateFile {
  private readonly path: string;
  private readonly backupPath: string;
  /** Something was there to lose. */
  private hasHeldTabs = false;
  /** The file holds what the app could not start from. It is kept before another takes its place. */
  private holdsUnread = false;

  constructor(
    folder: string,
    private readonly log: TabStateLog,
  ) {
    this.path = join(folder, 'tab-state.json');
    this.backupPath = `${this.path}.bak`;
  }

  read(): TabStates {
    // Tabs that are taken for missing would soon be overwritten.
    const saved = this.readFile(this.path, retryBlocking);
    this.holdsUnread = saved === null && !isEmpty(this.path);
    const states = saved ?? this.recover();
    this.hasHeldTabs = states.size > 0;
    return states;
  }

  /**
   * Only who removes tabs on purpose may leave the file empty. A failure leaves it as it was, and the
   * next write tries again; the last one waits for a busy file.
   */
  write(states: TabStates, { allowEmpty = false, isLast = false } = {}): void {
    // A damaged file must not take the place of the backup that the app started from.
    const current = this.readFile(this.path);
    if (states.size === 0 && this.hasHeldTabs && !allowEmpty && current && current.size > 0) {
      this.log('WARN', 'Refusing to overwrite non-empty disk state with empty in-memory state');
      return;
    }
    try {
      if (this.holdsUnread) renameSync(this.path, `${this.path}${UNREAD_MARK}${Date.now()}`);
      this.holdsUnread = false;
      writeStateFileSync(this.path, JSON.stringify(Object.fromEntries(states), null, 2), {
        keepBackup: current !== null,
        onBackupFailure: (error) =>
          this.log('WARN', 'Could not create backup', { error: String(error) }),
        isLast,
      });
      this.log('DEBUG', `Flushed ${states.size} account(s) to disk`);
      this.hasHeldTabs ||= states.size > 0;
    } catch (error) {
      this.log('ERROR', 'Error saving tab state', { error: String(error) });
    }
  }

  /** What was removed must not survive in files that nobody could read. */
  removeUnread(): void {
    const folder = dirname(this.path);
    const beginning = `${basename(this.path)}${UNREAD_MARK}`;
    try {
      const names = readdirSync(folder).filter((name) => name.startsWith(beginning));
      for (const name of names) rmSync(join(folder, name), { recursive: true, force: true });
    } catch (error) {
      this.log('WARN', 'Could not remove unreadable tabs', { error: String(error) });
    }
  }

  private recover(): TabStates {
    this.log('WARN', 'Primary state unavailable, trying backup');
    const states = this.readFile(this.backupPath);
    if (states) {
      this.log('WARN', 'RECOVERED state from backup', { accounts: [...states.keys()] });
      return states;
    }
    this.log('INFO', 'No state file (or unable to recover) — starting fresh');
    return new Map();
  }

  /** Null when the file is missing or damaged. */
  private readFile(
    path: string,
    read: (action: () => string) => string = (action) => action(),
  ): TabStates | null {
    try {
      const text = read(() => readFileSync(path, 'utf8'));
      return text === '' ? null : readTabStates(JSON.parse(text));
    } catch (error) {
      if (errorCode(error) !== 'ENOENT') {
        this.log('ERROR', `Failed to parse ${path}`, { error: String(error) });
      }
      return null;
    }
  }
}

const UNREAD_MARK = '.unreadable-';

function isEmpty(path: string): boolean {
  return (statSync(path, { throwIfNoEntry: false })?.size ?? 0) === 0;
}
