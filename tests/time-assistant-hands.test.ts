import { openRecordedDays, type RecordedDayScene } from '@dev/profile/recorded-day-scene';
import { ACME } from '@dev/site/testing';
import type { Locator } from 'playwright-core';
import { afterEach, expect, it } from 'vitest';
import { answerPrompt } from './prompts';
import { shareApp } from './share-app';

let scene: RecordedDayScene;
shareApp(
  async () => {
    scene = await openRecordedDays();
    await scene.page.setViewportSize({ width: 1600, height: 900 });
  },
  () => scene?.end(),
);
afterEach(() => scene.site.control.clearFaults());

const BLOCKS = '/projects/api/v3/calendars/*/events/*.json';

const card = (text: string): Locator =>
  scene.page.locator('[data-timeline-card]').filter({ hasText: text });

/** Where somebody takes hold of a card, once the day stands still. */
async function placeOf(text: string): Promise<{ x: number; y: number }> {
  const { page } = scene;
  await card(text).hover();
  // Whoever uses the wheel looks at another place than the one that the day opens at.
  await page.mouse.wheel(0, 1);
  await card(text).evaluate((element) => element.scrollIntoView({ block: 'center' }));
  const box = await card(text).boundingBox();
  if (!box) throw new Error(`No card "${text}"`);
  return { x: box.x + box.width - 40, y: box.y + box.height - 12 };
}

async function drag({ x, y }: { x: number; y: number }, by: number): Promise<void> {
  const { mouse } = scene.page;
  await mouse.move(x, y);
  await mouse.down();
  await mouse.move(x, y + by / 2);
  await mouse.move(x, y + by);
  await mouse.up();
}

async function blockStart(taskName: string): Promise<string | undefined> {
  const { control } = scene.site;
  const task = (await control.records(ACME, 'tasks')).find(({ name }) => name === taskName);
  const events = await control.records(ACME, 'events');
  return events.find(({ taskId }) => taskId === task?.id)?.start;
}

const later = (start: string | undefined, minutes: number): string =>
  new Date(Date.parse(start ?? '') + minutes * 60_000).toISOString();

it('moves a time block, takes it back, and puts it back when the service refuses', async () => {
  const { page, site } = scene;
  const name = 'Prepare the client workshop';
  const before = await blockStart(name);
  const oldTimes = await card(name).textContent();

  await drag(await placeOf(name), 60);
  await page.getByRole('button', { name: 'Undo' }).waitFor();
  expect(await blockStart(name)).toBe(later(before, 30));
  await page.getByRole('button', { name: 'Undo' }).click();
  await expect.poll(() => blockStart(name)).toBe(before);
  await expect.poll(() => card(name).textContent()).toBe(oldTimes);

  await site.control.fault({ method: 'PATCH', path: BLOCKS, fault: { answer: { status: 403 } } });
  await drag(await placeOf(name), 60);
  await page.getByText('You do not have permission to edit the event').waitFor();
  expect(await card(name).textContent()).toBe(oldTimes);
});

it('makes a time block of a range that is drawn in the calendar', async () => {
  const { page, site } = scene;
  // Nothing is planned there.
  const { x, y } = await placeOf('Scan the printed pages');
  await drag({ x, y: y + 140 }, 120);
  const dialog = page.getByRole('dialog', { name: 'Create time block' });
  await dialog.getByLabel('Project *').click();
  await page.getByRole('option').filter({ hasText: 'Everyday Work' }).click();
  await dialog.getByRole('textbox', { name: 'Add description' }).fill('Quiet hour');
  await dialog.getByRole('button', { name: 'Create time block' }).click();
  await dialog.waitFor({ state: 'detached' });
  await card('Quiet hour').waitFor();
  const events = await site.control.records(ACME, 'events');
  expect(events.filter(({ description }) => description === 'Quiet hour')).toHaveLength(1);
});

