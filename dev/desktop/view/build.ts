import { build } from 'esbuild';
import { copyFile, mkdir } from 'node:fs/promises';
import path from 'node:path';

/** Builds the view's page into a folder for the control server to serve. */
export async function buildView(sourceFolder: string, folder: string): Promise<void> {
  await mkdir(folder, { recursive: true });
  await build({
    entryPoints: [path.join(sourceFolder, 'main.ts')],
    outfile: path.join(folder, 'view.js'),
    bundle: true,
    format: 'esm',
    target: 'chrome120',
    logLevel: 'warning',
  });
  for (const file of ['index.html', 'view.css']) {
    await copyFile(path.join(sourceFolder, file), path.join(folder, file));
  }
}
