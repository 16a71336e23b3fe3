import type { PageBridge } from '@common/bridge/page-bridge';
import type { Desktop } from '@dev/desktop/driver';
import { createSignedInHome, type SignedInHome } from '@dev/profile/signed-in-home';
import { ACME, BETA, startTestSite, type TestSite } from '@dev/site/testing';
import { expect, it } from 'vitest';
import { openPlainPage } from './plain-page';
import { alertButton } from './prompts';
import { shareApp } from './share-app';

/** In the pages, where the functions given to `evaluate` run. */
declare const window: { desktop: PageBridge };

let site: TestSite;
let home: SignedInHome;
let app: Desktop;

/** Two accounts, each with a timer. */
shareApp(
  async () => {
    site = await startTestSite();
    home = await createSignedInHome(site, {
      installations: 2,
      documents: (accounts) =>
        accounts.map(({ uuid }) => ({ _id: `timer-${uuid}`, type: 'timer', uuid })),
    });
    ({ app } = await home.launch());
  },
  async () => {
    await home?.remove();
    await site?.stop();
  },
);

async function removeCurrentAccount(name: string): Promise<void> {
  await (await openPlainPage(app)).evaluate(() => window.desktop.openManageAccountsWindow());
  const accounts = await app.waitForWindow('manage-accounts-window');
  const current = accounts.getByRole('listitem').filter({ hasText: 'Current' });
  const remove = current.getByRole('button', { name: `Remove ${name} from this app` });
  await app.click('manage-accounts-window', remove);
  await app.click('manage-accounts-window', alertButton(accounts, 'Remove'));
  await accounts.getByText(name, { exact: true }).first().waitFor({ state: 'detached' });
  const close = accounts.getByRole('button', { name: 'Close' }).last();
  await app.click('manage-accounts-window', close);
}

it('removes the current account with all that is its own, and goes on with the next', async () => {
  const [acme, beta] = home.accounts;
  await app.waitForPage(`https://${ACME}/`);
  await (await openPlainPage(app)).evaluate(() => window.desktop.openSettingsWindow('accounts'));
  const settings = await app.waitForWindow('settings-window');
  const listed = settings.getByRole('listitem').filter({ hasText: 'Acme Studio' });
  await listed.waitFor();
  await app.pressShortcut('CommandOrControl+Alt+N');
  const notepad = await app.waitForWindow('notepad-window');
  const choice = notepad.getByRole('button', { name: 'Switch account' });
  await choice.waitFor();
  await notepad.locator('[role="textbox"]:focus').waitFor();
  await notepad.keyboard.type('Call Ann');

  await removeCurrentAccount('Acme Studio');
  await listed.waitFor({ state: 'detached' });
  await choice.waitFor({ state: 'detached' });
  await app.waitForPage(`https://${BETA}/`);
  expect(await app.page(`https://${ACME}/`)).toBeUndefined();
  const page = await openPlainPage(app);
  const ownProfile = { accountUuid: acme.uuid, url: `https://${ACME}/me.json` };
  await app.waitFor('the end of the session', async () => {
    const asked = page.evaluate((request) => window.desktop.apiRequest(request), ownProfile);
    return (await asked).status === 401;
  });
  const left = await page.evaluate(async () => ({
    current: await window.desktop.getCurrentAccountUuid(),
    accounts: (await window.desktop.dbGetAccounts()).map(({ uuid }) => uuid),
    timers: (await window.desktop.dbLoadTimers()).map(({ uuid }) => uuid),
  }));
  expect(left).toEqual({ current: beta?.uuid, accounts: [beta?.uuid], timers: [beta?.uuid] });

  await removeCurrentAccount('Beta Works');
  await app.waitFor('the end of the tabs', async () => {
    return (await app.window('tab-window'))?.views.length === 0;
  });

  // Somebody who signs in again gets a new id.
  const again = { ...acme, _id: undefined, uuid: 'again' };
  const note = await page.evaluate(async (account) => {
    await window.desktop.dbAddAccount(account);
    return window.desktop.loadNotepad({ accountName: account.uuid });
  }, again);
  expect(note).toEqual({ content: 'Call Ann' });
  expect(await app.quit()).toBe(0);
});
