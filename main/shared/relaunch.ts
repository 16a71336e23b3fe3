import { isDocumentEditorLink } from '@common/document-editor/links';
import { app } from 'electron';
import { spawn } from 'node:child_process';

/** Arguments for the next start: a link was for this one, and would be followed twice. */
export function relaunchArgs(
  argv: readonly string[] = process.argv,
  extraArgs: readonly string[] = [],
): string[] {
  return [...argv.slice(1).filter((argument) => !isDocumentEditorLink(argument)), ...extraArgs];
}

/** What the system starts for a link: an unpackaged app is one argument of several of Electron's. */
export const startArguments = (): [program?: string, args?: string[]] =>
  app.isPackaged ? [] : [process.execPath, relaunchArgs()];

let isDue = false;

/** The app starts again by itself once it has quit. */
export const isRelaunchDue = (): boolean => isDue;

/** Schedules the one restart for when the app quits. Every caller quits after it. */
export function relaunchApp({ extraArgs = [] }: { extraArgs?: string[] } = {}): void {
  // Each call would start an app of its own.
  if (isDue) return;
  isDue = true;
  const args = relaunchArgs(process.argv, extraArgs);
  if (process.env.APPIMAGE) startAfterEnd(process.env.APPIMAGE, args);
  else app.relaunch({ args });
}

/** Its input ends with the app. What else it got from the app would keep the old image mounted. */
const WAIT_AND_START = `read -r _
exec "$0" "$@" 3<&- 4<&- 5<&- 6<&- 7<&- 8<&- 9<&- </dev/null`;

/**
 * What Electron starts after the end may never gain rights, as the system's program for mounting an
 * AppImage has to.
 */
function startAfterEnd(program: string, args: readonly string[]): void {
  const waiting = spawn('/bin/sh', ['-c', WAIT_AND_START, program, ...args], {
    detached: true,
    stdio: ['pipe', 'ignore', 'ignore'],
  });
  waiting.unref();
}
