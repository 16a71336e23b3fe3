import { build } from 'esbuild';
import { mkdir, readFile, rm, symlink, writeFile } from 'node:fs/promises';
import path from 'node:path';
import { distFolder, root } from '../../scripts/paths';

const BRIDGES = ['preload/page.cjs', 'preload/tab-window.cjs'];

/** The built app with `dev/bench/<program>.ts` as its main program; answers its folder. */
export async function buildMeasuringApp(
  program: string,
  { pageScript = '' } = {},
): Promise<string> {
  const folder = path.join(root, 'node_modules/.cache', `bench-${program}`);
  await rm(folder, { recursive: true, force: true });
  await mkdir(path.join(folder, 'preload'), { recursive: true });
  for (const shared of ['renderer', 'assets']) {
    await symlink(path.join(distFolder, 'app', shared), path.join(folder, shared));
  }
  for (const file of BRIDGES) {
    const bridge = await readFile(path.join(distFolder, 'app', file), 'utf8');
    // It runs in every page of the app before the page's own scripts.
    await writeFile(path.join(folder, file), `${pageScript}\n${bridge}`);
  }
  await build({
    absWorkingDir: root,
    entryPoints: [`dev/bench/${program}.ts`],
    outfile: path.join(folder, 'main.cjs'),
    bundle: true,
    platform: 'node',
    format: 'cjs',
    external: ['electron'],
  });
  // The name leads to the profile.
  const manifest = { productName: 'Lumivane Desktop', version: '1.0.0', main: 'main.cjs' };
  await writeFile(path.join(folder, 'package.json'), JSON.stringify(manifest));
  return folder;
}
