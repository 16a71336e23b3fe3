import type { NewAccount } from '@common/accounts/records';
import type { PageBridge } from '@common/bridge/page-bridge';
import type { SettingsFields } from '@common/settings/records';
import { launchDesktop, type Desktop } from '@dev/desktop/driver';
import { mkdtemp, rm } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import path from 'node:path';
import type { Page } from 'playwright-core';
import { afterAll, beforeAll, expect, it } from 'vitest';
import { openPlainPage } from './plain-page';

/** In the pages, where the functions given to `evaluate` run. */
declare const window: { desktop: PageBridge };

const TIMER = 'index';

let home: string;
let app: Desktop;

/** macOS, the system with every kind of menu. */
const launch = (): Promise<Desktop> => launchDesktop({ home, platform: 'darwin' });

beforeAll(async () => {
  home = await mkdtemp(path.join(tmpdir(), 'menus-'));
  app = await launch();
});
afterAll(async () => {
  await app?.kill();
  await rm(home, { recursive: true, force: true });
});

/** The menu follows the Timer window a moment later. */
async function chooseFromTray(label: string): Promise<void> {
  await app.waitFor(`"${label}" in the tray's menu`, async () =>
    (await app.menus.read('tray'))?.some((item) => item.label === label),
  );
  await app.menus.choose('tray', [label]);
}

/** Saves settings as the Settings window does. */
async function save(page: Page, patch: Partial<SettingsFields>): Promise<void> {
  await page.evaluate(async (changed) => {
    const settings = await window.desktop.dbGetSettings();
    if (!settings) throw new Error('There are no settings');
    await window.desktop.dbSaveSettings({ ...changed, _id: settings._id });
    window.desktop.onSettingsChanged({ changedKeys: Object.keys(changed) });
  }, patch);
}

it('runs the chosen apps after a restart, with menus to match', async () => {
  const trayMenu = () => app.waitFor('the tray menu', () => app.menus.read('tray'));
  expect((await trayMenu()).map(({ label }) => label)).toContain('Show Lumivane');

  const page = await openPlainPage(app);
  const account = { uuid: 'acme', account: { installation: { name: 'Acme' } } } as NewAccount;
  const flags = await page.evaluate(async (added) => {
    const { desktop } = window;
    await desktop.dbAddAccount(added);
    if (!(await desktop.dbGetSettings())) await desktop.dbCreateSettings({});
    await desktop.setAppSelection({ lumivane: false, timer: true, documentEditor: false });
    return desktop.getAppFlags();
  }, account);
  expect(flags).toMatchObject({ appMode: 'both', storedAppMode: 'timer' });

  // The window opens for it, and has to be told once it can hear.
  await app.menus.choose('dock', ['Add Timer']);
  const timer = await app.waitForWindow(TIMER);
  await timer.getByRole('dialog', { name: 'Add timer' }).waitFor();
  await page.evaluate(() => void window.desktop.relaunchApp());
  expect(await app.exit()).toBe(0);

  app = await launch();
  await app.waitForWindow(TIMER);
  const menu = await trayMenu();
  expect(menu.map(({ label }) => label)).not.toContain('Show Lumivane');
  const accounts = menu.find(({ label }) => label === 'Accounts')?.items;
  expect(accounts?.[0]).toMatchObject({ label: 'Acme', checked: true });
});

it('hides and shows the Timer from the tray', async () => {
  const isVisible = async () => (await app.window(TIMER))?.visible;
  await chooseFromTray('Hide Timer');
  expect(await isVisible()).toBe(false);
  await chooseFromTray('Show Timer');
  expect(await isVisible()).toBe(true);
});

it('keeps the small Timer on top when the tray no longer asks for it', async () => {
  const timer = await app.waitForWindow(TIMER);
  const isSetTo = (key: 'compactMode' | 'stayOnTop', value: boolean) =>
    app.waitFor(`${key}: ${value}`, () =>
      timer.evaluate(
        async ([name, wanted]) => (await window.desktop.dbGetSettings())?.[name] === wanted,
        [key, value] as const,
      ),
    );
  await app.press(TIMER, 'Control+Shift+m');
  await isSetTo('compactMode', true);
  for (const isWanted of [true, false]) {
    await app.menus.choose('tray', ['Keep Timer on Top']);
    await isSetTo('stayOnTop', isWanted);
    expect((await app.window(TIMER))?.alwaysOnTop).toBe(true);
  }
  await app.press(TIMER, 'Control+Shift+m');
  await isSetTo('compactMode', false);
});

it('takes new shortcuts at once, and tells of one that another app holds', async () => {
  const page = await app.waitForWindow(TIMER);
  await app.shortcuts.holdByOther(['CommandOrControl+Alt+X']);
  await save(page, {
    notepadShortcut: 'CommandOrControl+Alt+K',
    quickAddTaskShortcut: 'CommandOrControl+Alt+X',
  });
  await app.waitFor('the new shortcut', async () =>
    (await app.shortcuts.read()).includes('CommandOrControl+Alt+K'),
  );
  expect(await page.evaluate(() => window.desktop.getShortcutStatus())).toEqual({
    quickLogTime: 'registered',
    quickAddTask: 'failed',
    notepad: 'registered',
    showTimerWindow: 'registered',
  });
  expect(await app.shortcuts.press('CommandOrControl+Alt+N')).toBe(false);
  await app.pressShortcut('CommandOrControl+Alt+K');
  const notepad = await app.waitForWindow('notepad-window');

  // Every open page follows what another one saved.
  const theme = () => notepad.evaluate(() => document.documentElement.className);
  for (const chosen of ['dark', 'light'] as const) {
    await save(page, { theme: chosen });
    await expect.poll(theme).toBe(chosen === 'dark' ? 'dark' : '');
  }
});
