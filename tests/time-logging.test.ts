import { addDays } from '@common/time/days';
import { tsToLocalDateStr } from '@common/time/local-day';
import type { Desktop } from '@dev/desktop/driver';
import { createSignedInHome, type SignedInHome } from '@dev/profile/signed-in-home';
import { ACME, startTestSite, type TestSite } from '@dev/site/testing';
import type { Task } from '@dev/site/world/records';
import type { Page } from 'playwright-core';
import { expect, it } from 'vitest';
import { alertButton } from './prompts';
import { shareApp } from './share-app';

const HOUR = 3_600_000;

let site: TestSite;
let home: SignedInHome;
let app: Desktop;
let timer: Page;
let tasks: Task[];

/** Timers of a quarter of an hour each, on tasks that take time. */
shareApp(
  async () => {
    site = await startTestSite();
    const all = await site.control.records(ACME, 'tasks');
    tasks = all.filter(({ status }) => status === 'new').slice(0, 6);
    const names = ['Letter', 'Refused', 'Unanswered', 'Fine', 'Last', 'Killed'];
    home = await createSignedInHome(site, {
      documents: ([account]) =>
        names.map((name, index) => ({
          _id: `${index + 1}`,
          type: 'timer',
          uuid: account?.uuid,
          name,
          description: name,
          taskId: tasks[index]?.id,
          task: tasks[index]?.name,
          time: 900,
          startedAt: new Date(Date.now() - 3 * HOUR).toISOString(),
        })),
    });
    await openTimer();
  },
  async () => {
    await home?.remove();
    await site?.stop();
  },
);

async function openTimer(): Promise<void> {
  ({ app } = await home.launch());
  await app.pressShortcut('CommandOrControl+Alt+S');
  timer = await app.waitForWindow('index');
  // Those of the service come a moment later, and move the rows. The last one goes by its project.
  await timer.getByRole('row').filter({ hasText: 'Everyday WorkEveryday Work' }).waitFor();
}

const inList = (name: string) =>
  timer.getByRole('grid', { name: 'Timers' }).getByText(name, { exact: true });

async function logged(description: string) {
  const logs = await site.control.records(ACME, 'timeLogs');
  return logs.filter((log) => log.description === description);
}

it('logs a timer, which the site then shows and the list no longer has', async () => {
  await app.click('index', inList('Letter'));
  await app.click('index', timer.getByRole('button', { name: 'Log time' }).last());
  const form = await app.waitForWindow('log-time-window');
  await form.getByText(tasks[0]?.name ?? '').waitFor();
  // Asked for again, the form comes forward as it stands.
  await form.getByLabel('Description').fill('Letter to Ann');
  await app.click('index', timer.getByRole('button', { name: 'Log time' }).last());
  await app.waitFor('the form', async () => (await app.keyboardPage()) === 'log-time-window');
  const path = '*/time_entries.json';
  // Refused, the person goes on where they were.
  await site.control.fault({ path, fault: { answer: { status: 500 } }, times: 1 });
  await app.press('log-time-window', 'Control+Enter');
  await alertButton(form, 'OK').click();
  const isFocused = () => form.getByLabel('Description').evaluate((one) => one.matches(':focus'));
  await expect.poll(isFocused).toBe(true);

  // An impatient person changes nothing: the window goes when its timer is done with.
  const answer = await site.control.fault({ path, fault: { instead: 'hold' }, times: 1 });
  form.on('dialog', () => {});
  await app.press('log-time-window', 'Control+Enter');
  await form.getByText('Logging…').waitFor();
  await app.click('log-time-window', form.getByRole('button', { name: 'Close' }));
  await answer.release();
  await app.waitFor('the end of the form', async () => !(await app.window('log-time-window')));

  const logs = await logged('Letter to Ann');
  expect(logs).toMatchObject([{ taskId: tasks[0]?.id, minutes: 15 }]);
  const visitor = await site.signedIn();
  // The timer may have begun last week.
  const day = tsToLocalDateStr(Date.parse(logs[0]?.timeLogged ?? ''));
  expect((await visitor.get('/app/time', { day })).body).toContain('Letter to Ann');
  await expect.poll(() => inList('Letter').count()).toBe(0);
});

async function typeIntoPalette(line: string): Promise<void> {
  await app.press('tab-window', 'Control+Shift+k');
  const palette = await app.waitForWindow('command-palette');
  await palette.getByRole('combobox').fill(line);
  await palette.getByText(`Log time: “${line}”`).waitFor();
  await app.press('command-palette', 'Enter');
}

it('logs one line of free text in the palette after the other', async () => {
  await typeIntoPalette('1h 30m design review yesterday');
  const form = await app.waitForWindow('quick-log-time-window');
  await form.getByText('Filled in the duration (1h 30m) and the date (yesterday).').waitFor();
  await form.getByLabel('Project *').and(form.locator(':enabled')).focus();
  for (const key of ['Enter', 'Enter']) await app.press('quick-log-time-window', key);
  await form.getByText('Choose a task').waitFor();
  await form.getByLabel('Description').fill('Design review');
  const path = '*/time_entries.json';
  const answer = await site.control.fault({ path, fault: { instead: 'hold' }, times: 1 });
  await app.press('quick-log-time-window', 'Control+Enter');
  await form.getByText('Logging…').waitFor();
  await typeIntoPalette('45m phone call today');
  await answer.release();
  await app.waitFor('its end', async () => form.isClosed());
  const next = await app.waitForWindow('quick-log-time-window');
  await next.getByText('Filled in the duration (45m) and the date (today).').waitFor();
  await app.click('quick-log-time-window', next.getByRole('button', { name: 'Cancel' }));
  await app.waitFor('its end', async () => !(await app.window('quick-log-time-window')));

  const [log, ...others] = await logged('Design review');
  expect(others).toEqual([]);
  expect(log?.minutes).toBe(90);
  const day = tsToLocalDateStr(Date.parse(log?.timeLogged ?? ''));
  expect(day).toBe(tsToLocalDateStr(addDays(new Date(), -1).getTime()));
});

