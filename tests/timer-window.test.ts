import type { PageBridge } from '@common/bridge/page-bridge';
import { DEFAULT_SHORTCUTS } from '@common/settings/shortcuts';
import { launchDesktop, type Desktop } from '@dev/desktop/driver';
import { createSignedInHome, type SignedInHome } from '@dev/profile/signed-in-home';
import { ACME, startTestSite, type TestSite } from '@dev/site/testing';
import type { Page } from 'playwright-core';
import { expect, it } from 'vitest';
import { shareApp } from './share-app';

/** In the pages, where the functions given to `evaluate` run. */
declare const window: { desktop: PageBridge };

let site: TestSite;
let home: SignedInHome;
let app: Desktop;
let timer: Page;

shareApp(
  async () => {
    site = await startTestSite();
    home = await createSignedInHome(site, { installations: 2 });
    await openTimer();
  },
  async () => {
    await home?.remove();
    await site?.stop();
  },
);

async function openTimer(): Promise<void> {
  ({ app } = await home.launch());
  await app.pressShortcut(DEFAULT_SHORTCUTS.SHOW_TIMER_WINDOW);
  timer = await app.waitForWindow('index');
  await timer.getByRole('timer').waitFor({ state: 'attached' });
}

const soon = <Value>(read: () => Value) => expect.poll(read, { timeout: 15_000 });
const button = (name: string | RegExp) => timer.getByRole('button', { name, exact: true });
const runningRow = () => timer.locator('.timer-row.running');
const isSelected = (name: string) =>
  timer.getByRole('row', { name, selected: true }).waitFor({ state: 'attached' });
const isStoredAsSmall = () =>
  timer.evaluate(async () => (await window.desktop.dbGetSettings())?.compactMode);
const size = async () => {
  const bounds = (await app.window('index'))?.bounds;
  return bounds && [bounds.width, bounds.height];
};

/** Large above the list, for the selected timer. */
async function secondsShown(): Promise<number> {
  const text = (await timer.getByRole('timer').textContent()) ?? '';
  return text.split(':').reduce((sum, part) => 60 * sum + Number(part), 0);
}

it('keeps the time of a timer that was made by the keyboard when the app quits', async () => {
  await soon(() => runningRow().count()).toBe(1);
  await timer.keyboard.press('Control+N');
  await timer.keyboard.type('Call the printer');
  await timer.getByLabel('Start this timer now').check();
  await timer.keyboard.press('Control+Enter');
  await soon(() => runningRow().textContent()).toContain('Call the printer');
  await isSelected('Call the printer');
  await soon(secondsShown).toBeGreaterThanOrEqual(2);
  const before = await secondsShown();
  expect(await app.quit()).toBe(0);

  await openTimer();
  const row = timer.locator('.timer-row', { hasText: 'Call the printer' });
  await row.click();
  await isSelected('Call the printer');
  await soon(secondsShown).toBeGreaterThanOrEqual(before);
});

it('is followed by the web app in a tab that stays open', async () => {
  const tab = await app.waitForPage(`https://${ACME}/`);
  const row = timer.locator('.timer-row', { hasText: 'Plan the week' });
  await row.getByRole('button', { name: 'Start timer' }).click();
  await tab.getByRole('banner').getByText('Plan the week').waitFor();
});

it('is a small panel when asked, also after it was closed', async () => {
  const full = await size();
  await timer.keyboard.press('Control+Shift+M');
  await soon(size).toEqual([205, 130]);
  // The setting follows the window.
  await soon(isStoredAsSmall).toBe(true);
  expect(await app.quit()).toBe(0);

  await openTimer();
  await soon(size).toEqual([205, 130]);
  await app.click('index', button('Exit compact mode'));
  await soon(size).toEqual(full);
});

it('opens as it was left, also when its keys are pressed twice', async () => {
  await soon(isStoredAsSmall).toBe(false);
  await app.controls.resizeWindow((await app.window('index'))?.id ?? 0, 900, 700);
  expect(await app.quit()).toBe(0);
  ({ app } = await home.launch());
  const keys = DEFAULT_SHORTCUTS.SHOW_TIMER_WINDOW;
  await Promise.all([app.pressShortcut(keys), app.pressShortcut(keys)]);
  timer = await app.waitForWindow('index');
  await soon(size).toEqual([900, 700]);
});

it('goes on with another account, and rests while nobody sees it', async () => {
  await button(/^Account/).click();
  await timer.getByRole('menuitem', { name: /Beta/ }).click();
  await soon(() => timer.locator('header').textContent()).toContain('Beta');
  await soon(() => timer.locator('.timer-row', { hasText: 'Call the printer' }).count()).toBe(0);

  await soon(() => runningRow().count()).toBe(1);
  await button('Close').click();
  await soon(() => timer.evaluate(() => document.hidden)).toBe(true);
  await app.pressShortcut(DEFAULT_SHORTCUTS.SHOW_TIMER_WINDOW);
  await soon(() => timer.evaluate(() => document.hidden)).toBe(false);
});

it('counts on after its page has crashed', async () => {
  const name = 'Call the printer';
  const macHome = await createSignedInHome(site, {
    documents: ([account]) => [
      { _id: 's', type: 'settings', appMode: 'timer', showTrayTime: true },
      { _id: 't', type: 'timer', name, time: 0, uuid: account?.uuid },
    ],
  });
  try {
    const mac = await launchDesktop({ ...macHome.options, platform: 'darwin' });
    const row = (await mac.waitForWindow('index')).locator('.timer-row', { hasText: name });
    await row.getByRole('button', { name: 'Start timer' }).click();
    // Only the app itself can look into a page that takes a crashed one's place.
    const showsMoreThan = (time: string) => async () => {
      const shown = (await mac.tray.read())[0]?.title ?? '';
      // Until it runs, those of the service show, which have had five minutes and more.
      return shown > time && shown < ' 00:05' && shown;
    };
    const before = await mac.waitFor('the second second', showsMoreThan(' 00:00:01'));
    await mac.controls.crashPage((await mac.window('index'))?.webContentsId ?? 0);
    await mac.waitFor('the time to go on', showsMoreThan(before));
    await mac.kill();
  } finally {
    await macHome.remove();
  }
});
