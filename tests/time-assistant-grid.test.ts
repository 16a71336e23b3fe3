import { openRecordedDays, type RecordedDayScene } from '@dev/profile/recorded-day-scene';
import { ACME } from '@dev/site/testing';
import { expect, it } from 'vitest';
import { shareApp } from './share-app';

let scene: RecordedDayScene;
shareApp(
  async () => {
    scene = await openRecordedDays({
      person: 'designer',
      settings: { timeAssistantGridView: true },
    });
  },
  () => scene?.end(),
);

it('turns a day into logged time by keyboard alone', async () => {
  const { page, site } = scene;
  const press = async (...keys: string[]): Promise<void> => {
    for (const key of keys) await page.keyboard.press(key);
  };
  const focused = page.locator(':focus');
  const rows = page.locator('[data-row^="sug-"]');

  await page.getByRole('button', { name: 'Previous day' }).focus();
  await press('Enter');
  await page.getByRole('tab', { name: 'Timeline' }).focus();
  await press('ArrowRight', 'Enter');
  await rows.first().waitFor();
  const count = await rows.count();
  const [first, second] = await Promise.all(
    [0, 1].map((place) => rows.nth(place).getAttribute('data-row')),
  );

  // A project for one suggestion…
  await rows.first().focus();
  await press('ArrowRight', 'ArrowRight', 'ArrowRight', 'Enter');
  const dialog = page.getByRole('dialog', { name: 'Assign project' });
  await dialog.getByLabel('Project').and(page.locator(':enabled')).focus();
  await press('Enter');
  await page.getByRole('option').filter({ hasText: 'Everyday Work' }).waitFor();
  await page.keyboard.type('Everyday');
  await press('Enter');
  await dialog.getByText('Everyday Work').waitFor();
  await press('Control+Enter');
  const filter = (name: string) => page.getByRole('button', { name, exact: true });
  await filter('Ready 1').waitFor();
  await dialog.waitFor({ state: 'detached' });
  expect(await focused.textContent()).toContain('Everyday Work');

  // …another one hidden, and the focus stays where it was…
  await page.locator(`[data-row="${second}"]`).focus();
  await press('ArrowRight', 'ArrowRight', 'ArrowRight', 'ArrowRight');
  expect(await focused.getAttribute('aria-label')).toBe('Edit details');
  await page.locator(`[data-row="${second}"]`).focus();
  await press(' ');
  await page.getByRole('button', { name: 'Hide', exact: true }).first().focus();
  await press('Enter');
  await filter('Hidden 1').waitFor();
  await expect.poll(() => focused.getAttribute('data-row')).toBe(second);

  // …and what is ready logged.
  await page.getByRole('button', { name: 'Log all ready' }).focus();
  await press('Enter');
  await page.getByRole('dialog').waitFor();
  await press('Control+Enter');
  await filter('Logged 1').waitFor();
  expect(await rows.count()).toBe(count);
  expect(await page.locator(`[data-row="${first}"].logged`).count()).toBe(1);
  const logs = await site.control.requests({ method: 'POST', path: '/*/time_entries.json' });
  expect(logs).toHaveLength(1);
  expect(await site.control.records(ACME, 'timeLogs')).not.toHaveLength(0);
});

it('shows what came of the timeline’s requests after somebody has turned to the grid', async () => {
  const { page, site } = scene;
  const held = await Promise.all(
    ['*/time_entries.json', '*/api/v3/time/*.json'].map((path) =>
      site.control.fault({ path, fault: { stored: true, instead: 'hold' }, times: 1 }),
    ),
  );
  /** Sends the dialog, and closes it before the answer. */
  async function send(description: string): Promise<void> {
    await page.getByRole('textbox', { name: 'Description' }).fill(description);
    await page.keyboard.press('Control+Enter');
    const isStored = async (): Promise<boolean> =>
      (await site.control.records(ACME, 'timeLogs')).some((log) => log.description === description);
    await expect.poll(isStored).toBe(true);
    await page.keyboard.press('Escape');
  }

  await page.keyboard.press('Escape');
  const isToday = await page.getByRole('button', { name: 'Next day' }).isDisabled();
  if (isToday) await page.getByRole('button', { name: 'Previous day' }).click();
  await page.getByRole('tab', { name: 'Timeline' }).click();
  const logged = page.locator('[data-timelog]');
  await logged.first().click();
  await send('Changed on its way');
  const id = await page.locator('[data-log-id^="sug-"]').first().getAttribute('data-log-id');
  const card = page.locator(`[data-log-id="${id}"]`);
  await card.getByRole('button', { name: 'Pick project' }).click();
  await page.keyboard.type('Everyday');
  await page.getByRole('option').filter({ hasText: 'Everyday Work' }).waitFor();
  await page.keyboard.press('Enter');
  await page.keyboard.press('Control+Enter');
  await card.getByRole('button', { name: 'Log time' }).click();
  await send('Logged on its way');

  await page.getByRole('tab', { name: 'Grid' }).click();
  await Promise.all(held.map((fault) => fault.release()));
  await page.locator(`[data-row="${id}"].logged`).waitFor();
  await page.getByRole('tab', { name: 'Timeline' }).click();
  await logged.filter({ hasText: 'Changed on its way' }).waitFor();
});
