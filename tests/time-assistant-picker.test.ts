import { openRecordedDays, type RecordedDayScene } from '@dev/profile/recorded-day-scene';
import { afterAll, beforeAll, expect, it } from 'vitest';

let scene: RecordedDayScene;
beforeAll(async () => {
  scene = await openRecordedDays();
});
afterAll(() => scene?.end());

it('gives the keyboard to the project picker once the projects are there', async () => {
  const { page, site } = scene;
  const late = await site.control.fault({ path: '*/projects.json', fault: { instead: 'hold' } });
  // It may have read them already.
  await page.reload();
  // Today may have nothing yet.
  await page.getByRole('button', { name: 'Previous day' }).click();
  await page.getByRole('button', { name: 'Pick project' }).first().click();
  const picker = page.getByRole('dialog').getByRole('combobox').first();
  await expect.poll(() => picker.isDisabled()).toBe(true);
  // The browser takes the focus from what is disabled, a moment later.
  await page.locator('body:focus, body:not(:has(:focus))').waitFor();
  await late.remove();
  await page.locator('#assignProjectPicker:focus').waitFor();
});
