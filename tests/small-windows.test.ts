import type { AccountRecord } from '@common/accounts/records';
import type { PageBridge } from '@common/bridge/page-bridge';
import { launchDesktop, type Desktop } from '@dev/desktop/driver';
import { ACME, BETA, startTestSite, type TestSite } from '@dev/site/testing';
import { mkdir, mkdtemp, rm, writeFile } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import path from 'node:path';
import type { Page } from 'playwright-core';
import { expect, it } from 'vitest';
import { openPlainPage } from './plain-page';
import { answerPrompt, waitForPrompt } from './prompts';
import { shareApp } from './share-app';

/** In the pages, where the functions given to `evaluate` run. */
declare const window: { desktop: PageBridge };

let site: TestSite;
let home: string;
let app: Desktop;

shareApp(
  async () => {
    site = await startTestSite();
    home = await mkdtemp(path.join(tmpdir(), 'small-windows-'));
    await storeAccounts(home, [account('first', ACME), account('second', BETA)]);
    app = await launchDesktop({ home, site: site.site.endpoint });
  },
  async () => {
    await app?.kill();
    await site?.stop();
    await rm(home, { recursive: true, force: true });
  },
);

it('shows quick windows over everything and passes drafts and tasks between their pages', async () => {
  const logTime = await openPlainPage(app);
  const draft = { taskName: 'Plan the launch', subtasks: ['Invite people'] };
  const created = logTime.evaluate((data) => {
    window.desktop.openQuickAddTaskWindow(data);
    return new Promise((resolve) => window.desktop.onQuickAddTaskCreated(resolve));
  }, draft);
  const addTask = await app.waitForWindow('quick-add-task-window');
  const isQuick = { alwaysOnTop: true, skipTaskbar: true, focused: true, parentId: null };
  expect(await app.window('quick-add-task-window')).toMatchObject(isQuick);
  // From then on it listens, too.
  await expect.poll(() => addTask.getByLabel('Task name').inputValue()).toBe(draft.taskName);
  expect(await addTask.evaluate(() => window.desktop.getQuickAddTaskWindowData())).toEqual(draft);

  const later = { ...draft, taskName: 'Plan it again' };
  const pushed = addTask.evaluate((data) => {
    window.desktop.openQuickAddTaskWindow(data);
    return new Promise((resolve) => window.desktop.onQuickAddTaskDraft(resolve));
  }, later);
  expect(await pushed).toEqual(later);

  // Whoever sent the later draft, the first opener waits for the task.
  const task = { id: 7, accountUuid: 'first' };
  await addTask.evaluate((data) => window.desktop.quickAddTaskCreated(data), task);
  expect(await created).toEqual(task);
  // It says that it keeps the first draft.
  await addTask.getByRole('button', { name: 'OK' }).click();
  await close('quick-add-task-window');

  // It would cover a child of its own.
  await logTime.evaluate(() => window.desktop.openSelectTaskWindow());
  await app.waitForWindow('select-task-window');
  expect(await app.window('select-task-window')).toMatchObject(isQuick);
  await close('select-task-window');
  await hasFocus('quick-log-time-window');
  await close('quick-log-time-window');
});

it('opens windows over the one that asks, and gives it the focus and their answers back', async () => {
  const quick = await openPlainPage(app);
  await quick.evaluate(() => window.desktop.openReportProblem());
  const opener = await app.waitForWindow('report-problem-window');
  await close('quick-log-time-window');
  const parent = await app.window('report-problem-window');
  expect(parent).toMatchObject({ parentId: null, alwaysOnTop: false, skipTaskbar: false });

  async function openOver(name: string, open: () => void): Promise<Page> {
    await opener.evaluate(open);
    const page = await app.waitForWindow(name);
    const child = await app.window(name);
    expect(child, name).toMatchObject({ parentId: parent?.id, modal: true, alwaysOnTop: false });
    expect(centreOf(child?.bounds), name).toEqual(centreOf(parent?.bounds));
    return page;
  }

  const settings = await openOver('settings-window', () => {
    window.desktop.openSettingsWindow('about');
    // While it still opens.
    window.desktop.openSettingsWindow('data');
  });
  expect(settings.url()).toMatch(/\?tab=about$/);
  await settings.getByRole('tab', { name: 'Data', selected: true }).waitFor();
  await close('settings-window');
  await hasFocus('report-problem-window');
  for (const [name, open] of [
    ['manage-accounts-window', () => window.desktop.openManageAccountsWindow()],
    ['send-feedback-window', () => window.desktop.openSendFeedback()],
    ['update-window', () => window.desktop.openUpdateWindow()],
  ] as const) {
    await openOver(name, open);
    await close(name);
    await hasFocus('report-problem-window');
  }

  const selected = opener.evaluate(
    () => new Promise((resolve) => window.desktop.onTaskSelected(resolve)),
  );
  const selectTask = await openOver('select-task-window', () =>
    window.desktop.openSelectTaskWindow({ projectId: 12 }),
  );
  const asked = await selectTask.evaluate(() => window.desktop.getSelectTaskWindowData());
  expect(asked).toEqual({ projectId: 12 });
  const task = { id: 5, content: 'Write the letter' };
  await selectTask.evaluate((chosen) => window.desktop.selectTaskWindowResult(chosen), task);
  expect(await selected).toEqual(task);
  await hasFocus('report-problem-window');
  await close('report-problem-window');
});

