import { tsToLocalDateStr } from '@common/time/local-day';
import type { Desktop } from '@dev/desktop/driver';
import { createSignedInHome, type SignedInHome } from '@dev/profile/signed-in-home';
import { ACME, startTestSite, type TestSite } from '@dev/site/testing';
import { writeFile } from 'node:fs/promises';
import path from 'node:path';
import type { Locator, Page } from 'playwright-core';
import { afterAll, afterEach, beforeAll, beforeEach, expect, it } from 'vitest';

const WINDOW = 'quick-add-task-window';

let site: TestSite;
let home: SignedInHome;
let app: Desktop;
let form: Page;

beforeAll(async () => {
  site = await startTestSite();
  home = await createSignedInHome(site);
  ({ app } = await home.launch());
});
afterAll(async () => {
  await home?.remove();
  await site?.stop();
});
beforeEach(async () => {
  await app.shortcuts.press('CommandOrControl+Alt+T');
  form = await app.waitForWindow(WINDOW);
  await name().waitFor();
});
afterEach(async () => {
  await site.control.clearFaults();
  if (await app.window(WINDOW)) await form.evaluate('desktop.closeQuickAddTaskWindow()');
  await windowCloses();
});

const name = () => form.getByLabel('Task name');
const button = (text: string) => form.getByRole('button', { name: text });
const tab = (text: string) => form.getByRole('tab', { name: text });
const windowCloses = () => app.waitFor('its end', async () => !(await app.window(WINDOW)));
const press = async (...keys: string[]) => {
  for (const key of keys) await app.press(WINDOW, key);
};
const type = (text: string) => form.keyboard.type(text);
const isFocused = (target: Locator) =>
  target.evaluate((element) => element === document.activeElement);

/** Goes there as somebody without a pointer does. */
async function tabTo(target: Locator, key = 'Tab'): Promise<void> {
  await target.waitFor();
  for (let presses = 0; !(await isFocused(target)); presses += 1) {
    if (presses > 40) throw new Error(`${key} never gets to ${target}`);
    await press(key);
  }
}

async function tasksNamed(...names: string[]) {
  const tasks = await site.control.records(ACME, 'tasks');
  return names.flatMap((wanted) => tasks.filter((task) => task.name === wanted));
}

/** The window for a task in the first project, which it remembers from then on. */
async function chooseProject(): Promise<void> {
  await form.getByLabel('Project task').check();
  await form.locator('#projectSelect:enabled').waitFor();
  if ((await form.locator('#projectSelect').textContent())?.includes('Website')) return;
  await form.locator('#projectSelect').click();
  await form.getByRole('option', { name: 'Acme Website Refresh' }).click();
  await form.locator('#tasklistSelect', { hasText: 'Discovery' }).waitFor();
}

it('creates a task with all that belongs to it by keyboard alone', async () => {
  await expect.poll(() => isFocused(name())).toBe(true);
  await tabTo(form.getByLabel('Personal task'), 'Shift+Tab');
  await press('ArrowRight');
  await form.locator('#projectSelect:enabled').waitFor();
  await tabTo(form.locator('#projectSelect'), 'Shift+Tab');
  await press('Enter');
  await type('website');
  await press('Enter');
  await form.locator('#tasklistSelect', { hasText: 'Discovery' }).waitFor();
  await tabTo(name());
  await type('Plan the launch');

  await tabTo(form.locator('#assigneeSelect'));
  await press('Enter');
  await type('priya');
  await form.getByRole('option', { name: /Priya/ }).first().waitFor();
  await press('Enter', 'Escape');
  await tabTo(form.getByLabel('Due date'));
  await press('Enter', 'Tab', 'Escape');
  await button('Keep editing').waitFor();
  await press('Enter');
  await expect.poll(() => isFocused(form.getByLabel('Due date'))).toBe(true);
  await press('Enter');
  await tabTo(form.getByRole('button', { name: '+1 day' }));
  await press('Enter');
  await tabTo(form.getByLabel('Priority'));
  await press('Enter', 'ArrowDown', 'ArrowDown', 'ArrowDown', 'Enter');

  await tabTo(tab('Details'), 'Shift+Tab');
  await press('ArrowRight', 'ArrowRight', 'Enter');
  await tabTo(button('Add subtask'));
  await press('Enter');
  await type('Invite people');
  await press('Enter');
  await type('Order cake');
  await press('Control+Enter', 'Control+Enter');
  await windowCloses();

  const [task, ...subtasks] = await tasksNamed('Plan the launch', 'Invite people', 'Order cake');
  const tomorrow = tsToLocalDateStr(new Date().setDate(new Date().getDate() + 1));
  expect(task).toMatchObject({ dueDate: tomorrow, priority: 'high' });
  expect(task?.assigneeIds).toHaveLength(1);
  const asParent = { parentTaskId: task?.id, assigneeIds: task?.assigneeIds };
  expect(subtasks).toMatchObject([asParent, asParent]);
  const [notification] = await app.notifications.read();
  expect(notification?.body).toContain('"Plan the launch" has been created successfully with 2');
});

