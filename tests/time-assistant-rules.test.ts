import { openRecordedDays, type RecordedDayScene } from '@dev/profile/recorded-day-scene';
import { ACME } from '@dev/site/testing';
import type { Page } from 'playwright-core';
import { afterEach, beforeEach, expect, it } from 'vitest';

let scene: RecordedDayScene;
let page: Page;
beforeEach(async () => {
  scene = await openRecordedDays();
  page = scene.page;
});
afterEach(() => scene?.end());

const press = (name: string | RegExp): Promise<void> => page.getByRole('button', { name }).click();
const cardOf = (title: string) => page.locator('[data-log-id]', { hasText: title }).first();

it('fills in the next day’s project by a rule that was made with a log', async () => {
  const [project] = await scene.site.control.records(ACME, 'projects');
  const name = project?.name ?? '';
  // The same work was recorded on both days.
  await press('Previous day');
  await press('Previous day');
  const card = cardOf('testing — webshop');
  await card.getByRole('button', { name: 'Pick project' }).click();
  const picker = page.getByRole('dialog');
  await picker.getByLabel(/^Project/).click();
  await page.getByRole('option', { name }).first().click();
  await page.keyboard.press('Control+Enter');
  await picker.waitFor({ state: 'detached' });

  await card.getByRole('button', { name: /^Log/ }).click();
  await press('Create rule…');
  await page.getByLabel('Text the rule looks for').fill('webshop');
  await press('Save rule');
  await page.getByText('Rule saved.').waitFor();
  await page.keyboard.press('Control+Enter');
  await page.getByRole('dialog').waitFor({ state: 'detached' });

  await press('Next day');
  await cardOf('testing — webshop').getByText('Your rule: “webshop”').waitFor();
  const logs = await scene.site.control.records(ACME, 'timeLogs');
  expect(logs.at(-1)?.projectId).toBe(project?.id);
});

it('shows the task that the site’s AI picked, or why there is none', async () => {
  const { control } = scene.site;
  const tasks = await control.records(ACME, 'tasks');
  const task = tasks.find(({ name }) => name === 'Plan the week');
  const answers = [
    { status: 429 },
    { body: `data: ${JSON.stringify({ type: 'text-delta', delta: `["${task?.id}"]` })}\n` },
  ];
  for (const answer of answers) {
    await control.fault({ path: '*/write-with-ai', times: 1, fault: { answer } });
  }
  await press('Previous day');
  const card = cardOf('billing');
  await card.getByRole('button', { name: 'Suggest task' }).click();
  await card.getByText('Reached the AI request limit.').waitFor();
  await card.getByRole('button', { name: 'Suggest task' }).click();
  await card.getByText('AI guess').waitFor();
  // It only proposes.
  await card.getByRole('button', { name: 'Pick project' }).waitFor();
});
