import { openRecordedDays, type RecordedDayScene } from '@dev/profile/recorded-day-scene';
import { ACME } from '@dev/site/testing';
import { afterAll, beforeAll, expect, it } from 'vitest';

let scene: RecordedDayScene;
beforeAll(async () => {
  scene = await openRecordedDays({
    person: 'designer',
    settings: { timeAssistantGridView: true },
  });
});
afterAll(() => scene?.end());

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
  await dialog.getByLabel('Project').focus();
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
