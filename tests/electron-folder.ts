import { chmod, mkdir, writeFile } from 'node:fs/promises';
import path from 'node:path';

/** Has the form of Electron's folder, whose program the packing only copies. */
export async function makeElectronFolder(parent: string): Promise<string> {
  const electron = path.join(parent, 'electron');
  await mkdir(path.join(electron, 'resources'), { recursive: true });
  await writeFile(path.join(electron, 'electron'), '#!/bin/sh\necho "$@"\n');
  await chmod(path.join(electron, 'electron'), 0o755);
  for (const name of ['version', 'LICENSE', 'LICENSES.chromium.html']) {
    await writeFile(path.join(electron, name), '');
  }
  return electron;
}
