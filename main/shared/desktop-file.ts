/*
 * What stands in a desktop file of Linux: it tells the system how to start the app.
 */

/**
 * Under Wayland, which Electron would choose, windows can neither be placed nor kept on top. The choice
 * is made before the app's own code runs, so it has to stand in the command.
 */
export function displaySwitches({ DISPLAY }: NodeJS.ProcessEnv = process.env): string[] {
  return DISPLAY ? ['--ozone-platform=x11'] : [];
}

/** Desktop files quote the parts of a command and escape these characters inside the quotes. */
export const quoteForDesktopFile = (part: string): string =>
  `"${part.replace(/["`$\\]/g, '\\$&')}"`;
