import { build } from 'esbuild';
import type { BuildOptions } from 'esbuild';
import { copyFile, mkdir } from 'node:fs/promises';
import path from 'node:path';
import { fileURLToPath } from 'node:url';

const own = (file: string): string => fileURLToPath(new URL(file, import.meta.url));

/** Puts `desktop.cjs`, which runs an app, into a folder, and beside it the view that it serves. */
export async function buildDesktop(folder: string, options: BuildOptions = {}): Promise<void> {
  const view = path.join(folder, 'view');
  await mkdir(view, { recursive: true });
  await Promise.all([
    build({
      ...options,
      entryPoints: [own('run.ts')],
      outfile: path.join(folder, 'desktop.cjs'),
      bundle: true,
      platform: 'node',
      format: 'cjs',
      external: ['electron'],
    }),
    build({
      entryPoints: [own('view/main.ts')],
      outfile: path.join(view, 'view.js'),
      bundle: true,
      format: 'esm',
      target: 'chrome120',
      logLevel: 'warning',
    }),
    ...['index.html', 'view.css'].map((file) =>
      copyFile(own(`view/${file}`), path.join(view, file)),
    ),
  ]);
}
