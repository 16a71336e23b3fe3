import { extractFile } from '@electron/asar';
import { mkdtemp, readFile, rm, writeFile } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import path from 'node:path';
import { afterAll, beforeAll, expect, it, vi } from 'vitest';
import type * as NativePackage from '../scripts/native-package';
import type * as Pack from '../scripts/pack';
import { makeElectronFolder } from './electron-folder';

let folder: string;
beforeAll(async () => {
  folder = await mkdtemp(path.join(tmpdir(), 'own-build-'));
});
afterAll(() => rm(folder, { recursive: true, force: true }));

/** The command as it is, but for what it downloads. */
vi.mock('../scripts/pack', async (original) => {
  const { pack } = await original<typeof Pack>();
  const electronFolder = await makeElectronFolder(folder);
  const packFolder: typeof pack = (packaging) =>
    pack({ ...packaging, electronFolder, isFolderOnly: true });
  return { pack: packFolder };
});
vi.mock('../scripts/native-package', async (original) => ({
  ...(await original<typeof NativePackage>()),
  requireNativePackage: () => undefined,
}));

it('packs the app for the hosts that LUMIVANE_BUILD names', async () => {
  const file = path.join(folder, 'build.json');
  const { BUILD_DEFAULTS } = await import('@common/build-config');
  const analytics = { ...BUILD_DEFAULTS.analytics, contentHost: 'https://content.owner.test' };
  const own = { serviceDomain: 'owner.test', feedStorage: 'https://feed.owner.test', analytics };
  await writeFile(file, JSON.stringify({ ...BUILD_DEFAULTS, ...own }));
  vi.stubEnv('LUMIVANE_BUILD', file);
  vi.stubEnv('LUMIVANE_DIST', path.join(folder, 'dist'));
  // What the command sets there ends with the test.
  vi.stubGlobal('LUMIVANE_BUILD', undefined);
  // The command loads them anew.
  vi.resetModules();
  await import('../scripts/package');

  const resources = path.join(folder, 'dist/release/linux-unpacked/resources');
  const feed = await readFile(path.join(resources, 'app-update.yml'), 'utf8');
  expect(feed).toContain('url: https://feed.owner.test\n');
  const read = (file: string) => String(extractFile(path.join(resources, 'app.asar'), file));
  const page = read('renderer/tab-window/index.html');
  const [, policy] = /Content-Security-Policy" content="([^"]*)/.exec(page) ?? [];
  expect(policy).toContain('https://content.owner.test https://data.analytics.example');
  expect(policy).toContain('https://*.owner.test https://*.eu.lumivane.example');
  const [pageScript = ''] = /assets\/shared-[\w-]+\.js/.exec(page) ?? [];
  for (const bundle of ['main/index.cjs', `renderer/${pageScript}`]) {
    expect(read(bundle).includes('https://feed.owner.test'), bundle).toBe(true);
  }
  // It builds the whole app, for which a busy machine needs minutes.
}, 600_000);
