import type { Desktop } from '@dev/desktop/driver';
import { writeSavedTabs } from '@dev/profile/saved-tabs';
import { ACME, BETA, startTestSite, type TestSite } from '@dev/site/testing';
import type { Page } from 'playwright-core';
import { expect, it } from 'vitest';
import { createSignedInHome, type SignedInHome } from '@dev/profile/signed-in-home';
import { shareApp } from './share-app';

const OWN = `https://${ACME}/app/developer`;
const KEPT = `https://${BETA}/app/developer`;

let site: TestSite;
let home: SignedInHome;
let app: Desktop;
let strip: Page;

/** Two accounts, of which the second has a tab kept in all accounts. */
shareApp(
  async () => {
    site = await startTestSite();
    home = await createSignedInHome(site, { installations: 2 });
    const [acme, beta] = home.accounts;
    const kept = { id: 'kept', url: KEPT, pinned: true as const, accountUuid: beta?.uuid };
    writeSavedTabs(home.folder, acme, {
      tabs: [{ id: 'own', url: OWN }, kept],
      activeTabId: 'own',
    });

    // The system where the app's icon carries a number and the clipboard is read on focus.
    ({ app, strip } = await home.launch({ platform: 'win32' }));
    await app.waitForWindow(OWN);
  },
  async () => {
    await home?.remove();
    await site?.stop();
  },
);

const STRIP = 'tab-window';

/** Shows the tab as a person does, and answers its page. */
async function showTab(tabId: string, url: string): Promise<Page> {
  await app.click(STRIP, strip.locator(`[data-tab-id="${tabId}"]`));
  const page = await app.waitForWindow(url);
  await page.waitForLoadState();
  return page;
}

const activeTab = () =>
  strip.locator('[role="tab"][aria-selected="true"]').getAttribute('data-tab-id');
const tabCount = () => strip.getByRole('tab').count();
const badge = async () => (await app.window(STRIP))?.overlay;

/** Has the page's own script do it, also out of sight. */
const press = (page: Page, action: string) => page.dispatchEvent(`[data-try="${action}"]`, 'click');

it("shows a background tab's notification, which leads back to the tab", async () => {
  const kept = await showTab('kept', KEPT);
  await showTab('own', OWN);
  await press(kept, 'notification');
  const [notification] = await app.waitFor('the notification', async () => {
    const shown = await app.notifications.read();
    return shown.length > 0 && shown;
  });
  expect(notification).toMatchObject({
    title: 'Beta Works',
    body: 'Priya commented\nLooks good to me.',
  });
  await app.notifications.click(notification?.id ?? '');
  await app.waitFor('the tab', async () => (await activeTab()) === 'kept');
});

it("shows the current account's unread count on the app's icon", async () => {
  const kept = await showTab('kept', KEPT);
  const own = await showTab('own', OWN);
  const tell = (page: Page, count: number) => page.evaluate(`__LV_INBOX_COUNT__ = ${count}`);
  for (const [count, text] of [
    [12, '12 unread Inbox items'],
    [0, ''],
  ] as const) {
    await app.waitFor(`the badge "${text}"`, async () => {
      // The page tells its own count again when it has come into sight.
      await tell(own, count);
      await tell(kept, 5);
      return (await badge()) === text;
    });
  }
});

it('believes nothing of what a page writes by itself', async () => {
  const own = await showTab('own', OWN);
  const reactions = async () => [await tabCount(), (await app.notifications.read()).length];
  const before = await reactions();
  await own.goto(`https://${ACME}/app/developer/strange`);
  // Heard after everything that the page has written.
  await own.evaluate(() => (document.title = 'Finished'));
  await strip.getByText('Finished').waitFor();
  expect(await reactions()).toEqual(before);
  expect(await badge()).not.toContain('999');
});

it('offers a link that was copied in another app, and opens one that is pasted', async () => {
  const window = await app.window(STRIP);
  await app.controls.focusOtherApp();
  await app.clipboard.set(`https://${ACME}/app/time`);
  await app.controls.gestureWindow(window?.id ?? 0, 'focus');
  const toasts = await app.waitForPage('toast-overlay');
  await toasts.getByText('Open the link you copied?').waitFor();
  await toasts.getByRole('button', { name: 'Open' }).click();
  await app.waitForWindow(`https://${ACME}/app/time`);

  await showTab('kept', KEPT);
  await app.clipboard.set(`${BETA}/app/people`);
  await app.press(STRIP, 'Control+v');
  await app.waitForWindow(`https://${BETA}/app/people`);
});
