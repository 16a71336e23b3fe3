import { isDocumentEditorLink } from '@common/document-editor/links';
import { app } from 'electron';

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
  app.relaunch({
    args: relaunchArgs(process.argv, extraArgs),
    // An AppImage runs from a mount that is gone after the quit; the file itself starts it again.
    ...(process.env.APPIMAGE ? { execPath: process.env.APPIMAGE } : {}),
  });
}
