import { Socket } from 'node:net';
import type { StdioOptions } from 'node:child_process';

/**
 * Set by whoever launches the app as a child, and keeps a pipe of its own open to it. Standard input
 * won't do: Node closes it with the child's process, also when the app has started itself again.
 */
export const OWNED_VARIABLE = 'LUMIVANE_DESKTOP_OWNED';

/** The pipe's place among the child's files, after input, output and errors. */
export const OWNER_PIPE = 3;

/** What a child is launched with. */
export const ownedStdio: StdioOptions = ['ignore', 'pipe', 'pipe', 'pipe'];

/** What the app's next run takes over from this one, its owner included. */
export const inheritedStdio = (): StdioOptions =>
  process.env[OWNED_VARIABLE] ? ['ignore', 'inherit', 'inherit', OWNER_PIPE] : 'inherit';

const QUIT_LIMIT_MS = 10_000;

/** Ends the app with the process that launched it, also when that one is killed. */
export function quitWithOwner(): void {
  if (!process.env[OWNED_VARIABLE]) return;
  const owner = new Socket({ fd: OWNER_PIPE });
  const quit = (): void => {
    // Sent as a true signal, it would end the process at once on Windows.
    if (!process.emit('SIGTERM', 'SIGTERM')) process.exit(1);
    setTimeout(() => process.exit(1), QUIT_LIMIT_MS).unref();
  };
  owner.once('end', quit).on('error', () => undefined);
  owner.resume();
  // Waiting for the end must not keep the app alive.
  owner.unref();
}
