import type { PageBridge } from '@common/bridge/page-bridge';
import type { Desktop } from '@dev/desktop/driver';
import { writeSavedTabs } from '@dev/profile/saved-tabs';
import { createSignedInHome, type SignedInHome } from '@dev/profile/signed-in-home';
import { ACME, BETA, startTestSite, type TestSite } from '@dev/site/testing';
import { mkdir, readFile, rm, writeFile } from 'node:fs/promises';
import path from 'node:path';
import { expect, it } from 'vitest';
import { openPlainPage } from './plain-page';
import { shareApp } from './share-app';

/** In the pages, where the functions given to `evaluate` run. */
declare const window: { desktop: PageBridge };

const TASK = `https://${ACME}/app/tasks/1`;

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
        accounts.map(({ uuid }) => ({ _id: `timer-${uuid}`, type: 'timer', uuid, name: 'Grüße' })),
    });
  },
  async () => {
    await home?.remove();
    await site?.stop();
  },
);

/** Goes to an account, whose tab on this address then shows it as signed in. */
async function visit(accountUuid: string, address: string): Promise<void> {
  const opener = await openPlainPage(app);
  await opener.evaluate((uuid) => window.desktop.requestAccountSwitch(uuid), accountUuid);
  const page = await app.waitForPage(address);
  // It goes by that name before it is there.
  await page.waitForURL(({ protocol }) => protocol !== 'about:');
  expect(await page.evaluate(async () => (await fetch('/me.json')).status)).toBe(200);
}

it('brings back two accounts with their sign-ins, timers, tabs and notes', async () => {
  const [acme, beta] = home.accounts;
  if (!beta) throw new Error('The second account is missing');
  writeSavedTabs(home.folder, acme, { tabs: [{ id: 'task', url: TASK }], activeTabId: 'task' });
  const note = path.join(home.folder, '.config/Lumivane Desktop/notepad', acme.uuid, 'note.md');
  await mkdir(path.dirname(note), { recursive: true });
  await writeFile(note, 'Invite people');

  ({ app } = await home.launch());
  await visit(beta.uuid, `https://${BETA}/`);
  await visit(acme.uuid, TASK);

  const file = path.join(home.folder, 'backup.json');
  await app.dialogs.answerNext({ kind: 'save', filePath: file });
  const page = await openPlainPage(app);
  expect(await page.evaluate(() => window.desktop.backupCreate({ encrypt: true }))).toMatchObject({
    ok: true,
    accounts: 2,
    timers: 2,
  });
  expect(await readFile(file, 'utf8')).not.toContain('lv-auth');

  // Everything of the second account goes, and some of the first.
  for (const id of [beta._id, `timer-${acme.uuid}`, `timer-${beta.uuid}`]) {
    await page.evaluate((document) => window.desktop.dbDeleteById(document), id);
  }
  const deletion = { deletedAccountUuid: beta.uuid, remainingAccountUuid: acme.uuid };
  await page.evaluate((told) => window.desktop.accountDeleted(told), deletion);
  await rm(note);

  await app.dialogs.answerNext({ kind: 'open', filePaths: [file] });
  const found = await page.evaluate(() => window.desktop.backupInspect());
  expect(found).toMatchObject({ ok: true, encrypted: true, summary: { accounts: 2 } });
  await app.dialogs.answerNext({ kind: 'message', button: 'Restart now' });
  // The restart can take the page before its answer is there.
  const applied = page.evaluate((filePath) => window.desktop.backupApply({ filePath }), file);
  void applied.catch(() => undefined);
  expect(await app.exit()).toBe(0);

  ({ app } = await home.launch());
  await app.waitForPage(TASK);
  expect(await readFile(note, 'utf8')).toBe('Invite people');
  const restarted = await openPlainPage(app);
  const timers = await restarted.evaluate(() => window.desktop.dbLoadTimers());
  expect(timers.map(({ name, uuid }) => [name, uuid])).toEqual([
    ['Grüße', acme.uuid],
    ['Grüße', beta.uuid],
  ]);
  await visit(beta.uuid, `https://${BETA}/`);
  await visit(acme.uuid, TASK);
  expect(await app.quit()).toBe(0);
});