it('asks before it sends a task again of which nobody says whether it is there', async () => {
  const personalTasks = { method: 'POST', path: '*/personaltasks.json' };
  await site.control.fault({ ...personalTasks, fault: { stored: true, instead: 'close' } });
  await form.getByLabel('Personal task').check();
  await name().fill('Water the plants');
  await press('Control+Enter', 'Control+Enter');
  await form.getByText('The task may have been saved — check before trying again.').waitFor();
  await button('OK').click();
  await button('Create again anyway').waitFor();
  expect(await name().inputValue()).toBe('Water the plants');
  expect(await tasksNamed('Water the plants')).toHaveLength(1);
});

it('sends only the subtasks that are missing again', async () => {
  await chooseProject();
  await name().fill('Move the office');
  await tab('Subtasks').click();
  await button('Add subtask').click();
  for (const text of ['Pack', 'Drive', 'Unpack']) {
    await type(text);
    if (text !== 'Unpack') await press('Enter');
  }
  const drive = { method: 'POST', bodyHolds: 'Drive', times: 1 };
  await site.control.fault({ ...drive, fault: { answer: { status: 503 } } });
  await press('Control+Enter');
  await form.getByText("2 subtasks weren't: retry, or remove them.").waitFor();
  await press('Control+Enter');
  await windowCloses();
  const tasks = await tasksNamed('Move the office', 'Pack', 'Drive', 'Unpack');
  expect(tasks.map((task) => task.name)).toEqual(['Move the office', 'Pack', 'Drive', 'Unpack']);
});

it('shows a field that the project has required since the window opened', async () => {
  await chooseProject();
  await tab('Custom Fields').waitFor();
  const fields = await site.control.records(ACME, 'customFields');
  const id = fields.find((field) => field.name === 'Order number')?.id ?? 0;
  await site.control.changeRecord(ACME, 'customFields', id, { required: true });
  await name().fill('Buy the chairs');
  await press('Control+Enter');
  await form.getByText('Lumivane said: Order number is required').waitFor();
  await button('OK').click();
  await button('Order number is required').click();
  await expect.poll(() => isFocused(form.getByLabel('Order number'))).toBe(true);
  await type('A-17');
  await press('Control+Enter');
  await windowCloses();
  await site.control.changeRecord(ACME, 'customFields', id, { required: false });
  expect(await tasksNamed('Buy the chairs')).toMatchObject([
    { customFields: [{ customFieldId: id, value: 'A-17' }] },
  ]);
});

it('takes files along, also one that failed at first', async () => {
  await chooseProject();
  await name().fill('Print the flyer');
  const flyer = path.join(home.folder, 'flyer.txt');
  await writeFile(flyer, 'Come to our party');
  await site.control.fault({
    path: '*/presignedurl.json',
    fault: { answer: { status: 503 } },
    times: 1,
  });
  await tab('Files').waitFor();
  await app.dropFiles(WINDOW, name(), [flyer]);
  await form.getByRole('button', { name: '1 file failed: retry or remove' }).waitFor();
  await press('Control+Enter');
  await button('Retry flyer.txt').click();
  await button('Create task').waitFor();
  await press('Control+Enter');
  await windowCloses();
  const [task] = await tasksNamed('Print the flyer');
  const files = await site.control.records(ACME, 'files');
  expect(files.find(({ id }) => id === task?.attachmentIds[0])?.name).toBe('flyer.txt');
});

it('begins another task in the same place', async () => {
  await chooseProject();
  await form.getByLabel('Create another').check();
  await name().fill('First');
  await press('Control+Enter');
  await form.getByText('Created "First"').waitFor();
  await expect.poll(() => isFocused(name())).toBe(true);
  await type('Second');
  await press('Control+Enter');
  await form.getByText('Created "Second"').waitFor();
  await form.getByLabel('Create another').uncheck();
  const [first, second] = await tasksNamed('First', 'Second');
  expect(second?.tasklistId).toBe(first?.tasklistId);
  // Nothing is left to lose.
  await press('Escape');
  await windowCloses();
});

it('takes a draft from the notepad, but none over a task in progress', async () => {
  await press('Escape');
  await windowCloses();
  await app.shortcuts.press('CommandOrControl+Alt+N');
  const notepad = await app.waitForWindow('notepad-window');
  const text = notepad.getByRole('textbox', { name: 'Start writing your notes…' });
  await text.click();
  for (const line of ['We should call Ann', 'We should order paper']) {
    await notepad.keyboard.type(line);
    await notepad.keyboard.press('Enter');
  }
  const handOver = async (): Promise<void> => {
    await notepad.getByRole('button', { name: 'Turn into tasks' }).click();
    await notepad.getByRole('button', { name: 'Create task' }).click();
  };
  await notepad.getByRole('button', { name: 'Turn into tasks' }).click();
  await notepad.getByRole('button', { name: 'Continue' }).click();
  await notepad.getByRole('button', { name: 'Create task' }).click();
  form = await app.waitForWindow(WINDOW);
  const subtask = form.getByLabel('Subtask 1', { exact: true });
  await subtask.waitFor();
  const drafted = [await name().inputValue(), await subtask.inputValue()];
  await handOver();
  await form.getByText('Finish this task first').waitFor();
  await button('OK').click();
  await chooseProject();
  await press('Control+Enter');
  await windowCloses();
  const [task, child] = await tasksNamed(...drafted);
  expect(child?.parentTaskId).toBe(task?.id);
});
