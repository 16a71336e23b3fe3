import { renameSync } from 'node:fs';
import { rename } from 'node:fs/promises';
import { setTimeout as pause } from 'node:timers/promises';

/** What systems answer while a virus scanner, an indexer or another program still holds a file. */
const BUSY_CODES = new Set(['EBUSY', 'EPERM', 'EACCES', 'ETXTBSY']);

/** Waits in milliseconds before the second, third and fourth try. */
export const RENAME_PAUSES = [50, 150, 400];
const BLOCKING_PAUSES = [150, 150, 150];

export function errorCode(error: unknown): string | null {
  const code = error instanceof Error && 'code' in error ? error.code : null;
  return typeof code === 'string' ? code : null;
}

export function isBusy(error: unknown): boolean {
  return BUSY_CODES.has(errorCode(error) ?? '');
}

/** Runs an action on files, again while they are busy. `pauses` are the waits between the tries. */
export async function retryWhileBusy<Result>(
  action: () => Promise<Result>,
  pauses: readonly number[],
): Promise<Result> {
  for (const wait of pauses) {
    try {
      return await action();
    } catch (error) {
      if (!isBusy(error)) throw error;
      await pause(wait);
    }
  }
  return action();
}

export function renameWithRetry(
  from: string,
  to: string,
  pauses: readonly number[] = RENAME_PAUSES,
): Promise<void> {
  return retryWhileBusy(() => rename(from, to), pauses);
}

/** For what nothing else may run in between: the process stands still while it waits. */
export function retryBlocking<Result>(action: () => Result): Result {
  for (const wait of BLOCKING_PAUSES) {
    try {
      return action();
    } catch (error) {
      if (!isBusy(error)) throw error;
      Atomics.wait(new Int32Array(new SharedArrayBuffer(4)), 0, 0, wait);
    }
  }
  return action();
}

export function renameBlocking(from: string, to: string): void {
  retryBlocking(() => renameSync(from, to));
}
