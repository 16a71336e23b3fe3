// What comes by itself, or late, takes nothing from somebody who has moved on.
import type { PageBridge } from '@common/bridge/page-bridge';
import type { Desktop } from '@dev/desktop/driver';
import { keyPresses } from '@dev/desktop/driver/keys';
import { createSignedInHome, type SignedInHome } from '@dev/profile/signed-in-home';
import { ACME, startTestSite, type TestSite } from '@dev/site/testing';
import type { Page } from 'playwright-core';
import { expect, it } from 'vitest';
import { openPlainPage } from './plain-page';
import { answerPrompt, waitForPrompt } from './prompts';
import { shareApp } from './share-app';

/** In the pages, where the functions given to `evaluate` run. */
declare const window: { desktop: PageBridge };

const NOTEPAD = 'notepad-window';
const SELECT = 'select-task-window';
const EDITOR = 'document-editor-window';
const QUIT = 'Quit without saving?';

let site: TestSite;
let home: SignedInHome;
let app: Desktop;
let note: () => Promise<string>;

shareApp(
  async () => {
    site = await startTestSite();
    home = await createSignedInHome(site);
    ({ app } = await home.launch());
    await app.pressShortcut('CommandOrControl+Alt+N');
    const text = (await app.waitForWindow(NOTEPAD)).getByRole('textbox', {
      name: /^Start writing/,
    });
    await text.waitFor();
    note = async () => (await text.textContent()) ?? '';
  },
  async () => {
    await home?.remove();
    await site?.stop();
  },
);

const focusedWindow = async () =>
  (await app.controls.listWindows()).find(({ focused }) => focused)?.id;

/** In the window that has the keyboard, whichever that is; without the pauses that `app.press` makes. */
async function type(text: string): Promise<void> {
  for (const key of text) {
    const id = await app.waitFor('a window with the keyboard', focusedWindow);
    for (const event of keyPresses(key)) await app.controls.input(id, event);
  }
}

/** For longer than a question takes to appear. */
async function writeOn(): Promise<string> {
  let written = '';
  for (const end = Date.now() + 2000; Date.now() < end; written += 'so ') await type('so ');
  return written.trim();
}

/** A task's page in the tab, and its field for a comment, with the keyboard. */
async function openComment() {
  const [task] = await site.control.records(ACME, 'tasks');
  const address = `https://${ACME}/app/tasks/${task?.id}`;
  const tab = await app.waitForPage(`https://${ACME}/`);
  await tab.goto(address);
  const comment = tab.getByLabel('Comment', { exact: true });
  await app.click(address, comment);
  return { tab, comment };
}

it('lets somebody write on while a link from outside waits with its question', async () => {
  const link = 'lumivane://document-editor/edit?host=elsewhere.lumivane.example&file=1';
  await app.controls.secondLaunch(['app', link]);
  const written = await writeOn();
  expect((await note()).trim()).toBe(written);
  await waitForPrompt(app, /^Sign in to elsewhere/);
  await app.press('app-prompt', 'Escape');
  await app.waitFor('its end', async () => !(await app.window('app-prompt')));
  await type('on');
  expect((await note()).trim()).toBe(`${written} on`);
});

it('shows its question again to whoever presses "Edit File" once more', async () => {
  const [file] = await site.control.records(ACME, 'files');
  const edit = () =>
    app.controls.secondLaunch([
      'app',
      `lumivane://document-editor/edit?host=${ACME}&file=${file?.id}`,
    ]);
  await openComment();
  await edit();
  await waitForPrompt(app, /^Edit /);
  await app.pressShortcut('CommandOrControl+Alt+N');
  await app.waitFor('the notepad', async () => (await app.keyboardPage()) === NOTEPAD);
  await edit();
  await app.waitFor('the question', async () => (await app.keyboardPage()) === 'app-prompt');
  await answerPrompt(app, /^Edit /, 'Cancel');
  await app.waitFor('the notepad again', async () => (await app.keyboardPage()) === NOTEPAD);
});

it('lets somebody write on while the Timer comes for the timer that they start', async () => {
  const { comment } = await openComment();
  const isInComment = async () => /^https/.test((await app.keyboardPage()) ?? '');
  await type('And');
  await app.press('tab-window', 'Control+Shift+y');
  const timer = await app.waitForWindow('index');
  await app.waitFor('the keyboard in the comment', isInComment);
  await type(' so');

  // Once the timer is there, the window comes back for it.
  await timer.getByRole('timer').filter({ hasNotText: '00:00:00' }).waitFor();
  const { id = 0 } = (await app.window('index')) ?? {};
  await app.controls.gestureWindow(id, 'minimize');
  await app.waitFor('the keyboard in the comment', isInComment);
  await app.press('tab-window', 'Control+Shift+y');
  await app.waitFor('the Timer above the tabs', async () => {
    const above = (await app.controls.listWindows()).findLast(({ alwaysOnTop }) => !alwaysOnTop);
    return above?.id === id && !above.minimized;
  });
  await app.waitFor('the keyboard in the comment', isInComment);
  await type(' on');
  expect(await comment.inputValue()).toBe('And so on');
  await comment.fill('');
  await app.controls.gestureWindow(id, 'close');
});

