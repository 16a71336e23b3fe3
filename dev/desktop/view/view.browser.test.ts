import { mkdtemp, rm } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import path from 'node:path';
import type { Browser, Page } from 'playwright-core';
import { afterAll, afterEach, beforeAll, expect, it } from 'vitest';
import { openBrowser } from '../../browser';
import { buildFixture } from '../driver/fixture/build';
import type { Fixture } from '../driver/fixture/build';
import { runForPeople } from '../driver/people';
import type { PeopleRun } from '../driver/people';

let fixture: Fixture;
let home: string;
let run: PeopleRun;
let browser: Browser;

beforeAll(async () => {
  fixture = await buildFixture();
  home = await mkdtemp(path.join(tmpdir(), 'lumivane-view-'));
  run = await runForPeople({ home, scaleFactor: 2, ...fixture.paths });
  browser = await openBrowser();
});

afterAll(async () => {
  await browser?.close();
  await run?.stop();
  await rm(home, { recursive: true, force: true, maxRetries: 5 });
  await fixture.remove();
});

// An open view has the app draw for it, too.
afterEach(() => Promise.all(browser.contexts().map((context) => context.close())));

async function openView(width: number, height: number): Promise<Page> {
  const view = await browser.newPage({ viewport: { width, height } });
  await view.goto(run.address);
  return view;
}

it('shows the app to a person, who clicks, types and answers a native dialog in it', async () => {
  const view = await openView(1280, 800);
  const notes = view.locator('.window[aria-label="Notes"]');
  const press = (x: number, y: number): Promise<void> =>
    notes.locator('.content').click({ position: { x, y } });

  await press(140, 55);
  await view.keyboard.type('Hi');
  await view.keyboard.press('Control+n');
  await press(30, 55);
  await view.getByRole('button', { name: 'Delete' }).click();
  await view.locator('dialog').waitFor({ state: 'detached' });

  // The page's picture changed where its answer stands, and not to an empty one. It is as dense as
  // the screen.
  await expect
    .poll(() =>
      notes
        .locator('canvas')
        .first()
        .evaluate((canvas: HTMLCanvasElement) => {
          const pixels = canvas.getContext('2d')?.getImageData(490, 80, 120, 48).data ?? [];
          return [...pixels].some((value, at) => at % 4 === 0 && value < 100);
        }),
    )
    .toBe(true);
});

it('writes and clicks in an app that answers late', async () => {
  const view = await browser.newPage({ viewport: { width: 1280, height: 800 } });
  let delay = 0;
  await view.routeWebSocket(/./, (socket) =>
    socket.connectToServer().onMessage((message) => setTimeout(() => socket.send(message), delay)),
  );
  await view.goto(run.address);
  await view.locator('.window canvas').first().waitFor();
  delay = 600;
  // The click follows the letters, none of which waits for an answer.
  await view.keyboard.type('letter'.repeat(20));
  await view.locator('.window[aria-label="Notes"] .content').click({ position: { x: 30, y: 55 } });
  await view.getByRole('button', { name: 'Keep' }).click();
  await view.locator('dialog').waitFor({ state: 'detached' });

  await choose(view, 'Save');
  await view.locator('dialog').waitFor();
  const asked = view.waitForEvent('dialog').then((dialog) => dialog.dismiss());
  await view.keyboard.press('Enter');
  await asked;
  await view.keyboard.press('Escape');
  await view.locator('dialog').waitFor({ state: 'detached' });
});

it("opens a field's list and calendar, and takes the keys that count everywhere", async () => {
  const view = await openView(1280, 800);
  const window = view.locator('.window').first();
  const press = (x: number, y: number): Promise<void> =>
    window.locator('.content').click({ position: { x, y } });

  await press(50, 310);
  await view.getByRole('menu').waitFor();
  await view.keyboard.type('blu');
  await view.keyboard.press('Enter');
  await view.locator('.window[aria-label="Blue"]').waitFor();
  await press(275, 310);
  await view.locator('.picker').fill('2026-03-09');
  await view.locator('.window[aria-label="Blue2026-03-09"]').waitFor();

  // The first key closes the calendar.
  for (const key of ['Escape', 'Control+Alt+n']) await view.keyboard.press(key);
  await view.getByRole('heading', { name: 'Shortcut' }).click();
});

/** Chooses from the app's own menu. */
async function choose(view: Page, label: string): Promise<void> {
  await view.getByRole('button', { name: 'Menu' }).click();
  await view.locator('.menu-item', { hasText: 'Notes' }).first().hover();
  await view.locator('.menu-item .menu-item', { hasText: label }).click();
}

it('has the keyboard again after a menu, and leads to the developer tools', async () => {
  const view = await openView(1024, 700);
  await view.clock.install();
  await view.locator('.window canvas').first().waitFor();
  const menu = view.getByRole('menu').first();
  for (const state of ['visible', 'detached', 'visible'] as const) {
    await view.getByRole('button', { name: 'Menu' }).click();
    await menu.waitFor({ state });
  }
  for (const key of ['Escape', 'Control+Alt+n']) await view.keyboard.press(key);
  const notice = view.getByRole('heading', { name: 'Shortcut' });
  await notice.waitFor();
  await view.clock.fastForward('00:12');
  await notice.waitFor({ state: 'detached' });

  const tools = view.waitForEvent('popup');
  await choose(view, 'Inspect');
  await expect.poll(async () => (await tools).title()).toBe('DevTools');
});

