// Finds the installed Chromium. Plain JavaScript on Node's own modules: the first command after a
// clone asks before anything is installed.
import { accessSync, constants } from 'node:fs';
import path from 'node:path';
import process from 'node:process';

const names = {
  win32: ['chrome.exe', 'msedge.exe'],
  other: [
    'chromium',
    'chromium-browser',
    'google-chrome-stable',
    'google-chrome',
    'microsoft-edge',
  ],
};

/** Places besides PATH. Debian's program on PATH is a shell script that only delays this one. */
const usualPlaces = {
  linux: () => ['/usr/lib/chromium/chromium'],
  darwin: () => [
    '/Applications/Chromium.app/Contents/MacOS/Chromium',
    '/Applications/Google Chrome.app/Contents/MacOS/Google Chrome',
  ],
  win32: (environment) => [
    path.join(environment.ProgramFiles ?? '', 'Google/Chrome/Application/chrome.exe'),
    path.join(environment['ProgramFiles(x86)'] ?? '', 'Microsoft/Edge/Application/msedge.exe'),
  ],
};

/** `LUMIVANE_CHROMIUM` names the program to use; without it the usual places and PATH are searched. */
export function findChromium(environment = process.env) {
  if (environment.LUMIVANE_CHROMIUM) return environment.LUMIVANE_CHROMIUM;
  const folders = (environment.PATH ?? '').split(path.delimiter);
  const onPath = (names[process.platform] ?? names.other).flatMap((name) =>
    folders.map((folder) => path.join(folder, name)),
  );
  return [...(usualPlaces[process.platform]?.(environment) ?? []), ...onPath].find(isExecutable);
}

export function requireChromium() {
  const program = findChromium();
  if (program) return program;
  throw new Error('No Chromium found. Install one, or name its program in LUMIVANE_CHROMIUM.');
}

export function isExecutable(file) {
  try {
    accessSync(file, constants.X_OK);
    return true;
  } catch {
    return false;
  }
}
