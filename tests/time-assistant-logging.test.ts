import type { SuggestedLog } from '@common/time-assistant/records/suggestions';
import { addDays } from '@common/time/days';
import { tsToLocalDateStr } from '@common/time/local-day';
import {
  openRecordedDays,
  openTimeAssistant,
  type RecordedDayScene,
} from '@dev/profile/recorded-day-scene';
import { ACME } from '@dev/site/testing';
import type { TimeLog } from '@dev/site/world/records';
import type { Locator, Page } from 'playwright-core';
import { expect, it } from 'vitest';
import { shareApp } from './share-app';

const POSTS = { path: '*/time_entries.json' };
const dayBefore = (days: number): string => tsToLocalDateStr(addDays(new Date(), -days).getTime());

let scene: RecordedDayScene;
let page: Page;
let projectId: number;

shareApp(
  async () => {
    scene = await openRecordedDays({ installations: 2 });
    page = scene.page;
    const projects = await scene.site.control.records(ACME, 'projects');
    projectId = projects[0]?.id ?? NaN;
    // Ready to log, each of them.
    for (const date of [1, 2].map(dayBefore)) {
      for (const { id } of await suggestionsOf(date)) {
        await page.evaluate(
          (edit) => window.desktop.updateSuggestion(edit.id, edit.date, edit.account, edit.changes),
          { id, date, account: accountUuid(), changes: { projectId } },
        );
      }
    }
    await goToDay(1);
  },
  () => scene?.end(),
);

const accountUuid = (): string => scene.home.accounts[0].uuid;

async function suggestionsOf(date: string): Promise<SuggestedLog[]> {
  const { suggestedLogs } = await page.evaluate(
    (day) => window.desktop.getDayTimeline(day.date, day.account),
    { date, account: accountUuid() },
  );
  return suggestedLogs;
}

/** By way of today, from where the number of steps is known. */
async function goToDay(daysAgo: number): Promise<void> {
  const next = page.getByRole('button', { name: 'Next day' });
  while (await next.isEnabled()) await next.click();
  for (let day = 0; day < daysAgo; day += 1) {
    await page.getByRole('button', { name: 'Previous day' }).click();
  }
}

/** Each account has pages of its own: those of the one before are gone. */
async function goToAccount(index: number): Promise<Page> {
  const { app, home } = scene;
  const { url = '', name = '' } = home.accounts[index]?.account.installation ?? {};
  const strip = await app.waitForWindow('tab-window');
  await strip.getByRole('button', { name: 'Switch account' }).click();
  const menu = await app.waitForPage('account-menu');
  await menu.getByText(name).click();
  return index === 0 ? app.waitForPage('time-assistant-window') : app.waitForPage(url);
}

/** The app comes back with the tab that it ended with. */
async function startAgain(): Promise<void> {
  const { app } = await scene.home.launch();
  scene.app = app;
  page = await app.waitForPage('time-assistant-window');
}

async function logged(description: string): Promise<TimeLog[]> {
  const logs = await scene.site.control.records(ACME, 'timeLogs');
  return logs.filter((log) => log.description === description);
}

const cardOf = (id: string): Locator => page.locator(`[data-log-id="${id}"]`);

async function seeLogged(id: string): Promise<void> {
  await cardOf(id).waitFor();
  await expect.poll(() => cardOf(id).getByRole('button', { name: /^Log/ }).count()).toBe(0);
}

/** Presses its button and says what it was, as one who then sends with the keyboard. */
async function openDialog(suggestionId: string, description: string): Promise<Locator> {
  await cardOf(suggestionId).getByRole('button', { name: /^Log/ }).click();
  const dialog = page.getByRole('dialog', { name: 'Log time' });
  await dialog.getByLabel('Description').fill(description);
  return dialog;
}

/** So that only what was sent tells which suggestion the time log is of. */
async function pickOtherProject(dialog: Locator): Promise<void> {
  await dialog.getByLabel('Project *').click();
  await page.getByRole('option').nth(5).click();
}

const send = (): Promise<void> => page.keyboard.press('Control+Enter');

/** Nothing else holds what was written. */
async function leave(): Promise<void> {
  await page.keyboard.press('Escape');
  await page.getByRole('button', { name: 'Discard' }).click();
}

interface Attempt {
  dialog: Locator;
  suggestion: SuggestedLog;
  name: string;
}