it('begins where the app wants a file to be chosen, which a double click does', async () => {
  const view = await openView(1280, 800);
  await choose(view, 'Attach');
  const folder = view.getByLabel('Folder');
  await expect.poll(() => folder.inputValue()).toMatch(/renderer$/);
  await folder.press('Escape');
  await view.locator('dialog').waitFor({ state: 'detached' });

  await choose(view, 'Attach');
  await view.getByRole('button', { name: 'notes/' }).click();
  await view.getByRole('button', { name: 'index.html' }).dblclick();
  await view.locator('dialog').waitFor({ state: 'detached' });
});

it('saves in the folder that was typed last, and asks before it replaces a file', async () => {
  const view = await openView(1280, 800);
  await choose(view, 'Save');
  const folder = view.getByLabel('Folder');
  await expect.poll(() => folder.inputValue()).toMatch(/notes$/);
  const refused = view.waitForEvent('dialog').then((dialog) => dialog.dismiss());
  await view.keyboard.press('Enter');
  await refused;

  view.once('dialog', (dialog) => void dialog.accept());
  await folder.fill((await folder.inputValue()).replace(/notes$/, 'embedded'));
  await view.getByRole('button', { name: 'Save' }).click();
  await view.getByRole('heading', { name: 'renderer/embedded/index.html' }).click();
});

it('takes ⌘ on a Mac for Ctrl', async () => {
  const view = await openView(1280, 800);
  await view.addInitScript("Object.defineProperty(navigator, 'platform', { value: 'MacIntel' })");
  await view.reload();
  await view.locator('.window canvas').first().waitFor();
  await view.keyboard.press('Meta+Alt+n');
  await view.getByRole('heading', { name: 'Shortcut' }).click();
});

it("leaves neither a mouse's way back nor a file beside the windows to the browser", async () => {
  const view = await openView(1280, 800);
  const content = view.locator('.window .content').first();
  await content.click({ position: { x: 140, y: 55 } });
  const { x = 0, y = 0 } = (await content.boundingBox()) ?? {};
  const mouse = await view.context().newCDPSession(view);
  for (const type of ['mousePressed', 'mouseReleased'] as const)
    await mouse.send('Input.dispatchMouseEvent', { type, x: x + 30, y: y + 55, button: 'back' });
  await content.click({ position: { x: 30, y: 55 } });
  // The app asks once, since only one press was a click.
  await view.getByRole('button', { name: 'Keep' }).click();
  await view.locator('dialog').waitFor({ state: 'detached' });

  const isTaken = (selector: string, name: string) =>
    view
      .locator(selector)
      .first()
      .evaluate((element, type) => {
        const event = new MouseEvent(type, { bubbles: true, cancelable: true });
        return !element.dispatchEvent(event);
      }, name);
  expect(await isTaken('.window .content', 'mouseup')).toBe(true);
  expect(await isTaken('#desktop', 'drop')).toBe(true);
});

it('fits the screen again that the person comes back to', async () => {
  const view = await openView(1280, 800);
  const left = async () => (await view.locator('.window').first().boundingBox())?.x;
  const before = await left();
  await openView(1000, 700);
  await expect.poll(left).not.toBe(before);
  await view.evaluate(() => dispatchEvent(new Event('focus')));
  await expect.poll(left).toBe(before);
});

it('pastes what was copied last, in the app or elsewhere', async () => {
  const view = await openView(1280, 800);
  await view.context().grantPermissions(['clipboard-read', 'clipboard-write']);
  const copied = async () => {
    // A press has the view look at the app's clipboard, a moment later.
    await view.keyboard.press('Shift');
    return view.evaluate(() => navigator.clipboard.readText());
  };
  const slowly = { interval: 1000 };
  const copyElsewhere = (text: string) =>
    view.evaluate((copy) => navigator.clipboard.writeText(copy), text);
  const press = async (...keys: string[]) => {
    for (const key of keys) await view.keyboard.press(key);
  };
  await copyElsewhere('old');
  await view
    .locator('.window .content')
    .first()
    .click({ position: { x: 140, y: 55 } });
  await press('Control+a', 'Control+v', 'Control+a', 'n', 'e', 'w', 'Control+a');
  await choose(view, 'Copy');
  await expect.poll(copied, slowly).toBe('new');
  await press('Control+v', 'Control+v', 'Control+a');
  await choose(view, 'Copy');
  await expect.poll(copied, slowly).toBe('newnew');

  await copyElsewhere('er');
  await press('End', 'Control+v', 'Control+a', 'Control+c');
  await expect.poll(copied, slowly).toBe('newnewer');

  await copyElsewhere('est');
  await press('End');
  await choose(view, 'Paste');
  await press('Control+a', 'Control+c');
  await expect.poll(copied, slowly).toBe('newnewerest');
});

it('finds the app again when it has started itself anew', async () => {
  const view = await openView(1280, 800);
  // It says so only until the app is back.
  const told = view.waitForFunction(() => document.body.innerText.includes('The app has quit'));
  await choose(view, 'Restart');
  await told;
  await view.locator('.window canvas').first().waitFor();
});

it('gives nothing to those who lack the token', async () => {
  const { origin } = new URL(run.address);
  expect((await fetch(`${origin}/`)).status).toBe(404);
  expect((await fetch(`${origin}/${'0'.repeat(48)}/`)).status).toBe(404);
  expect((await fetch(run.address)).status).toBe(200);
});
