import { LINK_SCHEME } from '@common/document-editor/links';
import { displaySwitches, quoteForDesktopFile } from '@main/shared/desktop-file';
import { relaunchArgs } from '@main/shared/relaunch';
import { app } from 'electron';
import { execFile } from 'node:child_process';
import { rmSync } from 'node:fs';
import { mkdir, readFile, writeFile } from 'node:fs/promises';
import path from 'node:path';
import { promisify } from 'node:util';

/*
 * Linux gives links to a program that a desktop file names. Electron's own way needs one that an
 * installer left, which an AppImage doesn't have, and holds every window while it asks the system.
 */

const run = promisify(execFile);
const PROGRAM_LIMIT_MS = 10_000;
const LINK_TYPE = `x-scheme-handler/${LINK_SCHEME}`;
const OWN_FILE = 'lumivane-desktop-links.desktop';

export async function isLinkHandler(): Promise<boolean> {
  const handler = await xdgMime('query', 'default', LINK_TYPE);
  if (handler === OWN_FILE) {
    // The program may have been moved since, or have the name of a new version.
    const stored = await readFile(desktopFile(), 'utf8').catch(() => null);
    return stored === desktopEntry();
  }
  // Electron names the desktop file of an installed app.
  return handler !== '' && handler === process.env.CHROME_DESKTOP;
}

export async function becomeLinkHandler(): Promise<boolean> {
  const file = desktopFile();
  await mkdir(path.dirname(file), { recursive: true });
  await writeFile(file, desktopEntry());
  await xdgMime('default', OWN_FILE, LINK_TYPE);
  return await isLinkHandler();
}

/** The links go to whichever other app knows them. An entry that leads elsewhere goes too. */
export function leaveLinks(): void {
  // At once: a quit that gives them back doesn't wait for the disk.
  rmSync(desktopFile(), { force: true });
}

function desktopFile(): string {
  const data = process.env.XDG_DATA_HOME || path.join(app.getPath('home'), '.local/share');
  return path.join(data, 'applications', OWN_FILE);
}

function desktopEntry(): string {
  const program = process.env.APPIMAGE ?? process.execPath;
  const args = app.isPackaged ? displaySwitches() : relaunchArgs();
  const command = [program, ...args].map(asPart).join(' ');
  return [
    '[Desktop Entry]',
    'Type=Application',
    `Name=${app.getName()}`,
    // Where the program is gone, the system passes this file over.
    `TryExec=${program}`,
    `Exec=${command} %u`,
    `MimeType=${LINK_TYPE};`,
    'NoDisplay=true',
    '',
  ].join('\n');
}

/** Desktops without much of their own don't find a program whose name is quoted. */
const asPart = (part: string): string =>
  /^[\w./:=@+-]+$/.test(part) ? part : quoteForDesktopFile(part);

async function xdgMime(...args: string[]): Promise<string> {
  const { stdout } = await run('xdg-mime', args, { timeout: PROGRAM_LIMIT_MS });
  return stdout.trim();
}
