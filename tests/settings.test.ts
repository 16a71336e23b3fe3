import type { PageBridge } from '@common/bridge/page-bridge';
import type { SettingsRecord } from '@common/settings/records';
import type { Desktop } from '@dev/desktop/driver';
import { createSignedInHome, type SignedInHome } from '@dev/profile/signed-in-home';
import { startTestSite, type TestSite } from '@dev/site/testing';
import { mkdir, rename, rmdir } from 'node:fs/promises';
import path from 'node:path';
import type { Page } from 'playwright-core';
import { afterAll, afterEach, beforeAll, beforeEach, expect, it } from 'vitest';
import { openPlainPage } from './plain-page';

/** In the pages, where the functions given to `evaluate` run. */
declare const window: { desktop: PageBridge };

const NAME = 'settings-window';

let site: TestSite;
let home: SignedInHome;
let app: Desktop;
let settings: Page;

beforeAll(async () => {
  site = await startTestSite();
});
afterAll(() => site?.stop());
beforeEach(async () => {
  home = await createSignedInHome(site, {
    documents: () => [{ _id: 'settings', type: 'settings', timeAssistantEnabled: true }],
  });
  ({ app } = await home.launch());
  settings = await openSettings();
});
afterEach(() => home?.remove());

async function openSettings(tab?: string): Promise<Page> {
  await (await openPlainPage(app)).evaluate((key) => window.desktop.openSettingsWindow(key), tab);
  const page = await app.waitForWindow(NAME);
  await page.getByRole('tab', { selected: true }).waitFor();
  return page;
}

const stored = async (): Promise<SettingsRecord> =>
  (await (await openPlainPage(app)).evaluate(() => window.desktop.dbGetSettings())) ??
  ({} as SettingsRecord);
const untilSaved = () => settings.getByText('Saved', { exact: true }).waitFor();
const closed = (page: Page) => page.waitForEvent('close');
const goTo = (tab: string) => settings.getByRole('tab', { name: tab }).click();

/** What has the keyboard: its role and name, roughly as a screen reader says it. */
const focused = () =>
  settings.evaluate(() => {
    const element = document.activeElement;
    if (!element || element === document.body) return '';
    const labels = 'labels' in element ? [...(element.labels as NodeListOf<Element>)] : [];
    const name = element.getAttribute('aria-label') ?? labels[0]?.textContent;
    return `${element.localName}: ${(name ?? element.textContent ?? '').trim()}`;
  });

it('goes through every panel by keyboard alone, which changes nothing by itself', async () => {
  const before = await stored();
  const tabs = await settings.getByRole('tab').allInnerTexts();
  expect(tabs.length).toBeGreaterThan(9);
  for (const tab of tabs) {
    await settings.getByRole('tab', { name: tab, selected: true }).waitFor();
    await settings.getByRole('tab', { name: tab }).focus();
    const panel = settings.getByRole('tabpanel', { name: tab });
    await panel.waitFor();
    const isInside = () => panel.evaluate((one) => one.contains(document.activeElement));
    await settings.keyboard.press('Tab');
    expect(await isInside(), `Tab goes into "${tab}"`).toBe(true);
    while (await isInside()) {
      expect(await focused()).toMatch(/: \S/);
      await settings.keyboard.press('Tab');
    }
    await settings.getByRole('tab', { name: tab }).press('ArrowDown');
  }
  expect(await stored()).toEqual(before);
});

it('changes the theme everywhere, and what was typed just before the window closes', async () => {
  const timer = await app.page('index');
  await settings.getByRole('radio', { name: 'Dark' }).check();
  await untilSaved();
  for (const page of [settings, timer, await app.page('tab-window')]) {
    await page?.locator('html.dark').waitFor({ state: 'attached' });
  }

  await goTo('Time tracking');
  const target = settings.getByRole('spinbutton', { name: /target/i });
  await target.fill('6');
  const end = closed(settings);
  await app.press(NAME, 'Escape');
  await end;
  await expect.poll(async () => (await stored()).dailyTargetHours).toBe(6);
});