it('drags logged time on while the wheel brings later hours into sight', async () => {
  const { page, site } = scene;
  const { mouse } = page;
  const name = 'Morning planning';
  const start = async (): Promise<string | undefined> => {
    const logs = await site.control.records(ACME, 'timeLogs');
    return logs.find(({ description }) => description === name)?.timeLogged;
  };
  const before = await start();
  const { x, y } = await placeOf(name);
  await mouse.move(x, y);
  await mouse.down();
  await mouse.move(x, y + 10);
  await page.locator('[data-dragged]').waitFor();
  await mouse.wheel(0, 240);
  const dropped = later(before, 125);
  await card(name).getByText(new Date(dropped).toTimeString().slice(0, 5)).waitFor();
  await mouse.up();
  await expect.poll(start).toBe(dropped);
  await page.getByRole('button', { name: 'Undo' }).click();
  await expect.poll(start).toBe(before);
  await page.getByText(/^Moved to /).waitFor({ state: 'detached' });
});

it('edits logged time, and deletes it', async () => {
  const { page, site } = scene;
  const logs = async () => site.control.records(ACME, 'timeLogs');
  const place = await placeOf('Morning planning');
  // What was done shows long before a slow service lists it.
  const reads = { method: 'GET', path: '/projects/api/v3/time.json' };
  await site.control.fault({ ...reads, fault: { instead: 'hold' } });
  await drag(place, 60);
  const told = await page.getByText(/^Moved to /).textContent();
  await card('Morning planning').click();
  const dialog = page.getByRole('dialog', { name: 'Edit time' });
  await dialog.getByText(told?.replace('Moved to ', '') ?? '').waitFor();
  await dialog.getByRole('textbox', { name: 'Description' }).fill('Planning of the week');
  await dialog.getByRole('button', { name: 'Save' }).click();
  await card('Planning of the week').click();
  const edited = (await logs()).find(({ description }) => description === 'Planning of the week');
  expect(edited).toMatchObject({ minutes: 30 });

  await dialog.getByRole('button', { name: 'Delete time' }).click();
  await page.getByRole('button', { name: 'Delete', exact: true }).click();
  await card('Planning of the week').waitFor({ state: 'detached' });
  expect((await logs()).find(({ id }) => id === edited?.id)?.deletedAt).toBeTruthy();
});

it.each([
  [1200, 756],
  // 175 % of it.
  [686, 432],
])('shows at %i px what could not be loaded, and what was worked', async (width, height) => {
  const { page, site } = scene;
  const calendars = { method: 'GET', path: '/projects/api/v3/calendars*' };
  await site.control.fault({ ...calendars, fault: { answer: { status: 500 } } });
  await page.setViewportSize({ width, height });
  await page.reload();
  const apps = page.getByRole('heading', { name: 'Apps' });
  // Playwright would scroll there first.
  for (const seen of [page.getByRole('button', { name: /^Couldn't load calendar/ }), apps]) {
    await seen.waitFor();
    await expect
      .poll(() =>
        seen.evaluate((element) => {
          const { left, right, top, bottom } = element.getBoundingClientRect();
          const middle = (top + bottom) / 2;
          const ends = [left + 2, right - 2].map((x) => document.elementFromPoint(x, middle));
          return ends.every((end) => element.contains(end));
        }),
      )
      .toBe(true);
  }
});

it('asks before a quit takes what somebody types in a dialog', async () => {
  const { app, page } = scene;
  await page.locator('[data-timelog]').first().press('Enter');
  const dialog = page.getByRole('dialog', { name: 'Edit time' });
  const description = dialog.getByRole('textbox').first();
  await description.fill('Half a sentence');
  await app.press('tab-window', 'Control+q');
  await answerPrompt(app, 'Quit without saving?', 'Cancel');
  expect(await description.inputValue()).toBe('Half a sentence');
  await dialog.getByRole('button', { name: 'Cancel' }).click();
});
