import type { PageBridge } from '@common/bridge/page-bridge';
import { launchDesktop, type Desktop } from '@dev/desktop/driver';
import { writeProfile } from '@dev/profile/signed-in-profile';
import { mainPersonOf } from '@dev/site/seed/main-person';
import { ACME, BETA, startTestSite, type TestSite } from '@dev/site/testing';
import { mkdtemp, rm } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import path from 'node:path';
import type { Page } from 'playwright-core';
import { afterAll, beforeAll, expect, it } from 'vitest';

/** In the pages, where the functions given to `evaluate` run. */
declare const window: { desktop: PageBridge };

let site: TestSite;
let home: string;
let app: Desktop;

beforeAll(async () => {
  site = await startTestSite();
  home = await mkdtemp(path.join(tmpdir(), 'remove-account-'));
});
afterAll(async () => {
  await app?.kill();
  await site?.stop();
  await rm(home, { recursive: true, force: true });
});

/** A page of the app with its bridge. */
async function openPage(): Promise<Page> {
  await app.shortcuts.press('CommandOrControl+Alt+L');
  return app.waitForWindow('quick-log-time-window');
}

async function removeCurrentAccount(name: string): Promise<void> {
  await (await openPage()).evaluate(() => window.desktop.openManageAccountsWindow());
  const accounts = await app.waitForWindow('manage-accounts-window');
  const current = accounts.getByRole('listitem').filter({ hasText: 'Current' });
  const remove = current.getByRole('button', { name: `Remove ${name} from this app` });
  await app.click('manage-accounts-window', remove);
  const confirm = accounts.getByRole('button', { name: 'Remove', exact: true });
  await app.click('manage-accounts-window', confirm);
  await accounts.getByText(name, { exact: true }).first().waitFor({ state: 'detached' });
  const close = accounts.getByRole('button', { name: 'Close' }).last();
  await app.click('manage-accounts-window', close);
}

it('removes the current account with all that is its own, and goes on with the next', async () => {
  const people = [ACME, BETA].map((host) => {
    const installation = site.world.installationAt(host);
    if (!installation) throw new Error(`There is no site ${host}`);
    return mainPersonOf(installation);
  });
  const documents = people.map(({ installationId, id }) => ({
    _id: `timer-${id}`,
    type: 'timer',
    uuid: `person-${installationId}-${id}`,
  }));
  const [acme, beta] = writeProfile(home, site.world, { people, documents });
  const { port, keyHash } = site.site;
  app = await launchDesktop({ home, site: { port, keyHash, hosts: ['*.example'] } });
  await app.waitForWindow('tab-window');
  await app.waitForPage(`https://${ACME}/`);

  await removeCurrentAccount('Acme Studio');
  await app.waitForPage(`https://${BETA}/`);
  expect(await app.page(`https://${ACME}/`)).toBeUndefined();
  const page = await openPage();
  const ownProfile = { accountUuid: acme?.uuid, url: `https://${ACME}/me.json` };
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
  expect(await app.quit()).toBe(0);
});
