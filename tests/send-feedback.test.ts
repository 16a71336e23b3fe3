import type { PageBridge } from '@common/bridge/page-bridge';
import { createSignedInHome, type SignedInHome } from '@dev/profile/signed-in-home';
import type { Desktop } from '@dev/desktop/driver';
import { ACME, startTestSite, type TestSite } from '@dev/site/testing';
import { writeFile } from 'node:fs/promises';
import path from 'node:path';
import type { Page } from 'playwright-core';
import { expect, it } from 'vitest';
import { openPlainPage } from './plain-page';
import { shareApp } from './share-app';

/** In the pages, where the functions given to `evaluate` run. */
declare const window: { desktop: PageBridge };

let site: TestSite;
let home: SignedInHome;
let app: Desktop;

shareApp(
  async () => {
    site = await startTestSite();
    home = await createSignedInHome(site);
    ({ app } = await home.launch());
  },
  async () => {
    await home?.remove();
    await site?.stop();
  },
);

async function openWindow(): Promise<Page> {
  await (await openPlainPage(app)).evaluate(() => window.desktop.openSendFeedback());
  return app.waitForWindow('send-feedback-window');
}

async function fillIn(page: Page): Promise<void> {
  await page.locator(':focus').press('Enter');
  await page.getByRole('option', { name: 'Report a bug' }).click();
  await page.getByLabel('Subject').fill('The timer stops');
  await page.getByLabel('Your message').fill('It stops at noon.');
}

it('keeps feedback whose answer is lost, and sends a screenshot with it', async () => {
  const page = await openWindow();
  await fillIn(page);

  const picture = path.join(home.folder, 'timer.png');
  await writeFile(picture, 'a picture');
  await app.dialogs.answerNext({ kind: 'open', filePaths: [picture] });
  await page.getByRole('button', { name: /browse/ }).click();
  await page.getByRole('button', { name: 'Remove timer.png' }).waitFor();

  await site.control.fault({ path: '/feedback.json', times: 1, fault: { instead: 'close' } });
  await page.getByLabel('Your message').press('Control+Enter');
  await page.getByText('it may have').waitFor();
  await page.keyboard.press('End');
  await page.keyboard.type(' Always.');
  expect(await page.getByLabel('Your message').inputValue()).toBe('It stops at noon. Always.');

  await page.keyboard.press('Control+Enter');
  await page.getByRole('heading', { name: 'Feedback sent' }).waitFor();
  const sent = await site.control.records(ACME, 'feedback');
  expect(sent).toMatchObject([
    {
      fields: { type: 'Problem', summary: 'Lumivane Desktop App: The timer stops' },
      attachments: [{ name: 'timer.png', size: 9 }],
    },
  ]);
  const closed = page.waitForEvent('close');
  await app.press('send-feedback-window', 'Escape');
  await closed;
});

it('goes on with feedback that was being written when the app ended, until it is given up', async () => {
  await (await openWindow()).getByLabel('Your message').fill('An hour of work');
  await app.quit();
  ({ app } = await home.launch());
  const message = (await openWindow()).getByLabel('Your message');
  expect(await message.inputValue()).toBe('An hour of work');
  const closed = message.page().waitForEvent('close');
  await message.page().getByRole('button', { name: 'Cancel' }).click();
  await closed;
  expect(await (await openWindow()).getByLabel('Your message').inputValue()).toBe('');
  await app.press('send-feedback-window', 'Escape');
});

it('begins anew after feedback that arrived while the app quit', async () => {
  const page = await openWindow();
  await fillIn(page);
  const sent = async () => (await site.control.records(ACME, 'feedback')).length;
  const before = await sent();
  await site.control.fault({ path: '/feedback.json', times: 1, fault: { delayMs: 300 } });
  await page.keyboard.press('Control+Enter');
  await page.getByRole('textbox', { name: 'Subject', disabled: true }).waitFor();
  await app.quit();
  expect(await sent()).toBe(before + 1);
  ({ app } = await home.launch());
  expect(await (await openWindow()).getByLabel('Your message').inputValue()).toBe('');
  await app.press('send-feedback-window', 'Escape');
});

it('says that feedback may have arrived which was on its way when the app was killed', async () => {
  const page = await openWindow();
  await fillIn(page);
  const feedback = { path: '/feedback.json' };
  const before = (await site.control.requests(feedback)).length;
  await site.control.fault({ ...feedback, fault: { instead: 'hold' } });
  await page.keyboard.press('Control+Enter');
  await expect.poll(async () => (await site.control.requests(feedback)).length).toBe(before + 1);
  await app.kill();
  await site.control.clearFaults();
  ({ app } = await home.launch());
  const next = await openWindow();
  await next.getByText('it may have').waitFor();
  expect(await next.getByLabel('Your message').inputValue()).toBe('It stops at noon.');
  await next.getByRole('button', { name: 'Cancel' }).click();
});

it('shows the live-update socket while it breaks and comes back', async () => {
  await (await openPlainPage(app)).evaluate(() => window.desktop.openDebugWindow());
  const page = await app.waitForWindow('debug-window');
  await page.getByText('Authenticated').waitFor();
  await expect.poll(() => page.locator('textarea').inputValue()).toContain('AUTH_RESULT');
  await page.getByRole('button', { name: 'Disconnect' }).click();
  await page.getByText('Disconnected').waitFor();
  await page.getByRole('button', { name: 'Connect' }).click();
  await page.getByText('Authenticated').waitFor();
});
