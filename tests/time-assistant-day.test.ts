import type { SuggestedLog } from '@common/time-assistant/records/suggestions';
import { addDays } from '@common/time/days';
import { tsToLocalDateStr } from '@common/time/local-day';
import { openRecordedDays, type RecordedDayScene } from '@dev/profile/recorded-day-scene';
import { ACME } from '@dev/site/testing';
import { afterAll, beforeAll, expect, it } from 'vitest';

const yesterday = tsToLocalDateStr(addDays(new Date(), -1).getTime());

let scene: RecordedDayScene;
beforeAll(async () => {
  scene = await openRecordedDays({ settings: { timeAssistantEnabled: false, theme: 'dark' } });
});
afterAll(() => scene?.end());

/** The first suggestion of yesterday, once it is as wanted. */
function suggestionWhen(isWanted: (suggestion: SuggestedLog) => boolean): Promise<SuggestedLog> {
  const { app, page, home } = scene;
  return app.waitFor('the suggestion to change', async () => {
    const { suggestedLogs } = await page.evaluate(
      ({ date, account }) => window.desktop.getDayTimeline(date, account),
      { date: yesterday, account: home.accounts[0].uuid },
    );
    return suggestedLogs.slice(0, 1).find(isWanted);
  });
}

it('records from the moment that somebody turns it on', async () => {
  const { page } = scene;
  await page.getByRole('button', { name: 'Turn on Time Assistant' }).click();
  await page.getByRole('status').getByText('Tracking').waitFor();
  await page.getByRole('complementary', { name: 'Suggestions' }).waitFor();
  const { isRunning } = await page.evaluate(() => window.desktop.timeAssistantGetStatus());
  expect(isRunning).toBe(true);
  // One that never ends would have the page drawn sixty times a second, all day.
  const endless = () =>
    document
      .getAnimations()
      .filter(({ effect }) => effect?.getComputedTiming().endTime === Infinity).length;
  await expect.poll(() => page.evaluate(endless)).toBe(0);
});

it('shows a day’s suggestion as logged while its time log is on the service', async () => {
  const { page, site, home } = scene;
  const { project, suggestion } = {
    project: (await site.control.records(ACME, 'projects')).find(({ name }) => name === 'Website'),
    suggestion: await suggestionWhen(() => true),
  };
  const projectId = project?.id ?? (await site.control.records(ACME, 'projects'))[0]?.id ?? 0;
  await page.evaluate(
    ({ id, date, account, projectId }) =>
      window.desktop.updateSuggestion(id, date, account, { projectId }),
    { id: suggestion.id, date: yesterday, account: home.accounts[0].uuid, projectId },
  );

  // Somebody logs the same time in the web app.
  const person = await site.signedIn();
  const minutes = Math.round(suggestion.duration / 60_000);
  const start = new Date(suggestion.startTime);
  const answer = await person.post(`/projects/${projectId}/time_entries.json`, {
    'time-entry': {
      date: yesterday.replaceAll('-', ''),
      time: start.toTimeString().slice(0, 5),
      hours: Math.floor(minutes / 60),
      minutes: minutes % 60,
      description: '',
      isbillable: false,
    },
  });
  expect(answer.body).toMatchObject({ STATUS: 'OK' });

  await page.getByRole('button', { name: 'Previous day' }).click();
  const logged = await suggestionWhen(({ status }) => status === 'logged');
  const { timeLogId } = answer.body as { timeLogId: string };
  expect(String(logged.timeLogId)).toBe(timeLogId);

  await person.delete(`/projects/api/v3/time/${timeLogId}.json`);
  await page.getByRole('button', { name: 'Next day' }).click();
  await page.getByRole('button', { name: 'Previous day' }).click();
  expect(await suggestionWhen(({ status }) => status !== 'logged')).toMatchObject({
    status: 'accepted',
    timeLogId: null,
  });
});

it('draws bars that can be seen on a dark page, whatever the app’s colour', async () => {
  /** By how much, of 255, the boldest bar of each lane is lighter than the page. */
  const boldest = () =>
    scene.page.locator('canvas').evaluate((canvas: HTMLCanvasElement) => {
      const { width, height } = canvas;
      const { data } = canvas.getContext('2d')?.getImageData(0, 0, width, height) ?? { data: [] };
      const lanes: number[] = [];
      for (let at = 0; at < data.length; at += 4) {
        const [red = 0, green = 0, blue = 0, alpha = 0] = data.slice(at, at + 4);
        const lane = Math.floor(((at / 4) % width) / 32);
        const light = ((Math.max(red, green, blue) - 26) * alpha) / 255;
        if (alpha) lanes[lane] = Math.max(lanes[lane] ?? 0, light);
      }
      return lanes;
    });
  await expect.poll(boldest).toHaveLength(6);
  expect((await boldest()).filter((light) => light < 30)).toEqual([]);
});

it('turns an older day into logged time, by keyboard where there are buttons', async () => {
  const { page, site } = scene;
  await page.getByRole('button', { name: 'Review older days' }).click();
  await page.getByRole('menuitem').last().click();
  await page.getByRole('heading', { name: 'Needs a project' }).waitFor();
  const panel = page.getByRole('complementary', { name: 'Suggestions' });

  // Who hides one suggestion after the other stays in the list.
  const first = await panel.locator('[data-log-id]').first().getAttribute('data-log-id');
  const firstCard = panel.locator(`[data-log-id="${first}"]`);
  await firstCard.getByRole('button', { name: 'Hide suggestion' }).press('Enter');
  await firstCard.waitFor({ state: 'detached' });
  await panel.locator('[aria-label="Hide suggestion"]:focus').waitFor();

  await panel.getByRole('button', { name: 'Pick project' }).first().click();
  await page.getByRole('dialog').getByRole('combobox').first().click();
  await page.getByRole('option').nth(1).click();
  await page.getByRole('dialog').getByRole('button', { name: 'Apply' }).click();
  await panel.getByRole('heading', { name: 'Ready to log' }).first().waitFor();
  // Its card has gone to another group; the next one waits for a project.
  await panel.locator('[aria-label="Pick project"]:focus').waitFor();

  await panel.getByRole('button', { name: 'Clear' }).click();
  await page.getByRole('dialog').getByRole('button', { name: 'Clear' }).click();
  await panel.getByRole('button', { name: /^\d+ hidden/ }).press('Enter');
  await panel.getByRole('button', { name: 'Clear' }).waitFor();

  const before = await site.control.records(ACME, 'timeLogs');
  await panel
    .getByRole('button', { name: /^Log \d/ })
    .last()
    .click();
  await page.getByRole('dialog').getByRole('button', { name: /^Log/ }).click();
  await expect
    .poll(async () => (await site.control.records(ACME, 'timeLogs')).length)
    .toBe(before.length + 1);
  await panel.getByRole('heading', { name: 'Logged' }).waitFor();
});
