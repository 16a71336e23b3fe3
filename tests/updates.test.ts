import type { PageBridge } from '@common/bridge/page-bridge';
import type { LaunchOptions } from '@dev/desktop/driver';
import { createSignedInHome, type SignedInHome } from '@dev/profile/signed-in-home';
import { startTestSite, type TestSite } from '@dev/site/testing';
import { mkdirSync, readdirSync, statSync, writeFileSync } from 'node:fs';
import { mkdtemp, rm } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import path from 'node:path';
import { expect, it } from 'vitest';
import { installApp } from './installed-app';
import { answerPrompt } from './prompts';
import { shareApp } from './share-app';

/** In the pages, where the functions given to `evaluate` run. */
declare const window: { desktop: PageBridge };

let folder: string;
let site: TestSite;
let home: SignedInHome;
let installed: string;
let launch: LaunchOptions;

shareApp(
  async () => {
    folder = await mkdtemp(path.join(tmpdir(), 'updates-'));
    site = await startTestSite();
    home = await createSignedInHome(site);
    launch = installApp(folder);
    mkdirSync(path.join(folder, 'Apps'));
    installed = path.join(folder, 'Apps/Lumivane.AppImage');
    writeFileSync(installed, 'the old version');
  },
  async () => {
    await home?.remove();
    await site?.stop();
    await rm(folder, { recursive: true, force: true });
  },
);

/** On its way, a download can end early or arrive as something else. */
const DAMAGES = [{ cutBodyAt: 1_000_000 }, { answer: { body: 'somebody else’s program' } }];

/** Each test downloads anew: what an earlier one has left in its cache would be taken at once. */
const start = async (cache: string) => {
  const environment = { XDG_CACHE_HOME: path.join(folder, cache), APPIMAGE: installed };
  const { app } = await home.launch({ ...launch, environment });
  const { id } = (await app.window('tab-window')) ?? { id: 0 };
  // Whoever is in another app gets a sign, and keeps the keyboard there.
  await app.controls.focusOtherApp();
  await app.waitFor('a sign', async () => (await app.window('tab-window'))?.flashing);
  expect(await app.window('update-window')).toBeUndefined();
  await app.controls.gestureWindow(id, 'focus');
  const update = await app.waitForWindow('update-window');
  await update.getByText('v3.2.0').waitFor();
  return { app, update };
};

it('installs no update that was cancelled when all of it had arrived', async () => {
  const { app, update } = await start('cache');
  await update.evaluate(() => {
    new MutationObserver(() => {
      if (!document.body.textContent?.includes('100%')) return;
      const buttons = [...document.querySelectorAll('button')];
      buttons.find(({ textContent }) => textContent?.trim() === 'Cancel download')?.click();
    }).observe(document.body, { characterData: true, childList: true, subtree: true });
  });
  await update.getByRole('button', { name: 'Update now' }).click();
  await update.getByText('Download cancelled. Nothing was installed.').waitFor();
  expect(await app.quit()).toBe(0);
  expect(readdirSync(path.dirname(installed))).toEqual(['Lumivane.AppImage']);
  expect(statSync(installed).size).toBe('the old version'.length);
});

it('offers an update, and puts in place of the app only what arrived whole', async () => {
  const { app, update } = await start('next-cache');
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
  expect(statSync(installed).size).toBe('the old version'.length);

  await update.getByRole('button', { name: 'Update now' }).click();
  await update.getByText('Restarting…').waitFor();
  // The restart waits for a pause in the typing, and whoever closes its window puts it off.
  await app.press('update-window', 'End');
  await update.evaluate(() => void window.desktop.installUpdate().catch(() => undefined));
  await app.press('update-window', 'Escape');
  // The question of a link from outside waits for the same pause.
  const link = 'lumivane://document-editor/edit?host=elsewhere.lumivane.example&file=1';
  await app.controls.secondLaunch(['app', link]);
  await answerPrompt(app, /^Sign in to elsewhere/, 'Cancel');

  await app.pressShortcut('CommandOrControl+Alt+N');
  const notepad = await app.waitForWindow('notepad-window');
  await notepad.evaluate(() => window.desktop.openUpdateWindow());
  const nextUpdate = await app.waitForWindow('update-window');
  await nextUpdate.getByRole('button', { name: 'Update now' }).click();
  expect(await app.exit()).toBe(0);
  expect(statSync(installed).size).toBe(24_000_000);
  expect(statSync(installed).mode & 0o111).toBe(0o111);
  await expect
    .poll(() => readdirSync(path.dirname(installed)))
    .toEqual(['Lumivane.AppImage', 'Lumivane.AppImage.started']);
});
