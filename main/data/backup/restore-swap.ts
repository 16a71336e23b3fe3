import { existsSync, mkdirSync } from 'node:fs';
import { join } from 'node:path';

import { messageOf } from '@common/errors/message-of';
import { renameBlocking } from '@main/shared/files/busy-files';

/** Folder beside the live files that takes them while a restore puts its own in their place. */
export const PREVIOUS_FOLDER = '.restore-previous';

/** A file or folder that a restore replaces, or only takes away when there is nothing staged. */
export interface RestoreUnit {
  root: string;
  name: string;
  staged: string | null;
}

export interface RollbackFailure {
  target: string;
  error: string;
}

export class SwapError extends Error {
  constructor(
    cause: unknown,
    /** What could not be put back; empty when everything is as it was. */
    readonly rollbackFailures: readonly RollbackFailure[],
  ) {
    super(messageOf(cause), { cause });
  }
}

/**
 * Puts the staged files in the place of the live ones, and those aside. Nothing else runs meanwhile.
 * A swap that was cut off is finished by running it again: a unit whose staged file is gone has been
 * placed. Throws a `SwapError` after putting everything back.
 */
export function swapUnits(units: readonly RestoreUnit[]): void {
  const renames: { from: string; to: string }[] = [];
  const move = (from: string, to: string): void => {
    renameBlocking(from, to);
    renames.push({ from, to });
  };
  try {
    for (const { root, name, staged } of units) {
      if (staged && !existsSync(staged)) continue;
      const live = join(root, name);
      if (existsSync(live)) {
        mkdirSync(join(root, PREVIOUS_FOLDER), { recursive: true, mode: 0o700 });
        move(live, freeName(join(root, PREVIOUS_FOLDER, name)));
      }
      if (staged) move(staged, live);
    }
  } catch (error) {
    const failures: RollbackFailure[] = [];
    for (const { from, to } of renames.reverse()) {
      try {
        renameBlocking(to, from);
      } catch (failure) {
        failures.push({ target: from, error: String(failure) });
      }
    }
    throw new SwapError(error, failures);
  }
}

/**
 * The name is taken when a swap was cut off and the app has since run without its data: what lies
 * there is the user's own.
 */
function freeName(path: string): string {
  return existsSync(path) ? freeName(`${path}~`) : path;
}