/** What comes between a person and their log; in the end it is on the service once, and the day says so. */
const MISHAPS: [name: string, act: (attempt: Attempt) => Promise<void>][] = [
  [
    'its answer is lost',
    async ({ dialog }) => {
      await pickOtherProject(dialog);
      const fault = { stored: true, instead: 'close' as const };
      await scene.site.control.fault({ ...POSTS, fault, times: 1 });
      await send();
      await dialog.getByText('This time may have been saved').waitFor();
      await leave();
    },
  ],
  [
    'it never arrives, and the person tries again',
    async ({ dialog, suggestion, name }) => {
      await scene.site.control.fault({ ...POSTS, fault: { instead: 'close' }, times: 1 });
      await send();
      await dialog.getByText('This time may have been saved').waitFor();
      await leave();
      await openDialog(suggestion.id, name);
      await dialog.getByText('Not confirmed').waitFor();
      await send();
      await page.getByRole('button', { name: 'Log anyway' }).click();
      await dialog.waitFor({ state: 'detached' });
    },
  ],
  [
    'somebody logs it on the site meanwhile',
    async ({ dialog, suggestion, name }) => {
      const person = await scene.site.signedIn();
      const minutes = Math.round(suggestion.duration / 60_000);
      await person.post(`/projects/${projectId}/time_entries.json`, {
        'time-entry': {
          date: suggestion.date.replaceAll('-', ''),
          time: new Date(suggestion.startTime).toTimeString().slice(0, 5),
          hours: 0,
          minutes,
          description: name,
        },
      });
      await send();
      await dialog.getByText('Already logged').waitFor();
      await leave();
    },
  ],
  [
    'the window goes to another day',
    async ({ dialog }) => {
      await openTimeAssistant(scene.app, await scene.app.waitForWindow('tab-window'));
      await page.getByRole('button', { name: 'Next day' }).and(page.locator(':disabled')).waitFor();
      await send();
      await dialog.waitFor({ state: 'detached' });
      await goToDay(1);
    },
  ],
  [
    'the window goes to another account before the answer',
    async ({ name }) => {
      const fault = { stored: true, instead: 'hold' as const };
      const answer = await scene.site.control.fault({ ...POSTS, fault, times: 1 });
      await send();
      await expect.poll(async () => (await logged(name)).length).toBe(1);
      await goToAccount(1);
      await answer.release();
      page = await goToAccount(0);
      await goToDay(1);
    },
  ],
];

it.each(MISHAPS.map(([name, act], index) => ({ name, act, index })))(
  'logs a suggestion once when $name',
  async ({ name, act, index }) => {
    const suggestion = (await suggestionsOf(dayBefore(1)))[index];
    if (!suggestion) throw new Error('The day has too few suggestions');
    const dialog = await openDialog(suggestion.id, name);
    await act({ dialog, suggestion, name });
    await seeLogged(suggestion.id);
    expect(await logged(name)).toHaveLength(1);
  },
);

/** An end of the app between a log and its mark. */
const ENDS: [name: string, end: (description: string) => Promise<void>][] = [
  [
    'quits',
    async () => {
      await scene.site.control.fault({ ...POSTS, fault: { delayMs: 1000 }, times: 1 });
      await send();
      await scene.site.control.waitForRequests(POSTS);
      await scene.app.quit();
    },
  ],
  [
    'is killed',
    async (description) => {
      const fault = { stored: true, instead: 'hold' as const };
      await scene.site.control.fault({ ...POSTS, fault, times: 1 });
      await send();
      await expect.poll(async () => (await logged(description)).length).toBe(1);
      await scene.app.kill();
    },
  ],
];

it.each(ENDS)('knows what it has logged when the app %s before the answer', async (name, end) => {
  await goToDay(2);
  const date = dayBefore(2);
  const suggestion = (await suggestionsOf(date)).find(({ status }) => status === 'accepted');
  if (!suggestion) throw new Error('Everything is logged');
  await scene.site.control.clearRequests();
  await pickOtherProject(await openDialog(suggestion.id, name));
  await end(name);
  await startAgain();
  await goToDay(2);
  await seeLogged(suggestion.id);
  expect(await logged(name)).toHaveLength(1);
});

it('logs several, of which one is refused and one never answered', async () => {
  const { control } = scene.site;
  const before = (await control.records(ACME, 'timeLogs')).length;
  await control.fault({ ...POSTS, fault: { answer: { status: 503 } }, times: 1 });
  await control.fault({ ...POSTS, skip: 1, fault: { stored: true, instead: 'close' }, times: 1 });
  await page.locator('.ready-bar').getByRole('button', { name: /^Log/ }).click();
  const dialog = page.getByRole('dialog', { name: 'Log ready suggestions' });
  await dialog.getByRole('button', { name: 'Log entries' }).click();
  const told = page.getByText(/^\d+ logged, 1 failed, 1 may have been saved/);
  const confirmed = Number.parseInt(await told.innerText());
  expect(await control.records(ACME, 'timeLogs')).toHaveLength(before + confirmed + 1);
  await page.keyboard.press('Escape');
  // What failed is all that is left to log.
  await page.locator('.ready-bar').getByText('Ready to log 1').waitFor();
});
