import type { PageBridge } from '@common/bridge/page-bridge';
import type { SettingsRecord } from '@common/settings/records';
import type { AppMode } from '@common/shell/records';
import { launchDesktop, runToExit, type Desktop, type LaunchOptions } from '@dev/desktop/driver';
import { createSignedInHome, type SignedInHome } from '@dev/profile/signed-in-home';
import { ACME, startTestSite, type TestSite } from '@dev/site/testing';
import { readdir, readFile } from 'node:fs/promises';
import path from 'node:path';
import { afterAll, afterEach, beforeAll, expect, it } from 'vitest';
import { openPlainPage } from './plain-page';

/** In the pages, where the functions given to `evaluate` run. */
declare const window: { desktop: PageBridge };

let site: TestSite;
let home: SignedInHome;
let app: Desktop | undefined;

beforeAll(async () => {
  site = await startTestSite();
});
afterAll(() => site.stop());

afterEach(async () => {
  await app?.kill();
  app = undefined;
  await home.remove();
});

/** The main person signed in, with these settings from an earlier run. */
async function prepareHome(settings: Partial<SettingsRecord> = {}): Promise<void> {
  const documents = [{ _id: 'settings', type: 'settings' as const, ...settings }];
  home = await createSignedInHome(site, { documents: () => documents });
}

async function launch(options: LaunchOptions = {}): Promise<Desktop> {
  app = await launchDesktop({ ...home.options, ...options });
  return app;
}

/** The last step of the start: from then on the app follows the system. */
const untilStarted = (desktop: Desktop): Promise<unknown> =>
  desktop.waitFor('the shortcuts', async () => (await desktop.shortcuts.read()).length > 0);

/** The messages that the app logged, in their order. */
async function loggedMessages(): Promise<string[]> {
  const folder = path.join(home.folder, '.config/Lumivane Desktop/Logs');
  const files = await readdir(folder);
  const texts = await Promise.all(files.map((file) => readFile(path.join(folder, file), 'utf8')));
  return texts.flatMap((text) =>
    text
      .split('\n')
      .flatMap((line) => /^\S+ \[\w+\] \[\w+\] (.+?)(?: \| |$)/.exec(line)?.[1] ?? []),
  );
}

const storedSettings = async (): Promise<SettingsRecord | null> => {
  const file = await readFile(path.join(home.folder, '.config/LumivaneTimer/timer.db'), 'utf8');
  const documents = file.split('\n').flatMap((line) => (line ? [JSON.parse(line) as object] : []));
  return (
    documents.findLast((one): one is SettingsRecord => '_id' in one && one._id === 'settings') ??
    null
  );
};

it.each([
  ['both', 'tab-window'],
  ['desktop', 'tab-window'],
  ['timer', 'index'],
  ['doceditor', 'document-editor-window'],
] satisfies [AppMode, string][])(
  'starts in mode "%s" with its window alone, and saves before it quits',
  async (appMode, page) => {
    await prepareHome({ appMode });
    const desktop = await launch();
    const window = await desktop.waitForWindow(page);
    // Its frame shows before there is anything to save.
    if (page === 'index') await window.getByRole('timer').waitFor();
    const showsTabs = page === 'tab-window';
    if (showsTabs) await desktop.waitForPage(`https://${ACME}/`);
    const windows = await desktop.controls.listWindows();
    // By now one more may wait out of sight for a shortcut.
    expect(windows.filter(({ url }) => !url.includes('/spare-window/'))).toHaveLength(1);
    expect(await desktop.quit()).toBe(0);

    const steps = [
      'Application ready, initializing',
      'Accounts loaded on startup',
      'App mode resolved',
      ...(showsTabs ? ['TabWindow created with account'] : []),
      'Application quitting, running cleanup',
      'Starting cleanup process',
      ...(page === 'index' ? ['Graceful shutdown finished'] : []),
      ...(showsTabs ? ['Closed web contents views'] : []),
      'Cleanup process completed',
    ];
    const messages = await loggedMessages();
    expect(messages.filter((message) => steps.includes(message))).toEqual(steps);
  },
);

it('falls back to the full app after a start that died', async () => {
  await prepareHome({ appMode: 'timer', appModeBootPending: true });
  const desktop = await launch();
  await desktop.waitForWindow('tab-window');
  expect(await desktop.quit()).toBe(0);
  // The choice stays, and the next start tries it again.
  expect(await storedSettings()).toMatchObject({ appMode: 'timer', appModeBootPending: false });
});