it('keeps a window whose page holds on to its input, and ends one whose page has crashed', async () => {
  const page = await openPlainPage(app);
  await page.evaluate(() => {
    addEventListener('beforeunload', (event) => event.preventDefault());
    addEventListener('beforeunload', () => (document.title = 'Asked'));
  });
  const { id, webContentsId } = (await app.window('quick-log-time-window')) ?? raise();
  await app.controls.gestureWindow(id, 'close');
  await page.waitForFunction(() => document.title === 'Asked');
  await openPlainPage(app);
  expect(await app.window('quick-log-time-window')).toMatchObject({ id, visible: true });

  await app.controls.crashPage(webContentsId);
  await app.waitFor('its end', async () => !(await app.window('quick-log-time-window')));
  await openPlainPage(app);
  await close('quick-log-time-window');
});

it('shows a Timer that the tabs hide, and hides one that can be seen', async () => {
  const keys = 'CommandOrControl+Alt+S';
  await app.pressShortcut(keys);
  await (await app.waitForWindow('index')).getByRole('timer').waitFor();
  const { id: timerId, focused } = (await app.window('index')) ?? raise();
  // Whoever types on would stop the timer that runs.
  expect(focused).toBe(false);
  await app.controls.gestureWindow(timerId, 'focus');
  const { id } = (await app.window('tab-window')) ?? raise();
  await app.controls.gestureWindow(id, 'maximize');
  await app.controls.gestureWindow(id, 'focus');
  const isInTab = async () => /^https/.test((await app.keyboardPage()) ?? '');
  await app.waitFor('the keyboard in the tab', isInTab);
  await app.pressShortcut(keys);
  const above = async () => (await app.controls.listWindows()).findLast(({ visible }) => visible);
  const isAbove = async () => (await above())?.id === timerId;
  await app.waitFor('the Timer above the tabs', isAbove);
  // It has left them the focus, and nothing tells of a click on them.
  const strip = await app.waitForWindow('tab-window');
  await app.click('tab-window', strip.getByRole('tab').first());
  await app.waitFor('the tabs above the Timer', async () => !(await isAbove()));
  // The clicked tab gives it to its page, which raises the window once more.
  await app.waitFor('the keyboard in the tab again', isInTab);
  await app.pressShortcut(keys);
  await app.waitFor('the Timer above the tabs again', isAbove);
  const hidings = {
    minimised: () => app.controls.gestureWindow(timerId, 'minimize'),
    'under the tabs': () => app.controls.gestureWindow(id, 'focus'),
  };
  for (const [how, hide] of Object.entries(hidings)) {
    await hide();
    await strip.getByRole('button', { name: 'Options', exact: true }).click();
    const menu = await app.waitForPage('tab-menu');
    await menu.getByRole('menuitem', { name: 'Show Timer' }).click();
    await app.waitFor(`the Timer that was ${how}`, async () => {
      const timer = await app.window('index');
      return timer?.focused && !timer.minimized;
    });
  }
  await app.pressShortcut(keys);
  await app.waitFor('its end', async () => !(await app.window('index'))?.visible);
});

it('hides a Timer on top that stands behind the menu in which that is chosen', async () => {
  const strip = await app.waitForWindow('tab-window');
  const tabs = (await app.window('tab-window')) ?? raise();
  await app.pressShortcut('CommandOrControl+Alt+S');
  const page = await app.waitForWindow('index');
  await page.evaluate(() => window.desktop.setAlwaysOnTop(true));
  const timer = (await app.window('index')) ?? raise();
  const { x, y, width } = tabs.bounds;
  await app.controls.moveWindow(timer.id, x + width - timer.bounds.width, y + 60);
  await app.controls.gestureWindow(timer.id, 'focus');
  await app.controls.gestureWindow(tabs.id, 'focus');
  await strip.getByRole('button', { name: 'Options', exact: true }).click();
  const menu = await app.waitForPage('tab-menu');
  const isBehind = async () => (await app.window('index'))?.alwaysOnTop === false;
  await app.waitFor('the menu above the Timer', isBehind);
  await menu.getByRole('menuitem', { name: 'Hide Timer' }).click();
  await app.waitFor('its end', async () => !(await app.window('index'))?.visible, 5000);
  await app.controls.moveWindow(timer.id, timer.bounds.x, timer.bounds.y);
});

