import type { Desktop } from '@dev/desktop/driver';
import { ACME, BETA, startTestSite, type TestSite } from '@dev/site/testing';
import type { Locator, Page } from 'playwright-core';
import { afterAll, beforeAll, expect, it } from 'vitest';
import { createSignedInHome, type SignedInHome } from '@dev/profile/signed-in-home';
import { answerPrompt } from './prompts';

const HOME = `https://${ACME}/`;
const TIME = `${HOME}app/time`;
const PROJECTS = `${HOME}app/projects`;

let site: TestSite;
let home: SignedInHome;
let app: Desktop;
let strip: Page;

beforeAll(async () => {
  site = await startTestSite();
  home = await createSignedInHome(site, { installations: 2 });
  ({ app, strip } = await home.launch());
});
afterAll(async () => {
  await home?.remove();
  await site?.stop();
});

const tab = (name: string): Locator => strip.getByRole('tab', { name });
/** Waits until the strip holds these tabs, and the page of one of them is shown below it. */
const until = (tabs: string[], shown: string): Promise<void> =>
  expect
    .poll(async () => ({
      tabs: await strip.getByRole('tab').allInnerTexts(),
      shown: (await app.window('tab-window'))?.views[0]?.url,
    }))
    .toEqual({ tabs, shown });

/** Opens a page of the site in a new tab, as a link on the shown page does. */
async function follow(from: string, to: string): Promise<void> {
  const page = await app.waitForPage(from);
  await page.evaluate((url) => void open(url, '_blank'), to);
}

it('opens pages in new tabs, switches between them and closes them', async () => {
  await until(['Home'], HOME);
  await follow(HOME, TIME);
  await until(['Home', 'Time'], TIME);
  await follow(TIME, PROJECTS);
  await until(['Home', 'Time', 'Projects'], PROJECTS);

  await tab('Home').click();
  await until(['Home', 'Time', 'Projects'], HOME);
  await tab('Projects').click({ button: 'middle' });
  await until(['Home', 'Time'], HOME);
  await app.press('tab-window', 'Control+Shift+T');
  await until(['Home', 'Time', 'Projects'], PROJECTS);
  await tab('Projects').getByRole('button', { name: 'Close tab' }).click();
  await until(['Home', 'Time'], TIME);
});

it('asks before it closes a tab whose page holds on, but not for a page that hangs', async () => {
  const answer = (label: string) => answerPrompt(app, 'Leave this page?', label);
  const page = await app.waitForPage(TIME);
  await app.click(TIME, page.getByRole('heading').first());
  await page.evaluate(() => addEventListener('beforeunload', (event) => event.preventDefault()));
  await tab('Home').click();
  await until(['Home', 'Time'], HOME);
  await tab('Time').click({ button: 'middle' });
  await answer('Stay');
  // It was shown with its question.
  await until(['Home', 'Time'], TIME);
  await tab('Time').click({ button: 'middle' });
  await answer('Leave');
  await until(['Home'], HOME);

  await follow(HOME, TIME);
  await until(['Home', 'Time'], TIME);
  const hanging = await app.waitForPage(TIME);
  await hanging.evaluate(() => {
    setTimeout(() => {
      for (;;);
    });
  });
  await tab('Time').click({ button: 'middle' });
  await until(['Home'], HOME);
  await follow(HOME, TIME);
  await until(['Home', 'Time'], TIME);
});

it('has its tabs again after a restart, and loads only the one that is shown', async () => {
  await strip.getByRole('button', { name: 'Close', exact: true }).click();
  expect(await app.exit()).toBe(0);
  await site.control.clearRequests();
  ({ app, strip } = await home.launch());
  await until(['Home', 'Time'], TIME);
  const loads = async (): Promise<string[]> => {
    const requests = await site.control.requests({ host: ACME });
    const pages = requests.filter(({ headers }) => headers['sec-fetch-mode'] === 'navigate');
    return pages.map(({ path: loaded }) => loaded);
  };
  await expect.poll(loads).toEqual(['/app/time']);
  await tab('Home').click();
  await until(['Home', 'Time'], HOME);
  await expect.poll(loads).toEqual(['/app/time', '/']);
});

it('keeps the tabs of each account through a change to the other and back', async () => {
  const [acme, beta] = site.world.installations.map(({ companyName }) => companyName);
  await app.menus.choose('application', ['Accounts', beta ?? '']);
  await until(['Home'], `https://${BETA}/`);
  await follow(`https://${BETA}/`, `https://${BETA}/app/time`);
  await until(['Home', 'Time'], `https://${BETA}/app/time`);
  // A name counts as it was typed when the account changes.
  await tab('Time').press('F2');
  await strip.getByLabel('Tab name').fill('Hours');
  await app.menus.choose('application', ['Accounts', acme ?? '']);
  await until(['Home', 'Time'], HOME);
});

it('keeps pages that hold on until their account is back, and asks nobody', async () => {
  const [acme, beta] = site.world.installations.map(({ companyName }) => companyName);
  const choose = (company = '') => app.menus.choose('application', ['Accounts', company]);
  const pages = async () => {
    const all = (await app.waitForPage(HOME)).context().pages();
    return [HOME, TIME].map((url) => all.find((page) => page.url() === url));
  };
  for (const [name, url] of [
    ['Home', HOME],
    ['Time', TIME],
  ] as const) {
    await tab(name).click();
    await until(['Home', 'Time'], url);
  }
  for (const page of await pages()) {
    // A page may hold on only once somebody has used it.
    await page?.getByRole('heading').first().click();
    await page?.evaluate(() => {
      document.body.dataset.typed = 'Half a comment';
      addEventListener('beforeunload', (event) => event.preventDefault());
    });
  }
  await choose(beta);
  await until(['Home', 'Hours'], `https://${BETA}/app/time`);
  await choose(acme);
  await until(['Home', 'Time'], TIME);
  await tab('Home').click();
  await until(['Home', 'Time'], HOME);
  for (const page of await pages()) {
    expect(await page?.evaluate(() => document.body.dataset.typed)).toBe('Half a comment');
  }
});

it('asks before it quits over a page that holds on, also when its window is closed', async () => {
  const close = strip.getByRole('button', { name: 'Close', exact: true });
  await close.click();
  await answerPrompt(app, 'Quit without saving?', 'Cancel');
  await until(['Home', 'Time'], HOME);
  await close.click();
  await answerPrompt(app, 'Quit without saving?', 'Quit');
  expect(await app.exit()).toBe(0);
});