it('hands the arguments of a second launch to the running app, whose window comes forward', async () => {
  await prepareHome({ documentEditorEnabled: true });
  const desktop = await launch();
  await desktop.waitForWindow('tab-window');
  const { id } = (await desktop.window('tab-window')) ?? { id: 0 };
  await desktop.controls.gestureWindow(id, 'minimize');

  expect((await runToExit(home.options)).code).toBe(0);
  await desktop.waitFor('the window in front', async () => {
    const found = await desktop.window('tab-window');
    return found?.focused && !found.minimized;
  });
  // Nobody is signed in there, which the app asks about.
  const link = 'lumivane://document-editor/edit?host=elsewhere.lumivane.example&file=1';
  expect((await runToExit({ ...home.options, args: [link] })).code).toBe(0);
  await desktop.waitForWindow('app-prompt');
  expect(await desktop.quit()).toBe(0);
});

it('opens again where its window was closed, still signed in, with what its pages stored', async () => {
  await prepareHome();
  let desktop = await launch();
  await desktop.waitForWindow('tab-window');
  let page = await desktop.waitForPage(`https://${ACME}/`);
  await page.evaluate(() => localStorage.setItem('note', 'hello'));
  const { id } = (await desktop.window('tab-window')) ?? { id: 0 };
  await desktop.controls.gestureWindow(id, 'unmaximize');
  await desktop.controls.resizeWindow(id, 1000, 700);
  await desktop.controls.moveWindow(id, 120, 80);
  // Closing the primary window quits the app, at once after the move.
  await desktop.controls.gestureWindow(id, 'close');
  expect(await desktop.exit()).toBe(0);

  desktop = await launch();
  await desktop.waitForWindow('tab-window');
  expect(await desktop.window('tab-window')).toMatchObject({
    maximized: false,
    bounds: { x: 120, y: 80, width: 1000, height: 700 },
  });
  // The session lasts as well: a page of the site, not its sign-in.
  page = await desktop.waitForPage(`https://${ACME}/`);
  await page.getByText('Nora Lindqvist').first().waitFor();
  expect(await page.evaluate(() => localStorage.getItem('note'))).toBe('hello');
  expect(await desktop.quit()).toBe(0);
});

it('opens in sight when it was closed into the tray on a monitor that is gone since', async () => {
  await prepareHome({ appMode: 'timer' });
  const desktop = await launch({ platform: 'win32' });
  await desktop.waitForWindow('index');
  await untilStarted(desktop);
  const near = { id: 1, bounds: { x: 0, y: 0, width: 1920, height: 1080 } };
  const far = { id: 2, bounds: { x: 1920, y: 0, width: 1920, height: 1080 } };
  await desktop.screen.setDisplays([near, far]);
  const { id } = (await desktop.window('index')) ?? { id: 0 };
  await desktop.controls.moveWindow(id, 2000, 100);
  await desktop.controls.gestureWindow(id, 'close');
  await desktop.screen.setDisplays([near]);

  await desktop.tray.click();
  await desktop.waitForWindow('index');
  expect(await desktop.window('index')).toMatchObject({ bounds: { x: 1120, y: 100 } });
  expect(await desktop.quit()).toBe(0);
});

it('closes a window that fills the screen into the tray', async () => {
  await prepareHome({ appMode: 'timer' });
  const desktop = await launch({ platform: 'win32' });
  await desktop.waitForWindow('index');
  await untilStarted(desktop);
  const { id } = (await desktop.window('index')) ?? { id: 0 };
  await desktop.controls.gestureWindow(id, 'enterFullScreen');
  await desktop.controls.gestureWindow(id, 'close');
  await desktop.waitFor('the hidden window', async () => {
    const window = await desktop.window('index');
    return window && !window.visible && !window.fullScreen;
  });
  expect(await desktop.quit()).toBe(0);
});

it('offers in the tray to show a Timer that was minimised', async () => {
  await prepareHome({ appMode: 'timer' });
  const desktop = await launch({ platform: 'win32' });
  await desktop.waitForWindow('index');
  const untilOffered = (label: string) =>
    desktop.waitFor(`"${label}" in the tray's menu`, async () =>
      (await desktop.menus.read('tray'))?.some((item) => item.label === label),
    );
  await untilOffered('Hide Timer');
  const { id } = (await desktop.window('index')) ?? { id: 0 };
  await desktop.controls.gestureWindow(id, 'minimize');
  await untilOffered('Show Timer');
  await desktop.controls.gestureWindow(id, 'restore');
  await untilOffered('Hide Timer');
});

