import { openRecordedDays, type RecordedDayScene } from '@dev/profile/recorded-day-scene';
import { ACME } from '@dev/site/testing';
import { afterAll, beforeAll, expect, it } from 'vitest';

let scene: RecordedDayScene;
beforeAll(async () => {
  scene = await openRecordedDays();
});
afterAll(() => scene?.end());

it('takes the project that somebody looks for before the projects are there', async () => {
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
  const picker = page.locator('#assignProjectPicker:focus');
  await picker.waitFor();
  await page.keyboard.press('Enter');
  await page.getByText('Loading…').waitFor();
  await page.keyboard.type('website');
  await late.remove();
  const found = page.getByRole('option', { selected: false }).first();
  const name = await found.textContent();
  expect(name?.toLowerCase()).toContain('website');
  await page.keyboard.press('Enter');
  expect((await picker.textContent())?.trim()).toBe(name?.trim());
});
