import type { LaunchOptions } from '@dev/desktop/driver';
import { createSignedInHome, type SignedInHome } from '@dev/profile/signed-in-home';
import { startTestSite, type TestSite } from '@dev/site/testing';
import { mkdirSync, readdirSync, readFileSync, statSync, writeFileSync } from 'node:fs';
import { mkdtemp, rm } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import path from 'node:path';
import { afterAll, beforeAll, expect, it } from 'vitest';
import { installApp } from './installed-app';

let folder: string;
let site: TestSite;
let home: SignedInHome;
let installed: string;
let launch: LaunchOptions;

beforeAll(async () => {
  folder = await mkdtemp(path.join(tmpdir(), 'updates-'));
  site = await startTestSite();
  home = await createSignedInHome(site);
  launch = installApp(folder);
  mkdirSync(path.join(folder, 'Apps'));
  installed = path.join(folder, 'Apps/Lumivane.AppImage');
  writeFileSync(installed, 'the old version');
});

afterAll(async () => {
  await home?.remove();
  await site?.stop();
  await rm(folder, { recursive: true, force: true });
});

/** On its way, a download can end early or arrive as something else. */
const DAMAGES = [{ cutBodyAt: 1_000_000 }, { answer: { body: 'somebody else’s program' } }];

it('offers an update, and puts in place of the app only what arrived whole', async () => {
  const environment = { ...launch.environment, APPIMAGE: installed };
  const { app } = await home.launch({ ...launch, environment });
  const update = await app.waitForWindow('update-window');
  await update.getByText('v3.2.0').waitFor();
  await update.getByText('Drop a task on the Timer window').waitFor();

  await update.getByRole('button', { name: 'Update now' }).click();
  await update.getByText(/% · installs when you quit/).waitFor();
  await update.getByRole('button', { name: 'Cancel download' }).click();
  await update.getByText('Download cancelled. Nothing was installed.').waitFor();

  for (const fault of DAMAGES) {
    await site.control.fault({ path: '/desktop/*.AppImage', fault });
    await update.getByRole('button', { name: 'Update now' }).click();
    await update.getByText('Update failed').waitFor();
    await site.control.clearFaults();
    await update.getByRole('button', { name: 'Retry' }).click();
  }
  expect(readFileSync(installed, 'utf8')).toBe('the old version');

  await update.getByRole('button', { name: 'Update now' }).click();
  expect(await app.exit()).toBe(0);
  expect(statSync(installed).size).toBe(24_000_000);
  expect(statSync(installed).mode & 0o111).toBe(0o111);
  expect(readdirSync(path.dirname(installed))).toEqual(['Lumivane.AppImage']);
});
