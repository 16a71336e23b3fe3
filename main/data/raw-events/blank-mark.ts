import { isRecord } from '@common/values/is-record';
import { mkdir, readFile } from 'node:fs/promises';
import { dirname } from 'node:path';

import { writeStateFile } from '@main/shared/files/state-file';

/**
 * The time before which events without an app name are removed wherever they are found, kept in a
 * small file. Days that aren't loaded are cleaned when they are.
 */
export class BlankMark {
  private state: Record<string, unknown> | null = null;

  constructor(private readonly path: string) {}

  async read(): Promise<number | null> {
    const { blankCleanBefore } = (this.state ??= await readState(this.path));
    return typeof blankCleanBefore === 'number' ? blankCleanBefore : null;
  }

  /** Answers whether the mark moved: it never goes back. */
  async raise(mark: number): Promise<boolean> {
    const former = await this.read();
    if (former !== null && former >= mark) return false;
    const state = { ...this.state, blankCleanBefore: mark };
    await mkdir(dirname(this.path), { recursive: true, mode: 0o700 });
    await writeStateFile(this.path, JSON.stringify(state), { mode: 0o600 });
    this.state = state;
    return true;
  }
}

async function readState(path: string): Promise<Record<string, unknown>> {
  try {
    const state: unknown = JSON.parse(await readFile(path, 'utf8'));
    return isRecord(state) ? state : {};
  } catch {
    return {};
  }
}
