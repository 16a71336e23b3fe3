import { extractAll, extractFile, listPackage } from '@electron/asar';
import { startTestSite, type TestSite } from '@dev/site/testing';
import { createSignedInHome, type SignedInHome } from '@dev/profile/signed-in-home';
import { execFileSync } from 'node:child_process';
import { existsSync } from 'node:fs';
import { cp, mkdtemp, rm, stat } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import path from 'node:path';
import { afterAll, beforeAll, expect, it } from 'vitest';
import { pack } from '../scripts/pack';
import { distFolder } from '../scripts/paths';
import manifest from '../package.json';
import { makeElectronFolder } from './electron-folder';

let folder: string;
let resources: string;
let site: TestSite;
let home: SignedInHome;

beforeAll(async () => {
  folder = await mkdtemp(path.join(tmpdir(), 'packed-app-'));
  const output = path.join(folder, 'release');
  await pack({
    appFolder: path.join(distFolder, 'app'),
    output,
    electronFolder: await makeElectronFolder(folder),
    isFolderOnly: true,
  });
  resources = path.join(output, 'linux-unpacked/resources');
  site = await startTestSite();
  home = await createSignedInHome(site);
});

afterAll(async () => {
  await home?.remove();
  await site?.stop();
  await rm(folder, { recursive: true, force: true });
});

it('packs the app alone, with the programs of the system beside the archive', async () => {
  const archive = path.join(resources, 'app.asar');
  const files = listPackage(archive, { isPack: false });
  expect(files.filter((file) => /\.(map|ts|vue)$|\/(dev|tests|scripts)\//.test(file))).toEqual([]);
  expect((await stat(archive)).size).toBeLessThan(25 * 1024 * 1024);
  const native = 'node_modules/@paymoapp/active-window/build/Release/PaymoActiveWindow.node';
  const isInstalled = existsSync(path.join(distFolder, 'app', native));
  expect(existsSync(path.join(resources, 'app.asar.unpacked', native))).toBe(isInstalled);
});

it('carries the license of every package that it was built from', () => {
  const texts = String(extractFile(path.join(resources, 'app.asar'), 'LICENSES.txt'));
  const named = [...texts.matchAll(/^(\S+) \d\S+\n\n\S/gm)];
  // Of Vue there are only its parts.
  const { vue: _, ...dependencies } = manifest.dependencies;
  const expected = [...Object.keys(dependencies), '@vue/runtime-dom', 'tailwindcss'];
  expect(named.map(([, name]) => name)).toEqual(expect.arrayContaining(expected));
  const native = 'app.asar.unpacked/node_modules/@paymoapp/active-window';
  expect(existsSync(path.join(resources, native, 'LICENSE'))).toBe(
    existsSync(path.join(resources, native)),
  );
});

it.each([
  [{ DISPLAY: ':0' }, ['a b'], '--ozone-platform=x11 a b'],
  [{ DISPLAY: ':0' }, ['--ozone-platform=wayland'], '--ozone-platform=wayland'],
  [{ DISPLAY: '' }, [], ''],
])('is started under %o with %o', (display, given, passedOn) => {
  const program = path.join(resources, '../lumivane-desktop');
  const env = { ...process.env, ...display };
  expect(execFileSync(program, given, { env, encoding: 'utf8' }).trim()).toBe(passedOn);
});

it('starts from what was packed, as an installed app', async () => {
  const appFolder = path.join(folder, 'app');
  extractAll(path.join(resources, 'app.asar'), appFolder);
  await cp(path.join(resources, 'app.asar.unpacked'), appFolder, { recursive: true });
  const { app } = await home.launch({ appFolder, isPackaged: true });
  const page = await app.waitForWindow('tab-window');
  await page.getByRole('tab').first().waitFor();
});
