import type { PageBridge } from '@common/bridge/page-bridge';
import { launchDesktop, type Desktop } from '@dev/desktop/driver';
import { writeProfile } from '@dev/profile/signed-in-profile';
import { writeSavedTabs } from '@dev/profile/saved-tabs';
import { mainPersonOf } from '@dev/site/seed/main-person';
import { ACME, BETA, startTestSite, type TestSite } from '@dev/site/testing';
import { mkdir, mkdtemp, readFile, rm, writeFile } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import path from 'node:path';
import type { Page } from 'playwright-core';
import { afterAll, beforeAll, expect, it } from 'vitest';

/** In the pages, where the functions given to `evaluate` run. */
declare const window: { desktop: PageBridge };

const TASK = `https://${ACME}/app/tasks/1`;

let site: TestSite;
let home: string;
let app: Desktop;

beforeAll(async () => {
  site = await startTestSite();
  home = await mkdtemp(path.join(tmpdir(), 'backup-'));
});
afterAll(async () => {
  await app?.kill();
  await site?.stop();
  await rm(home, { recursive: true, force: true });
});

async function launch(): Promise<void> {
  const { port, keyHash } = site.site;
  app = await launchDesktop({ home, site: { port, keyHash, hosts: ['*.example'] } });
  await app.waitForWindow('tab-window');
}

/** A page of the app with its bridge. */
async function openPage(): Promise<Page> {
  await app.shortcuts.press('CommandOrControl+Alt+L');
  return app.waitForWindow('quick-log-time-window');
}

/** Goes to an account, whose tab on this address then shows it as signed in. */
async function visit(accountUuid: string, address: string): Promise<void> {
  await (
    await openPage()
  ).evaluate((uuid) => window.desktop.requestAccountSwitch(uuid), accountUuid);
  const page = await app.waitForPage(address);
  // It goes by that name before it is there.
  await page.waitForURL(({ protocol }) => protocol !== 'about:');
  expect(await page.evaluate(async () => (await fetch('/me.json')).status)).toBe(200);
}

it('brings back two accounts with their sign-ins, timers, tabs and notes', async () => {
  const people = [ACME, BETA].map((host) => {
    const installation = site.world.installationAt(host);
    if (!installation) throw new Error(`There is no site ${host}`);
    return mainPersonOf(installation);
  });
  const [acme, beta] = writeProfile(home, site.world, {
    people,
    documents: people.map(({ installationId, id }) => ({
      _id: `timer-${installationId}`,
      type: 'timer',
      uuid: `person-${installationId}-${id}`,
      name: 'Grüße',
    })),
  });
  if (!acme || !beta) throw new Error('The accounts are missing');
  writeSavedTabs(home, acme, { tabs: [{ id: 'task', url: TASK }], activeTabId: 'task' });
  const note = path.join(home, '.config/Lumivane Desktop/notepad', acme.uuid, 'note.md');
  await mkdir(path.dirname(note), { recursive: true });
  await writeFile(note, 'Invite people');

  await launch();
  await visit(beta.uuid, `https://${BETA}/`);
  await visit(acme.uuid, TASK);

  const file = path.join(home, 'backup.json');
  await app.dialogs.answerNext({ kind: 'save', filePath: file });
  const page = await openPage();
  expect(await page.evaluate(() => window.desktop.backupCreate({ encrypt: true }))).toMatchObject({
    ok: true,
    accounts: 2,
    timers: 2,
  });
  expect(await readFile(file, 'utf8')).not.toContain('lv-auth');

  // Everything of the second account goes, and some of the first.
  for (const id of [beta._id, ...people.map((one) => `timer-${one.installationId}`)]) {
    await page.evaluate((document) => window.desktop.dbDeleteById(document), id);
  }
  const deletion = { deletedAccountUuid: beta.uuid, remainingAccountUuid: acme.uuid };
  await page.evaluate((told) => window.desktop.accountDeleted(told), deletion);
  await rm(note);

  await app.dialogs.answerNext({ kind: 'open', filePaths: [file] });
  const found = await page.evaluate(() => window.desktop.backupInspect());
  expect(found).toMatchObject({ ok: true, encrypted: true, summary: { accounts: 2 } });
  await app.dialogs.answerNext({ kind: 'message', button: 'Restart now' });
  const applied = await page.evaluate((filePath) => window.desktop.backupApply({ filePath }), file);
  expect(applied).toMatchObject({ ok: true, accounts: 2 });
  expect(await app.exit()).toBe(0);

  await launch();
  await app.waitForPage(TASK);
  expect(await readFile(note, 'utf8')).toBe('Invite people');
  const restarted = await openPage();
  const timers = await restarted.evaluate(() => window.desktop.dbLoadTimers());
  expect(timers.map(({ name, uuid }) => [name, uuid])).toEqual([
    ['Grüße', acme.uuid],
    ['Grüße', beta.uuid],
  ]);
  await visit(beta.uuid, `https://${BETA}/`);
  await visit(acme.uuid, TASK);
  expect(await app.quit()).toBe(0);
});