it('opens a quick window with the new keys, and no longer with the old ones', async () => {
  await goTo('Shortcuts');
  const recorder = settings.getByRole('button', { name: /^Quick add task shortcut/ });
  await recorder.click();
  await app.waitFor('keys for the page', async () => (await app.shortcuts.read()).length === 0);
  // Taken as they are, they open nothing.
  await app.press(NAME, 'Control+Alt+T');
  await recorder.getByText('Alt').waitFor();
  expect(await app.window('quick-add-task-window')).toBeUndefined();
  await recorder.click();
  await settings.keyboard.press('Control+Shift+KeyJ');
  await untilSaved();
  await app.waitFor('the new keys', async () =>
    (await app.shortcuts.read()).some((keys) => /\+J$/.test(keys)),
  );
  expect(await app.shortcuts.read()).not.toContain('CommandOrControl+Alt+T');
  const [keys = ''] = (await app.shortcuts.read()).filter((one) => /\+J$/.test(one));
  await app.pressShortcut(keys);
  await app.waitForWindow('quick-add-task-window');
});

it('says that a full disk took no change, and shows what is stored', async () => {
  const file = path.join(home.folder, '.config/LumivaneTimer/timer.db');
  await rename(file, `${file}.away`);
  await mkdir(file);
  await settings.getByRole('radio', { name: 'Dark' }).click();
  await settings.getByText("Couldn't save that change").waitFor();
  expect(await settings.getByRole('radio', { name: 'Dark' }).isChecked()).toBe(false);
  await rmdir(file);
  await rename(`${file}.away`, file);
  await settings.getByRole('radio', { name: 'Dark' }).check();
  await untilSaved();
  expect((await stored()).theme).toBe('dark');
});

it('starts again with the chosen apps alone', async () => {
  await settings.getByRole('switch', { name: 'Timer' }).click();
  await settings.getByRole('button', { name: /Restart/ }).click();
  expect(await app.exit()).toBe(0);
  ({ app } = await home.launch({ relaunches: 'record' }));
  expect(await app.page('index')).toBeUndefined();
});

it('opens the log at its newest lines', async () => {
  await goTo('Data & troubleshooting');
  const scroller = settings.getByRole('table').locator('..');
  const hidden = () =>
    scroller.evaluate(({ scrollTop, scrollHeight, clientHeight }) => ({
      above: scrollTop > 0,
      below: scrollHeight - clientHeight - scrollTop > 1,
    }));
  await expect.poll(hidden).toEqual({ above: true, below: false });
});

it('goes back to a backup, whatever was changed since', async () => {
  const file = path.join(home.folder, 'backup.json');
  await goTo('Data & troubleshooting');
  await app.dialogs.answerNext({ kind: 'save', filePath: file });
  await settings.getByRole('button', { name: 'Create backup…' }).click();
  // With it the tabs, once the app has saved them.
  await settings.getByText(/^Saved 1 account.* to .*backup\.json\.$/).waitFor();
  await goTo('General');
  await settings.getByRole('radio', { name: 'Dark' }).check();
  await untilSaved();

  await goTo('Data & troubleshooting');
  await app.dialogs.answerNext({ kind: 'open', filePaths: [file] });
  await settings.getByRole('button', { name: 'Restore backup…' }).click();
  await app.dialogs.answerNext({ kind: 'message', button: 'Restart now' });
  await settings.getByRole('button', { name: 'Replace everything' }).click();
  expect(await app.exit()).toBe(0);
  ({ app } = await home.launch());
  expect((await stored()).theme).not.toBe('dark');
});

it('removes an account, and makes room for adding one', async () => {
  await goTo('Accounts');
  await settings.getByRole('button', { name: /^Remove Acme Studio/ }).click();
  await settings.getByRole('button', { name: 'Remove', exact: true }).click();
  await settings.getByText('No accounts yet. Add one to get started.').waitFor();
  const end = closed(settings);
  await settings.getByRole('button', { name: 'Add account' }).click();
  await end;
  await app.waitForWindow('add-account-window');
});
