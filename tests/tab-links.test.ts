import { mkdir, readdir } from 'node:fs/promises';
import path from 'node:path';
import type { Page } from 'playwright-core';
import { expect, it } from 'vitest';
import { answerPrompt } from './prompts';
import { shareApp } from './share-app';
import { HOME, TabScene } from './tab-scene';

const DEVELOPER = `${HOME}app/developer`;
const OUTSIDE = 'https://www.partner.example/';
const SIGN_IN = 'https://www.lumivane.example/launchpad/login?continue=%2F';
const CONNECT = `https://connect.partner.example/oauth/authorize?client_id=1&redirect_uri=${DEVELOPER}`;
const CONNECT_TITLE = 'Connect — connect.partner.example';
const FILE_LIKE = `${DEVELOPER}/files/page.html?action=viewFile`;
const SIZED = 'width=500,height=500';

let scene: TabScene;
let page: Page;

shareApp(
  async () => {
    scene = await TabScene.open();
    page = await scene.openTab(DEVELOPER);
  },
  () => scene?.close(),
);

it.each([
  [
    'the site, in a new window',
    { url: '/app/projects', target: '_blank' },
    `site tab ${HOME}app/projects`,
  ],
  ['a page that looks like a file', { url: FILE_LIKE, target: '_blank' }, `site tab ${FILE_LIKE}`],
  ['another site, in a new window', { url: OUTSIDE, target: '_blank' }, `outside ${OUTSIDE}`],
  ['another site', { url: OUTSIDE }, `outside ${OUTSIDE}`],
  [
    'mail, in a new window',
    { url: 'mailto:a@b.example', target: '_blank' },
    'outside mailto:a@b.example',
  ],
  ['mail', { url: 'mailto:a@b.example' }, 'outside mailto:a@b.example'],
  ['a sign-in', { url: SIGN_IN, target: '_blank' }, `window ${SIGN_IN}`],
  ['an integration', { url: CONNECT, target: 'connect', features: SIZED }, `window ${CONNECT}`],
])('takes a link to %s where it belongs', async (_name, link, outcome) => {
  await scene.follow(page, link);
  expect(await scene.outcome()).toBe(outcome);
  expect(page.url()).toBe(DEVELOPER);
});

it.each([
  ['the idle page', '/app/idle/'],
  ['a file', 'file:///etc/passwd'],
  ['the app itself', 'lumivane://auth?code=1&state=2'],
])('opens nothing for a link to %s', async (_name, url) => {
  await scene.follow(page, { url, target: '_blank' });
  await scene.follow(page, { url: '/app/time', target: '_blank' });
  expect(await scene.outcome()).toBe(`site tab ${HOME}app/time`);
});

it('downloads a file that a link leads to, and opens no tab', async () => {
  const folder = path.join(scene.home, 'Downloads');
  await mkdir(folder);
  await scene.follow(page, { url: '/app/developer/files/report.pdf', target: '_blank' });
  await scene.app.waitFor('the file', async () => (await readdir(folder)).length > 0);
  expect(await readdir(folder)).toEqual(['Monthly report – May.pdf']);
  await scene.follow(page, { url: '/app/time', target: '_blank' });
  expect(await scene.outcome()).toBe(`site tab ${HOME}app/time`);
});

it.each([
  ['/app/projects', `site tab ${HOME}app/projects`],
  [OUTSIDE, `outside ${OUTSIDE}`],
  [CONNECT, `window ${CONNECT}`],
])('decides over an empty window when it goes to %s', async (url, outcome) => {
  await scene.use(page);
  await page.evaluate(
    ([address, features]) => {
      const opened = open('', `for ${address}`, features);
      setTimeout(() => opened?.location.assign(address), 100);
    },
    [url, SIZED] as const,
  );
  expect(await scene.outcome()).toBe(outcome);
});

it('asks before a page goes that holds on to what was typed into it', async () => {
  const { app } = scene;
  const url = `${HOME}app/people`;
  const tab = await scene.openTab(url);
  const hold = async (): Promise<void> => {
    await app.click(tab.url(), tab.getByRole('heading').first());
    await tab.evaluate(() => {
      document.body.dataset.draft = 'half a sentence';
      addEventListener('beforeunload', (event) => {
        event.preventDefault();
        // Goes on with its own work before it answers anything.
        setTimeout(() => {
          for (const end = Date.now() + 2000; Date.now() < end;);
        });
      });
    });
  };
  const goOn = () => tab.evaluate(() => void setTimeout(() => location.assign('/app/time')));
  const answer = (label: string) => answerPrompt(app, 'Leave this page?', label);
  await hold();
  await goOn();
  await answer('Stay');
  await app.press('tab-window', 'Control+r');
  await answer('Leave');
  await tab.waitForFunction(() => !document.body.dataset.draft);
  expect(tab.url()).toBe(url);

  await hold();
  await goOn();
  await answer('Leave');
  await tab.waitForURL('**/app/time');
});

it('closes the window of an integration with its tab', async () => {
  const opener = await scene.openTab(`${HOME}app/people`);
  const url = `${CONNECT}&again`;
  await scene.follow(opener, { url, target: 'again', features: SIZED });
  await scene.app.waitForWindow(url);
  expect(await scene.app.window(url)).toMatchObject({
    title: CONNECT_TITLE,
    bounds: { width: 500, height: 500 },
    parentId: (await scene.app.window('tab-window'))?.id,
  });
  await opener.close();
  await scene.app.waitFor('the end of the window', async () => !(await scene.app.window(url)));
});

it('lets an integration have the tab until it comes back', async () => {
  const tab = await scene.openTab(`${HOME}app/settings`);
  const title = async () => (await scene.app.window('tab-window'))?.title;
  await tab.evaluate(() => location.assign('/synthesis/boards/oauth'));
  await scene.app.waitFor('the title', async () => (await title())?.startsWith(CONNECT_TITLE));
  await scene.follow(tab, { url: 'https://other.example/' });
  expect(await scene.outcome()).toBe('outside https://other.example/');
  await tab.getByRole('button', { name: 'Connect' }).click();
  await tab.getByText('Connected to boards').waitFor();
  await expect.poll(title).toMatch(/^Developer/);
});
