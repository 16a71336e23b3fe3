import type { Locator } from 'playwright-core';
import { afterAll, beforeAll, expect, it } from 'vitest';
import { HOME, TabScene } from './tab-scene';

const STRIP = 'tab-window';

let scene: TabScene;

beforeAll(async () => {
  scene = await TabScene.open();
});
afterAll(() => scene?.close());

/** The strip's tabs by name, the active one marked. */
const tabs = () =>
  scene.strip
    .getByRole('tab')
    .evaluateAll((all) =>
      all.map((tab) => `${tab.textContent?.trim()}${tab.ariaSelected === 'true' ? ' *' : ''}`),
    );

/** Into whatever has the keyboard. */
const press = (keys: string) => scene.app.press(STRIP, keys);

async function type(text: string): Promise<void> {
  for (const key of text) await press(key === ' ' ? 'Space' : key);
}

const activePage = () => scene.app.waitForPage(HOME);

/** As it has when nothing lies over it any more, and once its tab is in front. */
async function pageHasKeyboard(place = ''): Promise<void> {
  await expect.poll(() => scene.app.keyboardPage()).toContain(HOME + place);
  // While a menu is open, a press on the strip only closes it.
  await scene.strip.locator('.press-catcher').waitFor({ state: 'detached' });
}

/** Opens a tab and follows a link of its first page. */
async function openTabAt(place: string): Promise<void> {
  const { app } = scene;
  const before = await activePage();
  await press('Control+t');
  const page = await app.waitFor('the page of the new tab', async () => {
    const found = await app.page(HOME);
    return found !== before && found;
  });
  await app.click(HOME, page.getByRole('link', { name: place, exact: true }).first());
}

async function choose(menu: 'tab-menu' | 'command-palette', item: (page: Locator) => Locator) {
  const page = await scene.app.waitForWindow(menu);
  await scene.app.click(menu, item(page.locator('body')));
}

/** Types at once, as people do, however long the palette takes to come. */
async function runFromPalette(text: string): Promise<void> {
  await pageHasKeyboard();
  await press('Control+Shift+k');
  await type(text);
  await press('Enter');
}

it('opens, closes, reopens and walks through the tabs by key', async () => {
  await openTabAt('Projects');
  await expect.poll(tabs).toEqual(['Home', 'Projects *']);
  await openTabAt('People');
  await expect.poll(tabs).toEqual(['Home', 'Projects', 'People *']);

  await press('Control+Tab');
  await expect.poll(tabs).toEqual(['Home *', 'Projects', 'People']);
  await press('Control+2');
  await expect.poll(tabs).toEqual(['Home', 'Projects *', 'People']);
  await press('Control+w');
  await expect.poll(tabs).toHaveLength(2);
  await press('Control+Shift+t');
  await expect.poll(tabs).toEqual(['Home', 'People', 'Projects *']);
  await press('Control+Shift+Tab');
  await expect.poll(tabs).toEqual(['Home', 'People *', 'Projects']);
  await press('Control+9');
  await expect.poll(tabs).toEqual(['Home', 'People', 'Projects *']);
});

it('zooms by key, from the menus and from the palette', async () => {
  const zoom = async () => {
    const page = await activePage();
    return Math.round((await page.evaluate(() => devicePixelRatio)) * 100);
  };
  // The tab that was gone to last is there.
  await pageHasKeyboard();
  await press('Control+=');
  await expect.poll(zoom).toBe(110);
  await press('Control++');
  await expect.poll(zoom).toBe(125);
  await scene.app.menus.choose('application', ['View', 'Zoom In']);
  await expect.poll(zoom).toBe(150);

  await scene.app.click(STRIP, scene.strip.getByRole('button', { name: 'Options', exact: true }));
  await choose('tab-menu', (menu) => menu.getByRole('button', { name: 'Zoom out' }));
  await expect.poll(zoom).toBe(125);
  // The menu has stayed open, and tells.
  const menu = await scene.app.waitForWindow('tab-menu');
  await expect.poll(() => menu.getByText('125%').isVisible()).toBe(true);
  await press('Escape');

  await runFromPalette('zoom to 50');
  await expect.poll(zoom).toBe(50);
  // In another window, the same keys aren't meant for the tab behind it.
  await scene.app.pressShortcut('CommandOrControl+Alt+L');
  await scene.app.waitForWindow('quick-log-time-window');
  await scene.app.press('quick-log-time-window', 'Control+0');
  await scene.app.press('quick-log-time-window', 'Escape');
  await press('Control+=');
  await expect.poll(zoom).toBe(67);
  await press('Control+0');
  await expect.poll(zoom).toBe(100);
});

