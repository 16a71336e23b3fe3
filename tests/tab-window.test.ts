import type { Desktop } from '@dev/desktop/driver';
import { ACME, startTestSite, type TestSite } from '@dev/site/testing';
import type { Page } from 'playwright-core';
import { expect, it } from 'vitest';
import { createSignedInHome, type SignedInHome } from '@dev/profile/signed-in-home';
import { shareApp } from './share-app';

const STRIP_HEIGHT = 50;

let site: TestSite;
let home: SignedInHome;
let app: Desktop;
let page: Page;
let windowId: number;

shareApp(
  async () => {
    site = await startTestSite();
    home = await createSignedInHome(site);
    ({ app } = await home.launch());
    page = await app.waitForPage(`https://${ACME}/`);
    windowId = (await app.window('tab-window'))?.id ?? 0;
  },
  async () => {
    await home?.remove();
    await site?.stop();
  },
);

const tabView = async () =>
  (await app.window('tab-window'))?.views.find(({ url }) => url.startsWith(`https://${ACME}/`));

it('opens maximised the first time, with the page of the tab below the strip', async () => {
  const window = await app.waitFor('the window to take the title of its tab', async () => {
    const found = await app.window('tab-window');
    return found?.title.includes(' - Lumivane Desktop') && found;
  });
  const { width, height } = window.bounds;
  expect(window.maximized).toBe(true);
  expect((await tabView())?.bounds).toEqual({
    x: 0,
    y: STRIP_HEIGHT,
    width,
    height: height - STRIP_HEIGHT,
  });

  await app.controls.gestureWindow(windowId, 'unmaximize');
  expect((await app.window('tab-window'))?.bounds).toMatchObject({ width: 1200, height: 800 });
  await app.controls.resizeWindow(windowId, 900, 640);
  const bounds = { x: 0, y: STRIP_HEIGHT, width: 900, height: 640 - STRIP_HEIGHT };
  expect((await tabView())?.bounds).toEqual(bounds);
});

/** What the page has been told since about being seen. */
async function watchVisibility(): Promise<() => Promise<string[]>> {
  await page.evaluate(() => {
    const changes: string[] = [];
    Object.assign(window, { changes });
    document.addEventListener('visibilitychange', () => changes.push(document.visibilityState));
  });
  return () => page.evaluate(() => Reflect.get(window, 'changes') as string[]);
}

it('tells the page of the active tab whether anybody sees it', async () => {
  const changes = await watchVisibility();
  await app.controls.gestureWindow(windowId, 'minimize');
  await app.waitFor('the page to be hidden', async () => (await changes()).includes('hidden'));
  expect(await page.evaluate(() => document.hidden)).toBe(true);
  await app.controls.gestureWindow(windowId, 'restore');
  await app.waitFor('the page to be seen', async () => (await changes()).includes('visible'));
  expect(await page.evaluate(() => document.hidden)).toBe(false);
});

it('shows the same page again when the strip’s own page has crashed', async () => {
  const changes = await watchVisibility();
  await app.controls.crashPage((await app.window('tab-window'))?.webContentsId ?? 0);
  // The new strip names its tabs anew; the page takes part and stays.
  await app.waitFor('the tab to be active again', async () => {
    const told = await changes();
    return told.includes('hidden') && told.at(-1) === 'visible';
  });
  expect((await tabView())?.bounds).toMatchObject({ x: 0, y: STRIP_HEIGHT });
});
