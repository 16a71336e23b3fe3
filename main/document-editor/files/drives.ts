import { KeyedQueues } from '@main/shared/queues/keyed-queues';
import { access } from 'node:fs/promises';
import path from 'node:path';

/** For so long the app waits for a drive; one on a network that is gone answers nobody. */
export const DRIVE_LIMIT_MS = 1000;

const queues = new KeyedQueues();

/**
 * Asks for something of a copy that its drive may not answer. Each such question holds one of the few
 * threads through which the whole app reads and writes, so a folder with copies gets one at a time.
 */
export function askDrive<Answer>(copy: string, ask: () => Promise<Answer>): Promise<Answer> {
  return queues.run(path.dirname(path.dirname(copy)), ask);
}

/** Never asked at once: every window would stand still until the drive answers. */
export const isThere = (copy: string): Promise<boolean> =>
  askDrive(copy, () => access(copy)).then(
    () => true,
    () => false,
  );
