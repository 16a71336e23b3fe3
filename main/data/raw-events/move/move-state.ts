import { isRecord } from '@common/values/is-record';
import { readFile, rm } from 'node:fs/promises';
import { join } from 'node:path';

import { writeStateFile } from '@main/shared/files/state-file';

const DAY_MS = 86_400_000;
const LONGEST_PAUSE_MS = 7 * DAY_MS;

/** What an unfinished move leaves for the next attempt. */
export interface MoveState {
  /** File name of the backup that was taken for the events with this fingerprint. */
  backup?: string;
  fingerprint?: string;
  failures?: number;
  lastFailureAt?: number;
  step?: string;
  code?: string | null;
  lastError?: string;
  /** Tells whether two failures are the same. */
  signature?: string;
}

/** 0 for at once. After a second failure in a row the pause grows from a day to a week. */
export function nextAttemptAt({ failures = 0, lastFailureAt }: MoveState): number {
  if (failures < 2 || lastFailureAt === undefined) return 0;
  return lastFailureAt + Math.min(DAY_MS * 2 ** (failures - 2), LONGEST_PAUSE_MS);
}

/** The state file, beside the database. Without it a move only does more than it needs to. */
export class MoveStateFile {
  private readonly path: string;

  constructor(folder: string) {
    this.path = join(folder, 'raw-events-move.json');
  }

  async read(): Promise<MoveState> {
    try {
      const state: unknown = JSON.parse(await readFile(this.path, 'utf8'));
      return isRecord(state) ? moveStateOf(state) : {};
    } catch {
      return {};
    }
  }

  async write(state: MoveState): Promise<void> {
    const text = JSON.stringify(state);
    const options = { mode: 0o600, writeDirectlyOnFailure: true };
    await writeStateFile(this.path, text, options).catch(() => undefined);
  }

  async delete(): Promise<void> {
    await rm(this.path, { force: true }).catch(() => undefined);
  }
}

function moveStateOf(state: Record<string, unknown>): MoveState {
  const text = (value: unknown): string | undefined =>
    typeof value === 'string' ? value : undefined;
  const number = (value: unknown): number | undefined =>
    typeof value === 'number' ? value : undefined;
  return {
    backup: text(state['backup']),
    fingerprint: text(state['fingerprint']),
    failures: number(state['failures']),
    lastFailureAt: number(state['lastFailureAt']),
    lastError: text(state['lastError']),
    signature: text(state['signature']),
  };
}
