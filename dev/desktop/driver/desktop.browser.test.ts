import { fileURLToPath } from 'node:url';
import { afterAll, afterEach, beforeAll, expect, it } from 'vitest';
import { buildFixture } from './fixture/build';
import type { Fixture } from './fixture/build';
import { launchDesktop } from './index';
import type { Desktop } from './index';

let fixture: Fixture;
let desktop: Desktop | undefined;

async function launch(): Promise<Desktop> {
  desktop = await launchDesktop(fixture.paths);
  return desktop;
}

beforeAll(async () => {
  fixture = await buildFixture();
});
afterAll(() => fixture.remove());
afterEach(() => desktop?.kill());

it('acts on windows, embedded pages and the system around them', async () => {
  const app = await launch();
  const notes = await app.waitForWindow('notes');
  const reported = (text: string) => notes.getByText(text).waitFor();

  // A native dialog, answered after it opened.
  await app.click('notes', notes.locator('#ask'));
  await app.dialogs.answerNext({ kind: 'message', button: 'Delete' });
  await notes.locator('output', { hasText: 'Delete' }).waitFor();
  expect((await app.dialogs.read())[0]?.parentId).toBe((await app.window('notes'))?.id);

  // An embedded page takes the pointer where it lies.
  const embedded = await app.waitForPage('embedded');
  await app.click('embedded', embedded.locator('#count'));
  await embedded.locator('#count', { hasText: '1' }).waitFor();

  // Keys go to the app, then to its menu, then to the page.
  await app.click('notes', notes.locator('#note'));
  for (const press of ['F2', 'Control+N', 'H', 'i', '.', '(']) await app.press('notes', press);
  await reported('F2 before the page');
  await reported('menu: new');
  expect(await notes.locator('#note').inputValue()).toBe('Hi.(');

  await app.shortcuts.press('Control+Alt+N');
  const [notification] = await app.notifications.read();
  await app.notifications.click(notification?.id ?? '');
  await reported('notification clicked');

  // One clipboard for the main process, the pages and the person.
  await app.press('notes', 'Control+A');
  await app.press('notes', 'Control+C');
  expect(await app.clipboard.read()).toBe('Hi.(');

  // What is dropped has a path, as only the system knows it.
  const file = fileURLToPath(import.meta.url);
  await app.dropFiles('notes', notes.locator('output'), [file]);
  await reported(`dropped ${file}`);

  await app.menus.choose('application', ['Notes', 'Quit']).catch(() => undefined);
  expect(await app.exit()).toBe(0);
});

it('tells which page has the keyboard, what the system looks like and what went wrong', async () => {
  const app = await launch();
  const notes = await app.waitForWindow('notes');
  const embedded = await app.waitForPage('embedded');
  await app.click('embedded', embedded.locator('#count'));
  expect(await app.keyboardPage()).toBe('embedded');
  await app.click('notes', notes.locator('#note'));
  expect(await app.keyboardPage()).toBe('notes');
  await app.controls.focusOtherApp();
  expect(await app.keyboardPage()).toBeUndefined();

  // Also to a page that opens later.
  await app.appearance.setSystemDark(true);
  await app.menus.choose('application', ['Notes', 'Open']);
  const later = await app.waitFor('the later page', async () => {
    const page = await app.page('embedded');
    return page !== embedded && page;
  });
  expect(await later.evaluate(() => matchMedia('(prefers-color-scheme: dark)').matches)).toBe(true);

  await notes.evaluate(() => void setTimeout(() => void Promise.reject(new Error('forgotten'))));
  await expect.poll(() => app.log).toMatch(/page "notes": .*forgotten/);
});
