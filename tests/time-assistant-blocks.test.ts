import type { DayTimeline } from '@common/time-assistant/records/day';
import { addDays } from '@common/time/days';
import { tsToLocalDateStr } from '@common/time/local-day';
import { openRecordedDays, type RecordedDayScene } from '@dev/profile/recorded-day-scene';
import { ACME } from '@dev/site/testing';
import { expect, it } from 'vitest';
import { shareApp } from './share-app';

const date = tsToLocalDateStr(addDays(new Date(), -1).getTime());

let scene: RecordedDayScene;
shareApp(
  async () => {
    scene = await openRecordedDays();
  },
  () => scene?.end(),
);

const day = (): Promise<DayTimeline> =>
  scene.page.evaluate((wanted) => window.desktop.getDayTimeline(wanted.date, wanted.account), {
    date,
    account: scene.home.accounts[0].uuid,
  });

/** How many suggestions each block's suggestion was merged from; 0 for one that never was. */
async function partsByBlock(): Promise<number[]> {
  const { workBlocks, suggestedLogs } = await day();
  return workBlocks.map(
    ({ id }) =>
      suggestedLogs.find(({ workBlockIds }) => workBlockIds.includes(id))?.mergedPartCount ?? 0,
  );
}

/** The third piece of the day is on the service already. */
async function logThird(): Promise<void> {
  const { site, page, home } = scene;
  const [project] = await site.control.records(ACME, 'projects');
  const third = (await day()).suggestedLogs[2];
  if (!project || !third) throw new Error('Nothing to log');
  await page.evaluate(
    (edit) => window.desktop.updateSuggestion(edit.id, edit.date, edit.account, edit.changes),
    { id: third.id, date, account: home.accounts[0].uuid, changes: { projectId: project.id } },
  );
  const minutes = Math.round(third.duration / 60_000);
  const person = await site.signedIn();
  await person.post(`/projects/${project.id}/time_entries.json`, {
    'time-entry': {
      date: date.replaceAll('-', ''),
      time: new Date(third.startTime).toTimeString().slice(0, 5),
      hours: Math.floor(minutes / 60),
      minutes: minutes % 60,
      description: '',
      isbillable: false,
    },
  });
}

it('splits a piece of the day, merges around what is logged, and takes that back', async () => {
  const { page } = scene;
  await logThird();
  await page.getByRole('button', { name: 'Previous day' }).click();
  const blockWith = (window: string) =>
    page.locator('[data-timeline-card]').filter({ hasText: window }).last();
  const first = blockWith('checkout.test.ts - webshop');
  const last = blockWith('invoice.ts - billing');
  await page.getByText('✓ Logged').first().waitFor();
  expect(await partsByBlock()).toEqual([0, 0, 0, 0, 0]);

  await page.keyboard.down('Control');
  await last.hover({ position: { x: 90, y: 120 } });
  await last.click({ position: { x: 90, y: 120 } });
  await page.keyboard.up('Control');
  await page.getByRole('dialog').getByRole('button', { name: 'Split' }).click();
  await expect.poll(partsByBlock).toEqual([0, 0, 0, 0, 0, 0]);
  await page.getByRole('dialog').waitFor({ state: 'detached' });

  await first.click({ modifiers: ['Shift'], position: { x: 90, y: 8 } });
  await last.click({ modifiers: ['Shift'], position: { x: 90, y: 8 } });
  await page.getByRole('button', { name: 'Merge 6' }).click();
  const dialog = page.getByRole('dialog');
  expect(await dialog.getByRole('button', { name: 'Merge', exact: true }).isDisabled()).toBe(true);
  await dialog.getByRole('button', { name: 'Merge the parts either side' }).click();
  await expect.poll(partsByBlock).toEqual([2, 0, 3]);
  await page.getByRole('button', { name: /^Merge \d/ }).waitFor({ state: 'detached' });

  await page.getByRole('button', { name: 'Split back into 3 suggestions' }).click();
  await expect.poll(partsByBlock).toEqual([2, 0, 0, 0, 0]);
});
