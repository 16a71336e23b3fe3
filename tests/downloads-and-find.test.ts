import { mkdir, readdir, writeFile } from 'node:fs/promises';
import path from 'node:path';
import type { Page } from 'playwright-core';
import { expect, it } from 'vitest';
import { shareApp } from './share-app';
import { HOME, TabScene } from './tab-scene';

const DEVELOPER = `${HOME}app/developer`;

let scene: TabScene;
let page: Page;
let folder: string;

shareApp(
  async () => {
    scene = await TabScene.open();
    folder = path.join(scene.home, 'Downloads');
    await mkdir(folder);
    page = await scene.openTab(DEVELOPER);
  },
  () => scene?.close(),
);

const progress = async () => (await scene.app.window('tab-window'))?.progress;

/** Starts a download by its link. */
const download = (name: string) =>
  page.evaluate((url) => location.assign(url), `${DEVELOPER}/files/${name}`);

it('goes on with a download that was cut, until it is cancelled', async () => {
  await download('slow.bin');
  const bubble = await scene.app.waitForWindow('downloads-overlay');
  const card = bubble.locator('[data-phase]');
  const phase = () => card.getAttribute('data-phase');
  const press = (name: string) =>
    scene.app.click('downloads-overlay', card.getByRole('button', { name }));
  await expect.poll(progress).toBeGreaterThan(0);

  await scene.app.controls.interruptDownloads(true);
  await expect.poll(phase).toBe('failed');
  expect(await progress()).toBe(-1);
  await press('Try again');
  await expect.poll(phase).toBe('downloading');
  await expect.poll(progress).toBeGreaterThan(0);

  await press('Cancel');
  await expect.poll(() => card.count()).toBe(0);
  expect(await progress()).toBe(-1);
  expect(await readdir(folder)).toEqual([]);
});

it('saves beside a file of the same name, and tells whoever was elsewhere', async () => {
  const name = 'Monthly report – May';
  await writeFile(path.join(folder, `${name}.pdf`), 'April');
  await scene.app.controls.focusOtherApp();
  await download('report.pdf');
  const notices = () => scene.app.notifications.read();
  await expect.poll(notices).toMatchObject([{ title: 'Download complete' }]);
  expect((await readdir(folder)).sort()).toEqual([`${name} (1).pdf`, `${name}.pdf`]);
});

it('finds text in the page, match by match, in a bar that moves and closes with Escape', async () => {
  const { app } = scene;
  const { id = 0 } = (await app.window('tab-window')) ?? {};
  await app.controls.gestureWindow(id, 'focus');
  await app.press('tab-window', 'Control+f');
  const bar = await app.waitForWindow('find-bar');
  const field = bar.getByRole('textbox');
  await expect.poll(() => field.evaluate((input) => input === document.activeElement)).toBe(true);
  for (const letter of 'another') await app.press('tab-window', letter);

  const count = () => bar.getByRole('status').innerText();
  await expect.poll(count).toBe('1/3');
  for (const [keys, expected] of [
    ['Enter', '2/3'],
    ['F3', '3/3'],
    ['Shift+F3', '2/3'],
  ] as const) {
    await app.press('tab-window', keys);
    await expect.poll(count).toBe(expected);
  }

  const place = async () => {
    const views = (await app.window('tab-window'))?.views;
    return views?.find(({ url }) => url.includes('/find-bar/'))?.bounds;
  };
  const { x = 0, y = 0 } = (await place()) ?? {};
  const drag = (type: 'mouseDown' | 'mouseMove' | 'mouseUp', by: number) =>
    app.controls.input(id, { type, x: x + 5 - by, y: y + 5 + by });
  await drag('mouseDown', 0);
  for (const by of [10, 90, 200]) await drag('mouseMove', by);
  await drag('mouseUp', 200);
  await expect.poll(place).toMatchObject({ x: x - 200, y: y + 200 });

  // Whoever writes in the page beside the bar goes on there when the system's colours change.
  await app.click(page.url(), page.getByRole('heading').first());
  await app.appearance.setSystemDark(true);
  const ground = async () => (await app.window('tab-window'))?.backgroundColor;
  await expect.poll(ground).not.toBe('#ffffff');
  await expect.poll(() => app.keyboardPage()).toBe(page.url());

  await app.press('tab-window', 'Escape');
  await expect.poll(place).toBeUndefined();
  await expect.poll(() => page.evaluate(() => String(getSelection()))).toBe('');
  await expect.poll(() => app.keyboardPage()).toBe(page.url());
});