it('opens the next form for who asks for it while a log is on its way', async () => {
  await typeIntoPalette('20m Everyday Work');
  const form = await app.waitForWindow('quick-log-time-window');
  await form.getByText('Filled in the duration').waitFor();
  await form.getByLabel('Project *').and(form.locator(':enabled')).focus();
  for (const key of ['Enter', 'Enter']) await app.press('quick-log-time-window', key);
  await form.getByText('Choose a task').waitFor();
  const path = '*/time_entries.json';
  const answer = await site.control.fault({ path, fault: { instead: 'hold' } });
  await app.press('quick-log-time-window', 'Control+Enter');
  await form.getByText('Logging…').waitFor();
  await app.pressShortcut('CommandOrControl+Alt+L');
  await answer.remove();
  await app.waitFor('its end', async () => form.isClosed());
  const next = await app.waitForWindow('quick-log-time-window');
  // Asked for while nothing is on its way, it is the same one.
  await next.getByText('enter a time').waitFor();
  await app.pressShortcut('CommandOrControl+Alt+L');
  await app.click('quick-log-time-window', next.getByRole('button', { name: 'Cancel' }));
  await app.waitFor('its end', async () => !(await app.window('quick-log-time-window')));
});

it('logs several timers, of which one is refused and one never answered', async () => {
  const entries = (task?: Task) => ({ path: `*/tasks/${task?.id}/time_entries.json` });
  const { control } = site;
  await control.fault({ ...entries(tasks[1]), fault: { answer: { status: 503 } }, times: 1 });
  await control.fault({ ...entries(tasks[2]), fault: { stored: true, instead: 'close' } });
  await inList('Refused').click();
  for (const name of ['Unanswered', 'Fine']) await inList(name).click({ modifiers: ['Control'] });
  await app.click('index', timer.getByRole('button', { name: 'Log 3 timers' }));

  const dialog = timer.getByRole('dialog');
  await dialog.getByRole('button', { name: 'Log timers' }).click();
  await dialog.getByText('1 logged, 1 failed').waitFor();
  await dialog.getByText('May have been logged. Check Lumivane before retrying.').waitFor();
  await dialog.getByRole('button', { name: 'Retry timers' }).click();
  await dialog.getByText('2 logged, 1 may have been logged').waitFor();
  const buttons = dialog.getByRole('button');
  expect((await buttons.allInnerTexts()).filter(Boolean)).toEqual(['Close']);
  for (const name of ['Refused', 'Unanswered', 'Fine']) expect(await logged(name)).toHaveLength(1);
  await app.press('index', 'Escape');
  await expect.poll(() => inList('Fine').count()).toBe(0);
  expect(await inList('Unanswered').count()).toBe(1);
});

it('asks before it logs a timer again whose log was under way when the app was killed', async () => {
  const open = async () => {
    await app.click('index', inList('Killed'));
    await app.click('index', timer.getByRole('button', { name: 'Log time' }).last());
    const form = await app.waitForWindow('log-time-window');
    await form.getByText(tasks[5]?.name ?? '').waitFor();
    return form;
  };
  await open();
  const path = `*/tasks/${tasks[5]?.id}/time_entries.json`;
  await site.control.fault({ path, fault: { stored: true, instead: 'hold' }, times: 1 });
  await app.press('log-time-window', 'Control+Enter');
  await expect.poll(async () => (await logged('Killed')).length).toBe(1);
  await app.kill();

  await openTimer();
  const row = timer.getByRole('row').filter({ hasText: 'Killed' });
  for (const name of ['Start timer', 'Pause timer']) {
    await app.click('index', row.getByRole('button', { name }));
  }
  const form = await open();
  await app.press('log-time-window', 'Control+Enter');
  await form.getByText('The 15m sent on').waitFor();
  await alertButton(form, 'Cancel').waitFor();
  await app.press('log-time-window', 'Enter');
  await form.getByText('The 15m sent on').waitFor({ state: 'detached' });
  expect(await logged('Killed')).toHaveLength(1);
  await app.click('log-time-window', form.getByRole('button', { name: 'Cancel' }));
});

it('quits only when the log under way is answered and its timer gone', async () => {
  await app.click('index', inList('Last'));
  await app.click('index', timer.getByRole('button', { name: 'Log time' }).last());
  const form = await app.waitForWindow('log-time-window');
  await form.getByText(tasks[4]?.name ?? '').waitFor();
  const entries = `*/tasks/${tasks[4]?.id}/time_entries.json`;
  await site.control.fault({ path: entries, fault: { delayMs: 1000 } });
  await app.press('log-time-window', 'Control+Enter');
  await site.control.waitForRequests({ path: entries });
  await app.quit();
  expect(await logged('Last')).toHaveLength(1);

  await openTimer();
  await inList('Unanswered').waitFor();
  expect(await inList('Last').count()).toBe(0);
});
