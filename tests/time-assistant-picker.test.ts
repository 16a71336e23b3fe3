import { openRecordedDays, type RecordedDayScene } from '@dev/profile/recorded-day-scene';
import { ACME } from '@dev/site/testing';
import { afterAll, beforeAll, expect, it } from 'vitest';

let scene: RecordedDayScene;
beforeAll(async () => {
  scene = await openRecordedDays();
});
afterAll(() => scene?.end());

it('gives the keyboard to the project picker once the projects are there', async () => {
  const { page, site, home } = scene;
  const late = await site.control.fault({ path: '*/projects.json', fault: { instead: 'hold' } });
  // The page may have read them already, and the app keeps them until something is written.
  await page.evaluate((request) => window.desktop.apiRequest(request), {
    accountUuid: home.accounts[0].uuid,
    url: `https://${ACME}/unknown.json`,
    method: 'POST',
  });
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
