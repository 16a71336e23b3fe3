import { buildDesktop } from '@dev/desktop/build';
import { build as bundle, type BuildOptions } from 'esbuild';
import { cp, mkdir, readdir, realpath, rm, writeFile } from 'node:fs/promises';
import { existsSync, readFileSync } from 'node:fs';
import path from 'node:path';
import { build as buildPages, type Rolldown } from 'vite';
import pagesConfig, { pages } from '../vite.config';
import { writeLicenses } from './licenses';
import { copyNativePackage, NATIVE_PACKAGE } from './native-package';
import { distFolder, root } from './paths';

/** The values that Node itself builds with. */
const define = { 'globalThis.LUMIVANE_BUILD': JSON.stringify(globalThis.LUMIVANE_BUILD ?? '{}') };

const common: BuildOptions = {
  absWorkingDir: root,
  bundle: true,
  platform: 'node',
  format: 'cjs',
  target: 'node20',
  sourcemap: 'linked',
  logLevel: 'warning',
  define,
  tsconfig: path.join(root, 'tsconfig.json'),
};

/** Large pages open faster when they share no files with others. */
const OWN_FILES = ['index', 'time-assistant-window', 'settings-window'];

const allPages = Object.entries(pages());
const pageGroups = [
  allPages.filter(([name]) => !OWN_FILES.includes(name)),
  ...OWN_FILES.map((own) => allPages.filter(([name]) => name === own)),
];

/** Builds the app as it ships, and the development desktop beside it. */
export async function buildApp({ outFolder = distFolder } = {}): Promise<void> {
  const appFolder = path.join(outFolder, 'app');
  await removeBuild(outFolder);
  await mkdir(appFolder, { recursive: true });
  const bundled = Promise.all([
    bundleForApp({
      entryPoints: ['main/index.ts'],
      outfile: path.join(appFolder, 'main/index.cjs'),
      external: ['electron'],
    }),
    bundleForApp({
      entryPoints: ['main/time-assistant/capture/foreground/watch-process.ts'],
      outfile: path.join(appFolder, 'main/window-watch.cjs'),
      external: [NATIVE_PACKAGE],
    }),
    bundleForApp({
      entryPoints: ['preload/page.ts', 'preload/tab-window.ts'],
      outdir: path.join(appFolder, 'preload'),
      outExtension: { '.js': '.cjs' },
      external: ['electron'],
    }),
    ...pageGroups.map((group) => buildPagesOf(appFolder, Object.fromEntries(group))),
  ]);
  await Promise.all([
    bundled.then((files) => writeLicenses(appFolder, files.flat())),
    copyNativePackage(appFolder),
    buildDesktop(path.join(outFolder, 'dev'), common),
    bundle({
      ...common,
      entryPoints: ['dev/electron/before-app.ts'],
      outfile: path.join(outFolder, 'dev/before-app.cjs'),
      external: ['electron'],
    }),
    copyAssets(appFolder),
    writeManifest(appFolder),
  ]);
}

/** All that stands beside a build: its installers, and what macOS notes of a folder that was looked at. */
const OWN_NAMES = ['app', 'dev', 'release', '.DS_Store'];

/** Somebody's home or the checkout may be named by mistake, and would be gone. */
async function removeBuild(folder: string): Promise<void> {
  const held = existsSync(folder) ? await readdir(folder) : [];
  const isBuild = held.every((name) => OWN_NAMES.includes(name));
  // The checkout may have such a name itself.
  if (!isBuild || (held.length > 0 && (await wayTo(root)).startsWith(await wayTo(folder)))) {
    throw new Error(`${folder} holds other things than a build: name a folder of its own for it.`);
  }
  await rm(folder, { recursive: true, force: true });
}

/** The same one, whichever links lead there. */
const wayTo = async (folder: string): Promise<string> => (await realpath(folder)) + path.sep;

/** Answers the files that it has put together, as the next one does. */
async function bundleForApp(options: BuildOptions): Promise<string[]> {
  const { metafile } = await bundle({ ...common, ...options, metafile: true });
  return Object.keys(metafile.inputs);
}

async function buildPagesOf(appFolder: string, input: Record<string, string>): Promise<string[]> {
  const { build } = pagesConfig;
  const { output } = (await buildPages({
    ...pagesConfig,
    define,
    configFile: false,
    logLevel: 'warn',
    build: {
      ...build,
      outDir: path.join(appFolder, 'renderer'),
      rolldownOptions: { ...build?.rolldownOptions, input },
      // It warns of long downloads; these files are read from the disk.
      chunkSizeWarningLimit: Infinity,
    },
    // One build that doesn't watch answers this.
  })) as Rolldown.RolldownOutput;
  return output.flatMap((file) => (file.type === 'chunk' ? file.moduleIds : []));
}

async function copyAssets(appFolder: string): Promise<void> {
  const assets = path.join(root, 'assets');
  if (existsSync(assets)) await cp(assets, path.join(appFolder, 'assets'), { recursive: true });
}

async function writeManifest(appFolder: string): Promise<void> {
  const source = JSON.parse(readFileSync(path.join(root, 'package.json'), 'utf8')) as Record<
    string,
    unknown
  >;
  const { name, productName, version } = source;
  const manifest = { name, productName, version, main: 'main/index.cjs' };
  await writeFile(path.join(appFolder, 'package.json'), JSON.stringify(manifest, null, 2));
}
