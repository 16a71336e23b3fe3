/** Set by whoever launches the app as a child and keeps its standard input open. */
export const OWNED_VARIABLE = 'LUMIVANE_DESKTOP_OWNED';

const QUIT_LIMIT_MS = 10_000;

/** Ends the app with the process that launched it, also when that one is killed. */
export function quitWithOwner(): void {
  if (!process.env[OWNED_VARIABLE]) return;
  const { stdin } = process;
  stdin.once('end', () => {
    process.kill(process.pid, 'SIGTERM');
    setTimeout(() => process.exit(1), QUIT_LIMIT_MS).unref();
  });
  stdin.resume();
  // Waiting for the end must not keep the app alive.
  stdin.unref();
}