it.each([
  ['the app quits', (desktop: Desktop) => desktop.quit()],
  [
    'the computer shuts down',
    async (desktop: Desktop) => {
      await untilStarted(desktop);
      await desktop.power.raise('shutdown');
      return desktop.exit();
    },
  ],
])('saves what the Settings window had not when %s', async (_when, end) => {
  await prepareHome({ volume: 1 });
  const desktop = await launch();
  await desktop.waitForWindow('tab-window');
  const opener = await openPlainPage(desktop);
  await opener.evaluate(() => window.desktop.openSettingsWindow());
  const settings = await desktop.waitForWindow('settings-window');
  await settings.evaluate(() => window.desktop.settingsPendingEdits({ volume: 0.3 }));
  expect(await end(desktop)).toBe(0);
  expect(await storedSettings()).toMatchObject({ volume: 0.3 });
});

it('waits for a page in a tab that has something to save when the app quits', async () => {
  await prepareHome({ volume: 1 });
  const desktop = await launch();
  const strip = await desktop.waitForWindow('tab-window');
  await desktop.waitForPage(`https://${ACME}/`);
  await strip.getByRole('button', { name: 'Options', exact: true }).click();
  const menu = await desktop.waitForPage('tab-menu');
  await menu.getByRole('menuitem', { name: 'Time Assistant', exact: true }).click();
  const page = await desktop.waitForPage('time-assistant-window');
  // It goes by that name before it is there.
  await page.waitForURL(({ protocol }) => protocol === 'file:');
  await page.evaluate(() => {
    const { desktop: bridge } = window;
    bridge.onGracefulShutdown(async () => {
      await bridge.dbSaveSettings({ _id: 'settings', volume: 0.3 });
      bridge.notifyGracefulShutdownComplete();
    });
    bridge.joinGracefulShutdown();
  });
  expect(await desktop.quit()).toBe(0);
  expect(await storedSettings()).toMatchObject({ volume: 0.3 });
});

it('quits although the Timer page no longer answers, and comes back when it is started meanwhile', async () => {
  await prepareHome({ appMode: 'timer' });
  const desktop = await launch();
  await (await desktop.waitForWindow('index')).getByRole('timer').waitFor();
  const { id, webContentsId } = (await desktop.window('index')) ?? { id: 0, webContentsId: 0 };
  await desktop.controls.hangPage(webContentsId);
  // The window is gone for the person, while its page gets the time to save.
  await desktop.controls.gestureWindow(id, 'close');
  await desktop.waitFor('its end', async () => !(await desktop.window('index'))?.visible);
  // What they would open would go again with what is typed in it.
  await desktop.waitFor('the shortcuts’ end', async () => !(await desktop.shortcuts.read()).length);
  const link = 'lumivane://document-editor/file/1';
  for (const argument of [link, '--again']) await desktop.controls.secondLaunch(['app', argument]);
  const { relaunches } = await desktop.controls.appState();
  expect(relaunches.map(({ args }) => args.at(-1))).toEqual([link]);
  expect(await desktop.exit()).toBe(0);
  const messages = await loggedMessages();
  expect(messages).toContain('Graceful shutdown finished');
  expect(messages).toContain('Cleanup process completed');
});

it('comes back on macOS when somebody clicks its icon while it quits', async () => {
  await prepareHome({ appMode: 'timer' });
  const desktop = await launch({ platform: 'darwin' });
  await (await desktop.waitForWindow('index')).getByRole('timer').waitFor();
  // The quit waits for its page.
  await desktop.controls.hangPage((await desktop.window('index'))?.webContentsId ?? 0);
  await Promise.all([desktop.controls.quit(), desktop.controls.activateApp()]);
  expect(await desktop.exit()).toBe(0);
  const message = 'Started while quitting, so the app starts again afterwards';
  expect(await loggedMessages()).toContain(message);
});

it('refuses what a page asks that is not one of its own', async () => {
  await prepareHome();
  const desktop = await launch();
  await desktop.waitForWindow('tab-window');
  const page = await openPlainPage(desktop);
  expect(await page.evaluate(() => window.desktop.dbGetAccounts())).toHaveLength(1);

  // As if something had led the window to a site; the bridge comes with the window.
  await page.goto(`https://${ACME}/`);
  const refused = await page.evaluate(() =>
    window.desktop.dbGetAccounts().then(
      () => 'answered',
      (error: unknown) => String(error),
    ),
  );
  expect(refused).toContain('Only the app itself can ask for this.');
});
