import { messageOf } from '@common/errors/message-of';
import { withinTime } from '@main/shared/time-limit';
import { shell } from 'electron';
import { execFile, spawn } from 'node:child_process';
import { promisify } from 'node:util';

const run = promisify(execFile);

/** Some systems answer only when the app is closed again. */
const ANSWER_LIMIT_MS = 10_000;
const CHOOSER_LIMIT_MS = 30_000;

type Opened = { ok: true; offeredChooser?: true } | { ok: false; message: string };

/** Has the system open a file in the app that it has for it. */
export async function openInApp(file: string): Promise<Opened> {
  const message = process.platform === 'linux' ? await xdgOpen(file) : await openPath(file);
  if (!message) return { ok: true };
  if (process.platform !== 'darwin') return { ok: false, message };
  try {
    // Without an app for the file this lets the person pick one.
    await run('/usr/bin/open', [file], { timeout: CHOOSER_LIMIT_MS });
    return { ok: true, offeredChooser: true };
  } catch {
    return { ok: false, message };
  }
}

async function openPath(file: string): Promise<string> {
  let message = '';
  const opening = shell.openPath(file).then((answer) => (message = answer));
  await withinTime(opening, ANSWER_LIMIT_MS);
  return message;
}

/** Electron's own way never answers on Linux. */
async function xdgOpen(file: string): Promise<string> {
  let message = '';
  const opening = new Promise<void>((resolve) => {
    const program = spawn('xdg-open', [file], { detached: true, stdio: 'ignore' });
    program.once('error', (error) => {
      message = messageOf(error);
      resolve();
    });
    program.once('exit', (code) => {
      if (code) message = `xdg-open ended with code ${code}`;
      resolve();
    });
    program.unref();
  });
  await withinTime(opening, ANSWER_LIMIT_MS);
  return message;
}
