// The app by keyboard alone: whatever a window offers can be reached, and the focus is never lost.
import { openRecordedDays, type RecordedDayScene } from '@dev/profile/recorded-day-scene';
import type { Page } from 'playwright-core';
import { DEFAULT_SHORTCUTS } from '@common/settings/shortcuts';
import { expect, it } from 'vitest';
import { alertButton } from './prompts';
import { shareApp } from './share-app';

let scene: RecordedDayScene;
shareApp(
  async () => {
    scene = await openRecordedDays();
    await scene.page.setViewportSize({ width: 1200, height: 756 });
  },
  () => scene?.end(),
);

const focusedName = (page: Page = scene.page) =>
  page.evaluate(() => document.activeElement?.getAttribute('aria-label') ?? 'nothing');

it('goes on from a time block to the button that only shows under the focus', async () => {
  const { page } = scene;
  const block = page.getByRole('group', { name: 'Prepare the client workshop' });
  await block.getByRole('button', { name: 'Prepare the client workshop', exact: true }).focus();
  await page.keyboard.press('Tab');
  await expect.poll(() => focusedName()).toBe('Delete time block');
});

it('opens and deletes a time log, and goes on at the next one', async () => {
  const { page } = scene;
  await page.getByRole('button', { name: 'Previous day' }).click();
  const logs = page.locator('[data-timelog]');
  await expect.poll(() => logs.count()).toBeGreaterThan(2);
  expect(await page.locator('[data-timelog][tabindex="0"]').count()).toBe(1);

  await logs.first().focus();
  await page.keyboard.press('ArrowDown');
  const [deleted, next] = await page.evaluate(() => {
    const { activeElement } = document;
    return [activeElement?.ariaLabel, activeElement?.nextElementSibling?.ariaLabel];
  });
  await page.keyboard.press('Enter');
  await page.getByRole('dialog', { name: 'Edit time' }).waitFor();
  await page.getByRole('button', { name: 'Delete time' }).press('Enter');
  await alertButton(page, 'Delete').press('Enter');

  await page.locator(`[data-timelog][aria-label="${deleted}"]`).waitFor({ state: 'detached' });
  await expect.poll(() => focusedName()).toBe(next);
});

it('goes on at what takes the place of a removed row', async () => {
  const { app, page } = scene;
  await page.evaluate(() => window.desktop?.openSettingsWindow?.('timeAssistant'));
  const settings = await app.waitForWindow('settings-window');
  await settings.getByRole('tab', { name: 'Time Assistant' }).click();
  const field = settings.getByRole('textbox', { name: 'App name to block' });
  for (const name of ['Mail', 'Chess']) {
    await field.fill(name);
    await field.press('Enter');
  }
  await settings.getByRole('button', { name: 'Stop blocking Mail' }).focus();
  // A second press, by a quick hand, was meant for the same row.
  for (let press = 0; press < 2; press += 1) await settings.keyboard.press('Enter');
  await expect.poll(() => focusedName(settings)).toBe('Stop blocking Chess');
  await settings.keyboard.press('Enter');
  await expect.poll(() => focusedName(settings)).toBe('Block an app you used recently');
});

it('goes from the button of a panel into the panel, and from a deleted timer to the list', async () => {
  const { app } = scene;
  await app.pressShortcut(DEFAULT_SHORTCUTS.SHOW_TIMER_WINDOW);
  const timer = await app.waitForWindow('index');
  await timer.getByRole('button', { name: 'Customize columns' }).press('Enter');
  await timer.getByRole('dialog', { name: 'Customize columns' }).waitFor();
  await timer.keyboard.press('Tab');
  await expect.poll(() => focusedName(timer)).toBe('Close');
  await timer.keyboard.press('Escape');

  await timer.getByRole('button', { name: 'Delete timer' }).first().press('Enter');
  await alertButton(timer, 'Delete').press('Enter');
  await expect.poll(() => focusedName(timer)).toBe('Timers');
});
