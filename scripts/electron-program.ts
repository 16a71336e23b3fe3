import { existsSync, readFileSync } from 'node:fs';
import path from 'node:path';
import { root } from './paths';

/**
 * Electron's program, where it was downloaded and has a display to show windows on. Asking the
 * `electron` package for it would start the download.
 */
export function findElectron(environment = process.env): string | undefined {
  const hasDisplay =
    process.platform !== 'linux' || Boolean(environment.DISPLAY ?? environment.WAYLAND_DISPLAY);
  const folder = path.join(root, 'node_modules/electron');
  const nameFile = path.join(folder, 'path.txt');
  if (!hasDisplay || !existsSync(nameFile)) return undefined;
  const program = path.join(folder, 'dist', readFileSync(nameFile, 'utf8').trim());
  return existsSync(program) ? program : undefined;
}
