import { mkdtemp, rm } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import path from 'node:path';
import { fileURLToPath } from 'node:url';
import { build, preview, type Plugin } from 'vite';
import type { TestProject } from 'vitest/node';

const configFile = fileURLToPath(new URL('vite.config.ts', import.meta.url));

/**
 * Vitest calls this once for a run. All browser tests share one gallery, which is built when the first of
 * them opens it: a page of some files loads in a fraction of the time that its sources take.
 */
export default async function serveBuiltGallery(
  project: TestProject,
): Promise<() => Promise<void>> {
  const outDir = await mkdtemp(path.join(tmpdir(), 'gallery-'));
  let built: Promise<unknown> | undefined;
  project.onTestsRerun(() => void (built = undefined));
  const buildFirst: Plugin = {
    name: 'build-first',
    configurePreviewServer({ middlewares }) {
      middlewares.use((_request, _response, next) => {
        built ??= build({ configFile, logLevel: 'error', build: { outDir, emptyOutDir: true } });
        built.then(() => next(), next);
      });
    },
  };
  const server = await preview({
    configFile,
    logLevel: 'error',
    plugins: [buildFirst],
    build: { outDir },
    preview: { host: '127.0.0.1', port: 0 },
  });
  // The processes of the tests inherit it.
  process.env.LUMIVANE_GALLERY = server.resolvedUrls?.local[0];
  return async () => {
    await server.close();
    await rm(outDir, { recursive: true });
  };
}