it('goes to a tab from the palette, whose page then has the keyboard', async () => {
  await runFromPalette('people');
  await expect.poll(tabs).toEqual(['Home', 'People *', 'Projects']);
  await pageHasKeyboard('app/people');

  await press('Control+Shift+k');
  await scene.app.waitForWindow('command-palette');
  await press('Control+Shift+k');
  await expect.poll(() => scene.app.page('command-palette')).toBeUndefined();
  await pageHasKeyboard();
});

it('changes tabs by key from the find bar, a menu and the palette, too', async () => {
  const openers = new Map([
    ['find-bar', () => press('Control+f')],
    [
      'tab-menu',
      () =>
        scene.app.click(STRIP, scene.strip.getByRole('button', { name: 'Options', exact: true })),
    ],
    ['command-palette', () => press('Control+Shift+k')],
  ]);
  for (const [overlay, open] of openers) {
    await press('Control+1');
    // The first tab's own: going to a tab ends what is open over the former one.
    await expect.poll(() => scene.app.keyboardPage()).toBe(HOME);
    await open();
    await scene.app.waitForWindow(overlay);
    await expect.poll(() => scene.app.keyboardPage()).toBe(overlay);
    await press('Control+2');
    await expect.poll(tabs).toEqual(['Home', 'People *', 'Projects']);
    await expect.poll(() => scene.app.page(overlay)).toBeUndefined();
    await pageHasKeyboard('app/people');
  }
});

it.each([
  ['tab-menu', 'Options'],
  ['account-menu', 'Switch account'],
])('closes the %s at a press on its button, or anywhere else in the strip', async (menu, name) => {
  const button = scene.strip.getByRole('button', { name, exact: true });
  const isOpen = async () => (await scene.app.page(menu)) !== undefined;
  for (const place of [button, scene.strip.locator('header')]) {
    await pageHasKeyboard();
    await scene.app.click(STRIP, button);
    // A press while it still loads is impatience.
    await (await scene.app.waitForWindow(menu)).getByRole('menu').waitFor();
    await expect.poll(() => scene.app.keyboardPage()).toBe(menu);
    await scene.app.click(STRIP, place);
    await expect.poll(isOpen).toBe(false);
    await pageHasKeyboard();
    expect(await isOpen()).toBe(false);
  }
});

it('gives the keyboard back to what had it when the window comes back', async () => {
  const { id = 0 } = (await scene.app.window(STRIP)) ?? {};
  const comeBack = async (): Promise<string | undefined> => {
    await scene.app.controls.gestureWindow(id, 'blur');
    await expect.poll(() => scene.app.keyboardPage()).toBeUndefined();
    await scene.app.controls.gestureWindow(id, 'focus');
    // At first the strip has it, as the system gives it to the window's own page.
    return scene.app.waitFor('the keyboard', async () => {
      const page = await scene.app.keyboardPage();
      return page !== STRIP && page;
    });
  };
  await pageHasKeyboard();
  expect(await comeBack()).toContain(HOME);
  await press('Control+f');
  await expect.poll(() => scene.app.keyboardPage()).toBe('find-bar');
  expect(await comeBack()).toBe('find-bar');

  // Also from a menu that closes above it.
  await scene.app.click(STRIP, scene.strip.getByRole('button', { name: 'Options', exact: true }));
  await expect.poll(() => scene.app.keyboardPage()).toBe('tab-menu');
  await press('Escape');
  await expect.poll(() => scene.app.keyboardPage()).toBe('find-bar');
  await press('Escape');
  await pageHasKeyboard();
});

it('leaves the keys of a text field to the page', async () => {
  const page = await activePage();
  const field = page.getByLabel('Search tasks and projects');
  await scene.app.click(HOME, field);
  await type('Task 9');
  await press('Shift+Home');
  await press('Shift+K');
  await expect.poll(() => field.inputValue()).toBe('K');
  expect(await tabs()).toEqual(['Home', 'People *', 'Projects']);
});

it('keeps and renames a tab from its menu', async () => {
  const openMenu = () =>
    scene.app.click(STRIP, scene.strip.getByRole('tab', { name: 'Projects' }), 'right');
  await openMenu();
  await choose('tab-menu', (menu) => menu.getByText('Keep in all accounts'));
  await openMenu();
  const menu = await scene.app.waitForWindow('tab-menu');
  await expect.poll(() => menu.getByText('Stop keeping in all accounts').isVisible()).toBe(true);
  await choose('tab-menu', (items) => items.getByText('Rename…'));
  await expect.poll(() => scene.strip.getByRole('textbox').isVisible()).toBe(true);
  await press('Control+a');
  await type('Plan');
  // Whoever goes to another tab has done with the name.
  await press('Control+1');
  await expect.poll(tabs).toEqual(['Home *', 'People', 'Plan']);
  await pageHasKeyboard();
});
