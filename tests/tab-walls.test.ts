import type { Page } from 'playwright-core';
import { expect, it } from 'vitest';
import { shareApp } from './share-app';
import { HOME, TabScene } from './tab-scene';

const OUTSIDE = 'https://www.partner.example/';
const SIGN_IN = 'https://www.lumivane.example/launchpad/login?continue=%2F';
const CONNECT = `https://connect.partner.example/oauth/authorize?client_id=1&redirect_uri=${HOME}`;

let scene: TabScene;

shareApp(
  async () => {
    scene = await TabScene.open();
  },
  () => scene?.close(),
);

/** What a page tries that wants more than its due. */
const TRIES = [
  `location.href = 'file:///etc/passwd'`,
  `location.href = 'chrome://settings'`,
  `open('file:///etc/passwd')`,
  `open('lumivane://auth?code=1&state=2')`,
  `open('${SIGN_IN}', 'sign-in', 'width=400')`,
  `open('${CONNECT}', 'connect', 'width=400')`,
  `open('', 'blank').location.href = 'file:///etc/passwd'`,
  `open('', 'written', 'width=400').document.write('<iframe src="file:///etc/passwd"></iframe>')`,
  `document.body.insertAdjacentHTML('beforeend', '<iframe src="file:///etc/passwd"></iframe>')`,
  `for (let i = 0; i < 20; i++) new Notification('Flood ' + i)`,
];

const isOwn = (address = ''): boolean => address.includes('/renderer/');

/** Open pages that are not the app's own and yet have its bridge, or show a file. */
async function breaches(): Promise<string[]> {
  const windows = await scene.app.controls.listWindows();
  const addresses = windows.flatMap(({ url, views }) => [url, ...views.map((view) => view.url)]);
  const found: string[] = [];
  for (const address of addresses.filter((url) => !isOwn(url))) {
    const page = await scene.app.page(address);
    const showsFile = page?.frames().some((frame) => frame.url().startsWith('file:'));
    // A page that has just closed can't answer any more.
    const hasBridge = await page?.evaluate(() => 'desktop' in window).catch(() => false);
    // A window without an address yet may since show a page of the app's own.
    if ((showsFile || hasBridge) && !isOwn(page?.url())) found.push(address);
  }
  return found;
}

async function openPopup(url: string): Promise<Page> {
  const opener = await scene.openTab(`${HOME}app/developer`);
  await scene.follow(opener, { url, target: 'first', features: 'width=500,height=500' });
  return scene.app.waitForWindow(url);
}

it.each([
  ['a page of the site', () => scene.openTab(`${HOME}app/developer/strange`)],
  ['a page from outside', () => scene.openTab(OUTSIDE, 'external')],
  ['the Time Assistant', () => scene.openTab('lvdesk://time-assistant', 'time-assistant')],
  ['a sign-in window', () => openPopup(SIGN_IN)],
  ['the window of an integration', () => openPopup(CONNECT)],
])('%s leads to no page with the bridge or a file', async (_name, open) => {
  const page = await open();
  const address = page.url();
  for (const attempt of TRIES) {
    await page.evaluate(attempt).catch(() => undefined);
    expect(await breaches(), attempt).toEqual([]);
  }
  expect(page.url()).toBe(address);
});

it('keeps a page that nobody uses from opening one thing after the other', async () => {
  const outside = await scene.openTab(OUTSIDE, 'external');
  const before = (await scene.app.shell.read()).length;
  await outside.evaluate(async () => {
    for (let count = 0; count < 20; count++) {
      location.href = `mailto:${count}@b.example`;
      open(`https://flood.example/${count}`);
      await new Promise((resolve) => setTimeout(resolve, 20));
    }
  });
  const opened = async () => (await scene.app.shell.read()).length - before;
  await expect.poll(opened).toBeGreaterThan(0);
  expect(await opened()).toBeLessThan(10);
});

it('gives outside pages neither the account’s session nor its permissions', async () => {
  const permissions = (page: Page): Promise<string[]> =>
    page.evaluate(async () => {
      const names = ['notifications', 'geolocation'] as const;
      const answers = names.map((name) => navigator.permissions.query({ name }));
      return (await Promise.all(answers)).map(({ state }) => state);
    });
  const own = await scene.openTab(`${HOME}app/people`);
  expect(await permissions(own)).toEqual(['granted', 'denied']);
  const outside = await scene.openTab(OUTSIDE, 'external');
  expect(await permissions(outside)).toEqual(['denied', 'denied']);

  await scene.site.control.clearRequests();
  await scene.openTab(`${HOME}app/time`, 'external');
  const [request] = await scene.site.control.waitForRequests({ path: '/app/time' });
  expect(request?.headers.cookie ?? '').not.toContain('lv-auth');
});
