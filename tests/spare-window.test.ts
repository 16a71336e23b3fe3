import type { Desktop } from '@dev/desktop/driver';
import { keyPresses } from '@dev/desktop/driver/keys';
import { createSignedInHome, type SignedInHome } from '@dev/profile/signed-in-home';
import { startTestSite, type TestSite } from '@dev/site/testing';
import { expect, it } from 'vitest';
import { shareApp } from './share-app';

let site: TestSite;
let home: SignedInHome;
let app: Desktop;

shareApp(
  async () => {
    site = await startTestSite();
    home = await createSignedInHome(site);
    ({ app } = await home.launch());
  },
  async () => {
    await home?.remove();
    await site?.stop();
  },
);

/** The app takes it once its page is complete. Before it has arrived it isn't loading either. */
const readySpare = () =>
  app.waitFor('the spare window', async () => {
    const spare = await app.window('spare-window');
    return spare && spare.requestedUrl !== '' && !spare.isLoading && spare;
  });

it.each([
  ['Control+Alt+L', 'quick-log-time-window', [780, 700]],
  ['Control+Alt+T', 'quick-add-task-window', [860, 750]],
])('opens on %s in the window that waits, like one of its own', async (keys, name, size) => {
  const { id, visible } = await readySpare();
  expect(visible).toBe(false);
  await app.pressShortcut(keys);
  const page = await app.waitForWindow(name);
  await app.waitFor('its focus', async () => (await app.window(name))?.focused);

  const shown = await app.window(name);
  expect(shown).toMatchObject({ id, visible: true, alwaysOnTop: true, title: await page.title() });
  expect([shown?.bounds.width, shown?.bounds.height]).toEqual(size);
  // The mouse's back button would empty the window.
  expect(await page.evaluate(() => history.length)).toBe(1);
  await app.click(name, page.getByRole('button', { name: 'Close' }).first());
  await app.waitFor('its end', async () => !(await app.window(name)));
});

it('opens a window of its own when the page that waits has just died', async () => {
  const { id, webContentsId } = await readySpare();
  await Promise.all([app.controls.crashPage(webContentsId), app.pressShortcut('Control+Alt+L')]);
  await app.waitForWindow('quick-log-time-window');
  const ownId = (await app.window('quick-log-time-window'))?.id ?? id;
  expect(ownId).not.toBe(id);
  await app.controls.gestureWindow(ownId, 'close');
  await app.waitFor('its end', async () => !(await app.window('quick-log-time-window')));
});

it('takes what is typed on the way to it, which presses nothing where the keyboard still is', async () => {
  await app.pressShortcut('Control+Alt+S');
  const timer = await app.waitForWindow('index');
  await timer.getByRole('button', { name: 'Add a timer' }).first().focus();
  const { id = 0 } = (await app.window('index')) ?? {};
  await app.controls.gestureWindow(id, 'focus');
  await app.pressShortcut('Control+Alt+N');
  const keys = [...'I amm', 'Backspace', ...' here'].flatMap(keyPresses);
  await Promise.all(keys.map((key) => app.controls.input(id, key)));

  const note = (await app.waitForWindow('notepad-window')).getByRole('textbox');
  await app.waitFor('the words', async () => (await note.textContent()) === 'I am here');
  expect(await timer.getByRole('dialog').count()).toBe(0);
});

it('takes a time that is pasted on the way to it', async () => {
  const { id = 0 } = (await app.window('tab-window')) ?? {};
  await app.controls.gestureWindow(id, 'focus');
  await app.clipboard.set('1,5');
  await app.pressShortcut('Control+Alt+L');
  await Promise.all(keyPresses('Control+v').map((key) => app.controls.input(id, key)));
  const form = await app.waitForWindow('quick-log-time-window');
  const time = form.getByRole('spinbutton');
  await app.waitFor('the time', async () => (await time.getAttribute('aria-valuenow')) === '90');
  await form.getByLabel('Duration as text').press('Escape');
  await time.press('Escape');
  await app.waitFor('its end', async () => !(await app.window('quick-log-time-window')));
});

it('goes from field to field with what is typed on the way to it, and sends no part of that', async () => {
  await readySpare();
  const { id = 0 } = (await app.window('tab-window')) ?? {};
  await app.controls.gestureWindow(id, 'focus');
  await app.clipboard.set('Call');
  await app.pressShortcut('Control+Alt+L');
  const text = ['Control+v', ...' 2', 'Enter', ...'men', 'Control+Enter'];
  const keys = [...'1:30', 'Tab', 'Space', 'Tab', ...text].flatMap(keyPresses);
  await Promise.all(keys.map((key) => app.controls.input(id, key)));

  const form = await app.waitForWindow('quick-log-time-window');
  const description = form.getByLabel('Description', { exact: true });
  await app.waitFor('the text', async () => (await description.inputValue()) === 'Call 2\nmen');
  expect(await form.getByLabel('Billable').isChecked()).toBe(true);
  expect(await form.getByRole('spinbutton').getAttribute('aria-valuenow')).toBe('90');
});