it('takes no space for a press in a Document Editor that comes by itself', async () => {
  const page = await app.waitForWindow(NOTEPAD);
  await page.evaluate(() => window.desktop.openDocumentEditorWindow());
  const editor = await app.waitForWindow(EDITOR);
  await editor.getByRole('button', { name: 'Close' }).focus();
  await app.pressShortcut('CommandOrControl+Alt+N');
  await app.waitFor('the notepad', async () => (await app.keyboardPage()) === NOTEPAD);
  await app.controls.secondLaunch(['app', `lumivane://document-editor/edit?host=${ACME}`]);
  await app.waitFor('the editor', async () => (await app.keyboardPage()) === EDITOR);
  await type('so on ');
  await editor.evaluate(() => undefined);
  const { id = 0, visible } = (await app.window(EDITOR)) ?? {};
  expect(visible).toBe(true);
  await app.controls.gestureWindow(id, 'close');
});

it('lets somebody write on in a page that goes elsewhere by itself', async () => {
  const { tab, comment } = await openComment();
  await type('And ');
  const held = tab.waitForEvent('dialog');
  await tab.evaluate(() => void setTimeout(() => location.assign('/app/people')));
  // The development desktop's browser drops keys until the app has answered it.
  await held;
  await tab.evaluate(() => undefined);
  const written = await writeOn();
  expect((await comment.inputValue()).trim()).toBe(`And ${written}`);
  await answerPrompt(app, 'Leave this page?', 'Leave');
  await tab.waitForURL('**/app/people');
});

it('leaves the keyboard where it is when another window closes by itself', async () => {
  await app.pressShortcut('CommandOrControl+Alt+S');
  const timer = await app.waitForWindow('index');
  await timer.getByRole('timer').waitFor();
  const select = async (): Promise<Page> => {
    await timer.evaluate(() => window.desktop.openSelectTaskWindow());
    await app.waitFor('the keyboard', async () => (await app.keyboardPage()) === SELECT);
    return app.waitForWindow(SELECT);
  };
  const close = async (page: Page): Promise<void> => {
    await page.evaluate(() => window.desktop.closeSelectTaskWindow());
    await app.waitFor('its end', async () => !(await app.window(SELECT)));
  };
  await close(await select());
  await app.waitFor('the Timer to go on', async () => (await app.keyboardPage()) === 'index');

  const page = await select();
  await app.pressShortcut('CommandOrControl+Alt+N');
  await app.waitFor('the notepad', async () => (await app.keyboardPage()) === NOTEPAD);
  const before = await note();
  await close(page);
  await type('on');
  expect(await note()).toBe(`${before}on`);
});

it('asks before a restart or a quit takes what was typed, and keeps it all at "Cancel"', async () => {
  if (!(await app.page('index'))) {
    await app.pressShortcut('CommandOrControl+Alt+S');
    await app.waitForWindow('index');
  }
  const page = await openPlainPage(app);
  const { comment } = await openComment();
  await comment.fill('Half a comment');

  // The app looks for what was typed once its pages have saved their texts: this one has after the first word.
  const isAsked = page.evaluate(
    () =>
      new Promise<void>((resolve) => {
        window.desktop.onSaveTexts(resolve);
        window.desktop.joinSaveTexts();
      }),
  );
  const kept = page.evaluate(() => window.desktop.relaunchApp());
  await isAsked;
  await type('so ');
  await page.evaluate(() => window.desktop.notifyTextsSaved());
  // Who has typed on since would answer the question.
  const words = `Half a commentso ${await writeOn()}`;
  await answerPrompt(app, QUIT, 'Cancel');
  expect(await kept).toEqual({ relaunched: false, reason: 'kept-open' });
  expect((await app.controls.appState()).relaunches).toEqual([]);
  expect((await comment.inputValue()).trim()).toBe(words);
  await comment.fill('');
  await page.evaluate(() => window.desktop.closeQuickLogTimeWindow());

  const timer = await app.waitForPage('index');
  await app.press('index', 'Control+n');
  const name = timer.getByRole('dialog', { name: 'Add timer' }).getByLabel('Timer name');
  await name.fill('Half a name');
  await app.press('index', 'Control+q');
  const question = await waitForPrompt(app, QUIT);
  await question.getByText('What you typed on the Timer').waitFor();
  await answerPrompt(app, QUIT, 'Cancel');
  await app.waitFor('the Timer to go on', async () => (await app.keyboardPage()) === 'index');
  expect(await name.inputValue()).toBe('Half a name');

  void timer.evaluate(() => window.desktop.relaunchApp()).catch(() => undefined);
  await answerPrompt(app, QUIT, 'Quit');
  expect(await app.exit()).toBe(0);
});
