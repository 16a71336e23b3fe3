import type { AccountRecord } from '@common/accounts/records';
import type { TabWindowBridge } from '@common/bridge/tab-window-bridge';
import type { Desktop } from '@dev/desktop/driver';
import { writeSavedTabs } from '@dev/profile/saved-tabs';
import { ACME, BETA, startTestSite, type TestSite } from '@dev/site/testing';
import type { Page } from 'playwright-core';
import { afterAll, afterEach, beforeAll, beforeEach, expect, it } from 'vitest';
import { createSignedInHome, type SignedInHome } from '@dev/profile/signed-in-home';

/** In the strip's page, where the functions given to `evaluate` run. */
declare const window: { desktop: TabWindowBridge; told: [channel: string, payload: object][] };

const PEOPLE = `https://${ACME}/app/people`;
const PINNED = `https://${ACME}/app/projects`;

let site: TestSite;
let home: SignedInHome;
let app: Desktop;
let strip: Page;

beforeAll(async () => {
  site = await startTestSite();
});
afterAll(() => site.stop());

beforeEach(async () => {
  home = await createSignedInHome(site, { installations: 2 });
  const tabs = [
    { id: 'people', url: PEOPLE },
    { id: 'pinned', url: PINNED, pinned: true as const },
  ];
  writeSavedTabs(home.folder, home.accounts[0], { tabs, activeTabId: 'people' });
  ({ app, strip } = await home.launch());
  // The strip asked for it, so it listens.
  await (await app.waitForWindow(PEOPLE)).waitForURL(PEOPLE);
  await strip.evaluate(() => {
    window.told = [];
    const noted = ['tab-load-failed', 'tab-crashed', 'tab-unresponsive', 'tab-responsive'] as const;
    for (const channel of noted) {
      window.desktop.channels.on(channel, (_sender, payload) => {
        window.told.push([channel, payload]);
      });
    }
  });
});
afterEach(async () => {
  await site.control.clearFaults();
  await home.remove();
});

const told = (channel: string): Promise<object | undefined> =>
  strip.evaluate((name) => window.told.find(([one]) => one === name)?.[1], channel);

const viewOf = async (url: string) =>
  (await app.window('tab-window'))?.views.find((view) => view.url === url);

const isShown = async (url: string): Promise<boolean> => (await viewOf(url))?.visible === true;

const choose = (tabId: string): Promise<void> =>
  strip.evaluate((id) => window.desktop.channels.send('tab-switch', { tabId: id }), tabId);

/** Chooses the tab until its page is in front: a restore may still choose another. */
async function showTab(tabId: string, url: string): Promise<Page> {
  const page = await app.waitFor(`the tab "${tabId}"`, async () => {
    await choose(tabId);
    return (await isShown(url)) && app.page(url);
  });
  await page.waitForURL(url);
  return page;
}

it('brings a page back that could not be loaded, crashed or hangs', async () => {
  const request = { host: ACME, path: '/app/projects' };
  const fault = await site.control.fault({ ...request, fault: { instead: 'close' } });
  await app.click('tab-window', strip.getByRole('tab', { name: 'pinned' }));
  await app.waitFor('the error card', () => told('tab-load-failed'));
  expect(await isShown(PINNED)).toBe(false);
  await fault.remove();

  const { webContentsId = 0 } = (await viewOf(PINNED)) ?? {};
  const comesBackAfter = async (action: () => Promise<void>): Promise<void> => {
    await site.control.clearRequests();
    await action();
    await site.control.waitForRequests(request);
    await app.waitFor('the page', async () => {
      const view = await viewOf(PINNED);
      return view?.visible && !view.isLoading;
    });
  };
  /** The button of the error card. */
  const reload = (): Promise<void> =>
    strip.evaluate(() => window.desktop.channels.send('tab-recover', { tabId: 'pinned' }));
  // The card has the keyboard: its page can't be seen.
  await strip.getByRole('alert').locator('button:focus').waitFor();
  await app.waitFor('the keyboard', async () => (await app.keyboardPage()) === 'tab-window');
  await comesBackAfter(() => app.press('tab-window', 'Enter'));

  await app.controls.hangPage(webContentsId);
  await app.waitFor('the word of the hang', () => told('tab-unresponsive'));
  await comesBackAfter(reload);
  expect(await told('tab-responsive')).toBeDefined();

  await comesBackAfter(() => app.controls.crashPage(webContentsId));
  expect(await told('tab-crashed')).toBeUndefined();
  await app.controls.crashPage(webContentsId);
  await app.waitFor('the crash card', () => told('tab-crashed'));
  expect(await isShown(PINNED)).toBe(false);
  await comesBackAfter(reload);
});

it('closes the tab of a page that closes itself, and begins Home anew', async () => {
  const homeUrl = `https://${ACME}/`;
  const first = await showTab('home', homeUrl);
  await first.close();
  await app.waitFor('a new Home', async () => (await isShown(homeUrl)) && app.page(homeUrl));

  const pinned = await showTab('pinned', PINNED);
  await pinned.close();
  await app.waitFor('the end of the tab', async () => (await strip.getByRole('tab').count()) === 2);
});

/** The person chooses these accounts, one quickly after the other. */
async function chooseAccounts(...chosen: (AccountRecord | undefined)[]): Promise<void> {
  const changes = chosen.flatMap((account) => {
    if (!account) return [];
    const { url, name: accountName } = account.account.installation;
    return [{ accountUuid: account.uuid, accountName, url, brandingColor: null }];
  });
  await strip.evaluate((given) => given.forEach(window.desktop.sendAccountChanged), changes);
}

it('keeps pinned pages through changes of account, of which the last counts', async () => {
  const [acme, beta] = home.accounts;
  const pinned = await showTab('pinned', PINNED);
  await pinned.evaluate(() => (document.body.dataset.draft = 'half a sentence'));
  const people = await showTab('people', PEOPLE);

  await chooseAccounts(beta, acme, beta);
  await app.waitForWindow(`https://${BETA}/`);
  expect(people.isClosed()).toBe(true);
  expect(await showTab('pinned', PINNED)).toBe(pinned);
  expect(await pinned.evaluate(() => document.body.dataset.draft)).toBe('half a sentence');
});

it('finds an account’s tabs on the pages where it left them', async () => {
  const [acme, beta] = home.accounts;
  const people = await showTab('people', PEOPLE);
  await people.evaluate(() => location.assign('/app/time'));
  await people.waitForURL('**/app/time');
  await chooseAccounts(beta);
  await app.waitForWindow(`https://${BETA}/`);
  await chooseAccounts(acme);
  await app.waitForWindow(`https://${ACME}/app/time`);
});
