import type { Desktop } from '@dev/desktop/driver';
import { createSignedInHome, type SignedInHome } from '@dev/profile/signed-in-home';
import { ACME, startTestSite, type TestSite } from '@dev/site/testing';
import type { Page } from 'playwright-core';
import { expect, it } from 'vitest';
import { shareApp } from './share-app';

const SELECT = 'select-task-window';

let site: TestSite;
let home: SignedInHome;
let app: Desktop;
let timer: Page;

shareApp(
  async () => {
    site = await startTestSite();
    home = await createSignedInHome(site);
    ({ app } = await home.launch());
    await app.pressShortcut('CommandOrControl+Alt+S');
    timer = await app.waitForWindow('index');
    await timer.getByRole('timer').waitFor();
  },
  async () => {
    await home?.remove();
    await site?.stop();
  },
);

async function pick(page: Page, label: string, name: string): Promise<void> {
  await page.getByLabel(label).click();
  await page.getByPlaceholder('Filter…').fill(name);
  await page.getByRole('option', { name }).click();
  await page.getByPlaceholder('Filter…').waitFor({ state: 'detached' });
}

const isClosed = (name: string) =>
  app.waitFor(`the end of ${name}`, async () => !(await app.window(name)));

it('finds the task of a new timer in a whole project, by a question', async () => {
  await app.press('index', 'Control+n');
  const dialog = timer.getByRole('dialog');
  await app.click('index', dialog.getByRole('button', { name: 'Select' }));
  const search = await app.waitForWindow(SELECT);
  const project = search.getByLabel('Project');
  await expect.poll(() => project.evaluate((one) => one === document.activeElement)).toBe(true);
  await pick(search, 'Project', 'Room Inspection');
  await search.getByText('use Ask to search the whole project').waitFor();
  await search.getByRole('button', { name: 'Ask', exact: true }).click();
  await search.getByPlaceholder('Describe the task').fill('the inspect task of room 1017');
  await app.press(SELECT, 'Enter');
  await search.getByText('AI applied').waitFor();
  await app.click(SELECT, search.getByRole('row', { name: 'Inspect room 110' }));
  await app.press(SELECT, 'Control+Enter');
  await isClosed(SELECT);
  await expect.poll(() => dialog.getByLabel('Timer name').inputValue()).toBe('Inspect room 110');
  await app.click('index', dialog.getByRole('button', { name: 'Cancel' }));
});

it('shows more of a long list in a larger window, and selects what is created from here', async () => {
  await app.press('index', 'Control+n');
  const dialog = timer.getByRole('dialog');
  await app.click('index', dialog.getByRole('button', { name: 'Select' }));
  const search = await app.waitForWindow(SELECT);
  const { id = 0 } = (await app.window(SELECT)) ?? {};
  await app.controls.resizeWindow(id, 900, 700);
  await pick(search, 'Project', 'Room Inspection');
  await pick(search, 'Task list', 'Annex');
  await search.getByRole('row', { name: 'Inspect' }).first().waitFor();
  await app.controls.resizeWindow(id, 900, 1500);
  const rowsReachEnd = () =>
    search.getByRole('grid', { name: 'Tasks' }).evaluate(({ parentElement: view }) => {
      const { left = 0, bottom = 0 } = view?.getBoundingClientRect() ?? {};
      return Boolean(document.elementFromPoint(left + 40, bottom - 20)?.closest('[role=row]'));
    });
  await expect.poll(rowsReachEnd).toBe(true);

  await pick(search, 'Project', 'Everyday Work');
  // Open already, for a task somewhere else.
  await app.pressShortcut('CommandOrControl+Alt+T');
  const creation = await app.waitForWindow('quick-add-task-window');
  await creation.getByLabel('Task name').waitFor();
  await search.getByRole('button', { name: 'New task' }).click();
  await creation.locator('#projectSelect', { hasText: 'Everyday Work' }).waitFor();
  await creation.getByLabel('Task name').fill('Water the plants');
  await app.press('quick-add-task-window', 'Control+Enter');
  await isClosed('quick-add-task-window');

  const created = search.getByRole('row', { name: 'Water the plants' });
  await expect.poll(() => created.getAttribute('aria-selected')).toBe('true');
  await app.press(SELECT, 'Control+Enter');
  await isClosed(SELECT);
  await expect.poll(() => dialog.getByLabel('Timer name').inputValue()).toBe('Water the plants');
});

it('finds the task of a time log by a few letters, with the keyboard', async () => {
  await app.press('tab-window', 'Control+Shift+k');
  const palette = await app.waitForWindow('command-palette');
  await palette.getByRole('combobox').fill('45m Everyday Work: auditor');
  await palette.getByText('Log time: “').waitFor();
  await app.press('command-palette', 'Enter');
  const form = await app.waitForWindow('quick-log-time-window');
  await form.getByRole('button', { name: 'Fill in the rest' }).click();
  await app.click('quick-log-time-window', form.getByRole('button', { name: 'Find task' }));

  const search = await app.waitForWindow(SELECT);
  await search.getByText('Project: Everyday Work').waitFor();
  await pick(search, 'Task list', 'General tasks');
  await search.getByRole('row', { name: 'Plan the week' }).waitFor();
  await search.getByPlaceholder('Search tasks').focus();
  for (const key of 'notice') await app.press(SELECT, key);
  await search.getByText("You can't log time on this task").waitFor();
  for (const keys of ['ArrowDown', 'Control+Enter', 'Control+a']) await app.press(SELECT, keys);
  for (const key of 'audi') await app.press(SELECT, key);
  await expect.poll(() => search.locator('[aria-selected][title]').count()).toBe(1);
  for (const key of ['ArrowDown', 'Enter']) await app.press(SELECT, key);
  await isClosed(SELECT);

  await form.getByText('Answer the auditor').waitFor();
  await app.press('quick-log-time-window', 'Control+Enter');
  await isClosed('quick-log-time-window');
  const tasks = await site.control.records(ACME, 'tasks');
  const logs = await site.control.records(ACME, 'timeLogs');
  const task = tasks.find(({ name }) => name === 'Answer the auditor');
  expect(logs.filter(({ taskId }) => taskId === task?.id).at(-1)?.minutes).toBe(45);
});
