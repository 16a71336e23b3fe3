import { spawn } from 'node:child_process';
import { existsSync, mkdtempSync, readdirSync, readFileSync, rmSync, statSync } from 'node:fs';
import { tmpdir } from 'node:os';
import path from 'node:path';
import { root } from './paths';

const electronPackage = path.join(root, 'node_modules/electron');

export const hasDisplay = (environment = process.env): boolean =>
  process.platform !== 'linux' || Boolean(environment.DISPLAY ?? environment.WAYLAND_DISPLAY);

/** Where it was downloaded. Asking the `electron` package for it would start the download. */
export function findElectron(folder = electronPackage): string | undefined {
  const nameFile = path.join(folder, 'path.txt');
  if (!existsSync(nameFile)) return undefined;
  const program = path.join(folder, 'dist', readFileSync(nameFile, 'utf8').trim());
  return existsSync(program) ? program : undefined;
}

/** Fails with the reason. The package keeps what it has downloaded for other checkouts, too. */
export async function downloadElectron(
  ended: AbortSignal,
  { folder = electronPackage, patienceMs = 20_000 } = {},
): Promise<string> {
  // An archive that was only half unpacked.
  rmSync(path.join(folder, 'dist'), { recursive: true, force: true });
  const temporary = mkdtempSync(path.join(tmpdir(), 'lumivane-electron-'));
  const stall = followDownload(temporary, patienceMs);
  try {
    await runInstaller(path.join(folder, 'install.js'), {
      temporary,
      ended: AbortSignal.any([ended, stall.signal]),
    });
  } catch (error) {
    throw stall.signal.aborted ? stall.signal.reason : error;
  } finally {
    stall.stop();
    rmSync(temporary, { recursive: true, force: true });
  }
  const program = findElectron(folder);
  if (!program) throw new Error('its archive holds no program');
  return program;
}

/** Some networks let nothing through and never say so. */
function followDownload(folder: string, patienceMs: number) {
  const stalled = new AbortController();
  let arrived = '';
  let grewAt = performance.now();
  const timer = setInterval(() => {
    const now = contentOf(folder);
    // Nothing lies there before and after the download.
    if (now === '' || now !== arrived) grewAt = performance.now();
    else if (performance.now() - grewAt > patienceMs) {
      stalled.abort(new Error('no more data arrives'));
    }
    arrived = now;
  }, patienceMs / 10);
  return { signal: stalled.signal, stop: () => clearInterval(timer) };
}

function contentOf(folder: string): string {
  try {
    const names = readdirSync(folder, { recursive: true }).map(String);
    return names.map((name) => `${name}: ${statSync(path.join(folder, name)).size}`).join('\n');
  } catch {
    // It is being cleared.
    return '';
  }
}

function runInstaller(
  file: string,
  { temporary, ended }: { temporary: string; ended: AbortSignal },
): Promise<void> {
  return new Promise((resolve, reject) => {
    const installer = spawn(process.execPath, [file], {
      stdio: ['ignore', 'ignore', 'pipe'],
      // In a group of its own, Ctrl+C reaches it through us alone.
      detached: process.platform !== 'win32',
      env: { ...process.env, TMPDIR: temporary, TEMP: temporary },
      signal: ended,
    });
    let complaint = '';
    installer.stderr.on('data', (text: Buffer) => (complaint += String(text)));
    // It is told of the end that we ask for; "close" follows.
    installer.once('error', () => undefined);
    installer.once('close', (code) => {
      if (code === 0) return resolve();
      const reason = /^\w*Error: (.*)/m.exec(complaint)?.[1];
      reject(new Error(reason ?? `its installer ended with ${code}`));
    });
  });
}