it('lets no window on top cover a report or a question', async () => {
  await app.pressShortcut('CommandOrControl+Alt+S');
  const timer = await app.waitForWindow('index');
  const isOnTop = async (name: string) => (await app.window(name))?.alwaysOnTop;
  await timer.evaluate(() => window.desktop.setAlwaysOnTop(true));
  await app.waitFor('the Timer on top', () => isOnTop('index'));
  await timer.evaluate(() => window.desktop.openReportProblem());
  await app.waitForWindow('report-problem-window');
  expect([await isOnTop('index'), await isOnTop('report-problem-window')]).toEqual([false, false]);
  await close('report-problem-window');
  await app.waitFor('the Timer on top again', () => isOnTop('index'));
  // Who no longer wants it there meanwhile has it below from then on.
  await timer.evaluate(() => window.desktop.openReportProblem());
  await app.waitForWindow('report-problem-window');
  await timer.evaluate(() => window.desktop.setAlwaysOnTop(false));
  await close('report-problem-window');
  expect(await isOnTop('index')).toBe(false);
  await timer.evaluate(() => window.desktop.setAlwaysOnTop(true));
  await app.waitFor('the Timer on top', () => isOnTop('index'));

  // Nobody is signed in there, which the app asks about.
  const link = 'lumivane://document-editor/edit?host=elsewhere.lumivane.example&file=1';
  await app.controls.secondLaunch(['app', link]);
  await waitForPrompt(app, /^Sign in to/);
  expect(await isOnTop('index')).toBe(false);
  await answerPrompt(app, /^Sign in to/, 'Cancel');
  await timer.evaluate(() => window.desktop.closeWindow());
});

it('shows what holds back the tabs above a note when they are clicked', async () => {
  const strip = await app.waitForWindow('tab-window');
  const { id } = (await app.window('tab-window')) ?? raise();
  const link = 'lumivane://document-editor/edit?host=elsewhere.lumivane.example&file=1';
  const openings: Record<string, () => Promise<void>> = {
    'app-prompt': () => app.controls.secondLaunch(['app', link]),
    'add-account-window': () => app.menus.choose('application', ['Accounts', 'Add New...']),
    async 'settings-window'() {
      await strip.getByRole('button', { name: 'Options', exact: true }).click();
      const menu = await app.waitForPage('tab-menu');
      await menu.getByRole('menuitem', { name: 'Settings' }).click();
    },
  };
  for (const [name, open] of Object.entries(openings)) {
    const isAbove = async () =>
      (await app.window(name))?.id ===
      (await app.controls.listWindows()).findLast(({ visible }) => visible)?.id;
    await open();
    await app.waitForWindow(name);
    await app.waitFor(`"${name}" above all`, isAbove);
    await app.pressShortcut('CommandOrControl+Alt+N');
    await hasFocus('notepad-window');
    await app.controls.gestureWindow(id, 'focus');
    await hasFocus(name);
    await app.waitFor(`"${name}" above the note`, isAbove);
    await app.controls.focusOtherApp();
    expect((await app.window(name))?.alwaysOnTop, name).toBe(false);
    if (name === 'app-prompt') await answerPrompt(app, /^Sign in to/, 'Cancel');
    else await close(name);
  }
  await close('notepad-window');
});

