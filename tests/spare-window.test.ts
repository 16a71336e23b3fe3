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
  expect((await app.window('quick-log-time-window'))?.id).not.toBe(id);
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
