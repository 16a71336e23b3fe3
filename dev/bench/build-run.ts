import { build } from 'esbuild';
import path from 'node:path';
import { root } from '../../scripts/paths';

/**
 * Builds `dev/bench/<name>.ts` with what it uses of the main process, on the development desktop, and
 * answers its file. Run from its source, each small function would cost a multiple.
 */
export async function buildRun(name: string): Promise<string> {
  const runFile = path.join(root, 'node_modules/.cache/bench', `${name}.cjs`);
  await build({
    absWorkingDir: root,
    entryPoints: [`dev/bench/${name}.ts`],
    outfile: runFile,
    bundle: true,
    platform: 'node',
    format: 'cjs',
    alias: { electron: './dev/desktop/electron/index.ts' },
    external: ['playwright-core'],
  });
  return runFile;
}