it('shows above a note what is opened from the tabs, until that is left', async () => {
  const strip = await app.waitForWindow('tab-window');
  const { id } = (await app.window('tab-window')) ?? raise();
  await app.pressShortcut('CommandOrControl+Alt+N');
  const note = await app.waitForWindow('notepad-window');
  await (await app.page('index'))?.evaluate(() => window.desktop.setAlwaysOnTop(false));
  const openings: Record<string, () => Promise<void>> = {
    'document-editor-window': () => note.evaluate(() => window.desktop.openDocumentEditorWindow()),
    async index() {
      await strip.getByRole('button', { name: 'Options', exact: true }).click();
      const menu = await app.waitForPage('tab-menu');
      await menu.getByRole('menuitem', { name: 'Show Timer' }).click();
    },
  };
  const above = async () => (await app.controls.listWindows()).findLast(({ visible }) => visible);
  for (const [name, open] of Object.entries(openings)) {
    await hasFocus('notepad-window');
    await open();
    await hasFocus(name);
    const opened = (await above()) ?? raise();
    expect(opened.focused, name).toBe(true);
    await app.controls.gestureWindow(id, 'focus');
    expect((await app.window('notepad-window'))?.alwaysOnTop).toBe(true);
    await app.controls.gestureWindow(opened.id, 'close');
    await app.pressShortcut('CommandOrControl+Alt+N');
  }
  await hasFocus('notepad-window');
  await app.controls.gestureWindow(id, 'focus');
  await app.press('tab-window', 'Control+Shift+k');
  await app.waitFor('the palette above the note', async () => (await above())?.id === id);
  await app.press('command-palette', 'Escape');
  const isBack = async () => (await app.window('notepad-window'))?.alwaysOnTop;
  await app.waitFor('the note above the tabs', isBack);
  await close('notepad-window');
});

it('shows above a note why a link leads nowhere, and goes on in the note', async () => {
  await app.pressShortcut('CommandOrControl+Alt+N');
  await hasFocus('notepad-window');
  await app.controls.secondLaunch(['app', `lumivane://document-editor/edit?host=${ACME}`]);
  await hasFocus('document-editor-window');
  const above = (await app.controls.listWindows()).findLast(({ visible }) => visible);
  expect(above?.focused).toBe(true);
  await app.controls.gestureWindow(above?.id ?? 0, 'close');
  await hasFocus('notepad-window');
  expect((await app.window('notepad-window'))?.alwaysOnTop).toBe(true);
  await close('notepad-window');
});

it('takes the tabs and the other windows to the account that a page asks for', async () => {
  const page = await openPlainPage(app);
  await page.evaluate(() => window.desktop.openManageAccountsWindow());
  const follower = await app.waitForWindow('manage-accounts-window');
  const told = follower.evaluate(
    () => new Promise((resolve) => window.desktop.onAccountChanged(resolve)),
  );
  await page.evaluate(() => window.desktop.requestAccountSwitch('second'));
  expect(await told).toBe('second');
  await app.waitForPage(`https://${BETA}/`);
  expect(await page.evaluate(() => window.desktop.getCurrentAccountUuid())).toBe('second');
});

it('changes the account also where the document editor runs alone', async () => {
  expect(await app.quit()).toBe(0);
  const environment = { LV_APP_MODE: 'doceditor' };
  app = await launchDesktop({ home, site: site.site.endpoint, environment });
  const editor = await app.waitForWindow('document-editor-window');
  await editor.locator('#app > *').first().waitFor();
  const page = await openPlainPage(app);
  const settings = await page.evaluate(() => window.desktop.dbGetSettings());
  const other = settings?.lastSelectedAccountUuid === 'second' ? 'first' : 'second';
  await page.evaluate((uuid) => window.desktop.requestAccountSwitch(uuid), other);
  await expect.poll(() => page.evaluate(() => window.desktop.getCurrentAccountUuid())).toBe(other);
});

function raise(): never {
  throw new Error('The window is gone');
}

/** With the Close button of the window's own title bar. */
async function close(name: string): Promise<void> {
  const page = await app.waitForWindow(name);
  await app.click(name, page.getByRole('button', { name: 'Close' }).first());
  await app.waitFor(`the end of "${name}"`, async () => !(await app.window(name)));
}

const hasFocus = (name: string) =>
  app.waitFor(`the focus of "${name}"`, async () => (await app.window(name))?.focused);

interface Bounds {
  x: number;
  y: number;
  width: number;
  height: number;
}

const centreOf = (bounds?: Bounds): number[] | undefined =>
  bounds && [bounds.x + bounds.width / 2, bounds.y + bounds.height / 2];

function account(uuid: string, host: string): AccountRecord {
  const url = `https://${host}/`;
  return {
    _id: uuid,
    type: 'account',
    uuid,
    account: {
      installation: { id: 1, name: uuid, url, apiEndPoint: url, region: 'US', code: uuid },
      user: { id: 1, firstName: 'Nora', lastName: 'Lindqvist', email: '', avatar: '' },
      EU: false,
    },
  };
}

async function storeAccounts(inHome: string, accounts: AccountRecord[]): Promise<void> {
  const folder = path.join(inHome, '.config/LumivaneTimer');
  await mkdir(folder, { recursive: true });
  const lines = accounts.map((record) => `${JSON.stringify(record)}\n`);
  await writeFile(path.join(folder, 'timer.db'), lines.join(''));
}
