import { build as bundle, type BuildOptions } from 'esbuild';
import { cp, mkdir, rm, writeFile } from 'node:fs/promises';
import { existsSync, readFileSync } from 'node:fs';
import path from 'node:path';
import { build as buildPages } from 'vite';
import { appFolder, root, runnerFile } from './paths';

const common: BuildOptions = {
  absWorkingDir: root,
  bundle: true,
  platform: 'node',
  format: 'cjs',
  target: 'node20',
  sourcemap: 'linked',
  logLevel: 'warning',
  tsconfig: path.join(root, 'tsconfig.json'),
};

/** Builds the app as it ships, and the runner of the development desktop beside it. */
export async function buildApp(): Promise<void> {
  await rm(path.join(root, 'dist'), { recursive: true, force: true });
  await mkdir(appFolder, { recursive: true });
  await Promise.all([
    bundle({
      ...common,
      entryPoints: ['main/index.ts'],
      outfile: path.join(appFolder, 'main/index.cjs'),
      external: ['electron', '@paymoapp/active-window'],
    }),
    bundle({
      ...common,
      entryPoints: ['preload/page.ts', 'preload/tab-window.ts'],
      outdir: path.join(appFolder, 'preload'),
      outExtension: { '.js': '.cjs' },
      external: ['electron'],
    }),
    bundle({
      ...common,
      entryPoints: ['dev/desktop/run.ts'],
      outfile: runnerFile,
      external: ['playwright-core', 'electron'],
    }),
    buildPages({ configFile: path.join(root, 'vite.config.ts'), logLevel: 'warn' }),
    copyAssets(),
    writeManifest(),
  ]);
}

async function copyAssets(): Promise<void> {
  const assets = path.join(root, 'assets');
  if (existsSync(assets)) await cp(assets, path.join(appFolder, 'assets'), { recursive: true });
}

async function writeManifest(): Promise<void> {
  const source = JSON.parse(readFileSync(path.join(root, 'package.json'), 'utf8')) as Record<
    string,
    unknown
  >;
  const { name, productName, version } = source;
  const manifest = { name, productName, version, main: 'main/index.cjs' };
  await writeFile(path.join(appFolder, 'package.json'), JSON.stringify(manifest, null, 2));
}
