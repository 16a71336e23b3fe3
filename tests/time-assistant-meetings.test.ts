import { addDays } from '@common/time/days';
import { tsToLocalDateStr } from '@common/time/local-day';
import { openRecordedDays, type RecordedDayScene } from '@dev/profile/recorded-day-scene';
import { ACME } from '@dev/site/testing';
import type { TimeLog } from '@dev/site/world/records';
import type { Locator, Page } from 'playwright-core';
import { afterEach, expect, it } from 'vitest';
import { shareApp } from './share-app';

const yesterday = tsToLocalDateStr(addDays(new Date(), -1).getTime());
const at = (clock: string): string => new Date(`${yesterday}T${clock}`).toISOString();

let scene: RecordedDayScene;
let page: Page;
shareApp(
  async () => {
    scene = await openRecordedDays();
    page = scene.page;
    // Of yesterday all have begun.
    await moveOnSite('Budget talk', '10:00', '11:00');
    await moveOnSite('Supplier demo', '12:00', '13:00');
    await page.setViewportSize({ width: 1600, height: 900 });
    await page.getByRole('button', { name: 'Previous day' }).click();
  },
  () => scene?.end(),
);
afterEach(() => scene.site.control.clearFaults());

async function moveOnSite(title: string, start: string, end: string): Promise<void> {
  const { control } = scene.site;
  const events = await control.records(ACME, 'events');
  // Everybody invited has a record of it.
  for (const { id } of events.filter((event) => event.title === title)) {
    await control.changeRecord(ACME, 'events', id, { start: at(start), end: at(end) });
  }
}

const panel = (): Locator => page.getByRole('complementary', { name: 'Suggestions' });
const suggestionOf = (title: string): Locator =>
  panel().locator('[data-log-id]').filter({ hasText: title });
const calendarCard = (title: string): Locator =>
  page.locator('[data-timeline-card]').filter({ hasText: title });

/** Gives a meeting another start, and a project. */
async function edit(title: string, start: string): Promise<void> {
  await suggestionOf(title).getByRole('button', { name: 'Edit details' }).click();
  const dialog = page.getByRole('dialog', { name: 'Edit suggestion' });
  await dialog.getByLabel('Start time').focus();
  await page.keyboard.type(start);
  await page.keyboard.press('Enter');
  await dialog.getByLabel('Project').click();
  await page.getByRole('option').filter({ hasText: 'Everyday Work' }).click();
  await dialog.getByRole('button', { name: 'Update' }).click();
  await dialog.waitFor({ state: 'detached' });
}

async function logOf(title: string): Promise<TimeLog | undefined> {
  const logs = await scene.site.control.records(ACME, 'timeLogs');
  return logs.find(({ description }) => description.includes(title));
}

it('shows where a meeting was moved to while the computer slept', async () => {
  const { power } = scene.app;
  await calendarCard('Budget talk').waitFor();
  await power.raise('suspend');
  await moveOnSite('Interview for the open position', '14:00', '15:00');
  await power.raise('resume');
  await calendarCard('Interview for the open position').getByText('14:00 – 15:00').waitFor();
});

it('leaves what somebody goes for under the pointer when a meeting comes in above', async () => {
  const { power } = scene.app;
  await suggestionOf('Budget talk').waitFor();
  const second = panel().locator('[data-log-id]').nth(1);
  const id = await second.getAttribute('data-log-id');
  const box = await second.boundingBox();
  const isMoved = calendarCard('Interview for the open position').getByText('08:00 – 08:30');
  await power.raise('suspend');
  await moveOnSite('Interview for the open position', '08:00', '08:30');
  await power.raise('resume');
  let moves = 0;
  await expect
    .poll(async () => {
      await page.mouse.move((box?.x ?? 0) + 20 + (++moves % 2), (box?.y ?? 0) + 20);
      return isMoved.count();
    })
    .toBe(1);
  expect(await panel().locator(`[data-log-id="${id}"]`).boundingBox()).toEqual(box);
});

it('logs a meeting at the start that somebody gave it, alone and with others', async () => {
  await edit('Budget talk', '1020');
  await suggestionOf('Budget talk').getByText('10:20 – 11:20').waitFor();
  await edit('Supplier demo', '1240');
  await suggestionOf('Supplier demo').getByText('12:40 – 13:40').waitFor();

  await calendarCard('Budget talk')
    .getByRole('button', { name: /^Log 1h/ })
    .click();
  await expect.poll(async () => (await logOf('Budget talk'))?.timeLogged).toBe(at('10:20'));

  await page.locator('.ready-bar').getByRole('button', { name: /^Log/ }).click();
  await page.getByRole('dialog').getByRole('button', { name: /^Log/ }).click();
  await expect.poll(async () => (await logOf('Supplier demo'))?.timeLogged).toBe(at('12:40'));
});
