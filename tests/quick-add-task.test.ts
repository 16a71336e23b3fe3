import { tsToLocalDateStr } from '@common/time/local-day';
import { ACME } from '@dev/site/testing';
import { writeFile } from 'node:fs/promises';
import path from 'node:path';
import type { Locator } from 'playwright-core';
import { afterEach, beforeEach, expect, it } from 'vitest';
import { QuickAddScene } from './quick-add-scene';
import { alertButton } from './prompts';
import { shareApp } from './share-app';

let scene: QuickAddScene;

shareApp(
  async () => {
    scene = await QuickAddScene.open();
  },
  () => scene?.close(),
);
beforeEach(() => scene.openForm());
afterEach(() => scene.closeForm());

const type = (text: string) => scene.form.keyboard.type(text);
const isFocused = (target: Locator) =>
  target.evaluate((element) => element === document.activeElement);

/** Goes there as somebody without a pointer does. */
async function tabTo(target: Locator, key = 'Tab'): Promise<void> {
  await target.waitFor();
  for (let presses = 0; !(await isFocused(target)); presses += 1) {
    if (presses > 40) throw new Error(`${key} never gets to ${target}`);
    await scene.press(key);
  }
}

it('creates a task with all that belongs to it by keyboard alone', async () => {
  await expect.poll(() => isFocused(scene.name)).toBe(true);
  await tabTo(scene.form.getByLabel('Personal task'), 'Shift+Tab');
  await scene.press('ArrowRight');
  await scene.form.locator('#projectSelect:enabled').waitFor();
  await tabTo(scene.form.locator('#projectSelect'), 'Shift+Tab');
  await scene.press('Enter');
  await type('website');
  await scene.press('Enter');
  await scene.form.locator('#tasklistSelect', { hasText: 'Discovery' }).waitFor();
  await tabTo(scene.name);
  await type('Plan the launch');

  await tabTo(scene.form.locator('#assigneeSelect'));
  await scene.press('Enter');
  await type('priya');
  await scene.form.getByRole('option', { name: /Priya/ }).first().waitFor();
  await scene.press('Enter', 'Escape');
  await tabTo(scene.form.getByLabel('Due date'));
  // The first closes the calendar.
  await scene.press('Enter', 'Tab', 'Escape', 'Escape');
  await alertButton(scene.form, 'Keep editing').waitFor();
  await scene.press('Enter');
  await expect.poll(() => isFocused(scene.form.getByLabel('Due date'))).toBe(true);
  await scene.press('Enter');
  await tabTo(scene.form.getByRole('button', { name: '+1 day' }));
  await scene.press('Enter');
  await tabTo(scene.form.getByLabel('Priority'));
  await scene.press('Enter', 'ArrowDown', 'ArrowDown', 'ArrowDown', 'Enter');

  await tabTo(scene.tab('Details'), 'Shift+Tab');
  await scene.press('ArrowRight', 'ArrowRight', 'Enter');
  await tabTo(scene.button('Add subtask'));
  await scene.press('Enter');
  await type('Invite people');
  await scene.press('Enter');
  await type('Order cake');
  await scene.press('Control+Enter', 'Control+Enter');
  await scene.formCloses();

  const [task, ...subtasks] = await scene.tasksNamed(
    'Plan the launch',
    'Invite people',
    'Order cake',
  );
  const tomorrow = tsToLocalDateStr(new Date().setDate(new Date().getDate() + 1));
  expect(task).toMatchObject({ dueDate: tomorrow, priority: 'high' });
  expect(task?.assigneeIds).toHaveLength(1);
  const asParent = { parentTaskId: task?.id, assigneeIds: task?.assigneeIds };
  expect(subtasks).toMatchObject([asParent, asParent]);
  const [notification] = await scene.app.notifications.read();
  expect(notification?.body).toContain('"Plan the launch" has been created successfully with 2');
});

it('asks before it sends a task again of which nobody says whether it is there', async () => {
  const personalTasks = { method: 'POST', path: '*/personaltasks.json' };
  await scene.site.control.fault({ ...personalTasks, fault: { stored: true, instead: 'close' } });
  await scene.form.getByLabel('Personal task').check();
  await scene.name.fill('Water the plants');
  await scene.press('Control+Enter', 'Control+Enter');
  await scene.form.getByText('The task may have been saved — check before trying again.').waitFor();
  await scene.button('OK').click();
  await scene.button('Create again anyway').waitFor();
  expect(await scene.name.inputValue()).toBe('Water the plants');
  expect(await scene.tasksNamed('Water the plants')).toHaveLength(1);
});

it('sends only the subtasks that are missing again', async () => {
  await scene.chooseProject();
  await scene.name.fill('Move the office');
  await scene.tab('Subtasks').click();
  await scene.button('Add subtask').click();
  for (const text of ['Pack', 'Drive', 'Unpack']) {
    await type(text);
    if (text !== 'Unpack') await scene.press('Enter');
  }
  const drive = { method: 'POST', bodyHolds: 'Drive', times: 1 };
  await scene.site.control.fault({ ...drive, fault: { answer: { status: 503 } } });
  await scene.press('Control+Enter');
  await scene.form.getByText("2 subtasks weren't: retry, or remove them.").waitFor();
  await scene.press('Control+Enter');
  await scene.formCloses();
  const tasks = await scene.tasksNamed('Move the office', 'Pack', 'Drive', 'Unpack');
  expect(tasks.map((task) => task.name)).toEqual(['Move the office', 'Pack', 'Drive', 'Unpack']);
});

it('shows a field that the project has required since the window opened', async () => {
  await scene.chooseProject();
  await scene.tab('Custom Fields').waitFor();
  const fields = await scene.site.control.records(ACME, 'customFields');
  const id = fields.find((field) => field.name === 'Order number')?.id ?? 0;
  await scene.site.control.changeRecord(ACME, 'customFields', id, { required: true });
  await scene.name.fill('Buy the chairs');
  await scene.press('Control+Enter');
  await scene.form.getByText('Lumivane said: Order number is required').waitFor();
  await scene.button('OK').click();
  await scene.button('Order number is required').click();
  await expect.poll(() => isFocused(scene.form.getByLabel('Order number'))).toBe(true);
  await type('A-17');
  await scene.press('Control+Enter');
  await scene.formCloses();
  await scene.site.control.changeRecord(ACME, 'customFields', id, { required: false });
  expect(await scene.tasksNamed('Buy the chairs')).toMatchObject([
    { customFields: [{ customFieldId: id, value: 'A-17' }] },
  ]);
});

it('takes files along, also one that failed at first', async () => {
  await scene.chooseProject();
  await scene.name.fill('Print the flyer');
  const flyer = path.join(scene.home.folder, 'flyer.txt');
  await writeFile(flyer, 'Come to our party');
  await scene.site.control.fault({
    path: '*/presignedurl.json',
    fault: { answer: { status: 503 } },
    times: 1,
  });
  await scene.tab('Files').waitFor();
  await scene.dropFile(flyer);
  await scene.form.getByRole('button', { name: '1 file failed: retry or remove' }).waitFor();
  await scene.press('Control+Enter');
  await scene.button('Retry flyer.txt').click();
  await scene.button('Create task').waitFor();
  await scene.press('Control+Enter');
  await scene.formCloses();
  const [task] = await scene.tasksNamed('Print the flyer');
  const files = await scene.site.control.records(ACME, 'files');
  expect(files.find(({ id }) => id === task?.attachmentIds[0])?.name).toBe('flyer.txt');
});

it('puts a task where it belongs that is asked for before the service has answered', async () => {
  await scene.chooseProject();
  await scene.closeForm();
  const { control } = scene.site;
  const held = await control.fault({
    ...{ method: 'GET', path: '*/v3/tasklists/*', fault: { instead: 'hold' as const } },
  });
  await scene.openForm();
  await type('Ask early');
  await scene.press('Control+Enter');
  await scene.button('Loading fields').waitFor();
  await type('!');
  await scene.button('Create task').waitFor();
  await scene.press('Control+Enter');
  await held.release();
  await scene.formCloses();
  const [task, ...others] = await scene.tasksNamed('Ask early!', 'Ask early');
  const lists = await control.records(ACME, 'tasklists');
  expect(lists.find(({ id }) => id === task?.tasklistId)?.name).toBe('Discovery');
  expect(others).toEqual([]);
});

it('sends what was asked for, whatever subtasks the AI thinks of meanwhile', async () => {
  await scene.chooseProject();
  await scene.closeForm();
  const { control } = scene.site;
  const hold = { instead: 'hold' as const };
  const fields = await control.fault({ method: 'GET', path: '*/v3/tasklists/*', fault: hold });
  const answer = await control.fault({ path: '*write-with-ai', fault: hold });
  await scene.openForm();
  await scene.name.fill('Air the room');
  await scene.tab('Subtasks').click();
  const suggest = { name: 'Suggest subtasks', disabled: false };
  await scene.form.getByRole('button', suggest).click();
  await control.waitForRequests({ path: '*write-with-ai' });
  await scene.press('Control+Enter');
  await scene.button('Loading fields').waitFor();
  await answer.remove();
  await scene.form.getByRole('button', suggest).waitFor();
  await fields.remove();
  await scene.formCloses();
  expect(await scene.tasksNamed('Air the room')).toHaveLength(1);
});

it('waits for the AI that still fills it from a text', async () => {
  await scene.chooseProject();
  const { control } = scene.site;
  const answer = await control.fault({ path: '*write-with-ai', fault: { instead: 'hold' } });
  await scene.button('Fill from text').click();
  await scene.form.getByPlaceholder('Paste text here').fill('Measure the roof. Bring the ladder.');
  await scene.button('Fill task').click();
  await scene.name.fill('Roof');
  await scene.press('Control+Enter');
  await scene.button('Filling task').waitFor();
  await answer.remove();
  await scene.button('Create task').waitFor();
  expect(await scene.tasksNamed('Roof')).toEqual([]);
  await scene.press('Control+Enter');
  await scene.formCloses();
  expect((await scene.tasksNamed('Roof'))[0]?.description).toContain('Bring the ladder');
});

it('closes a list when the title bar is pressed', async () => {
  await scene.chooseProject();
  await scene.form.locator('#projectSelect').click();
  const option = scene.form.getByRole('option').first();
  await option.waitFor();
  await scene.app.click('quick-add-task-window', scene.form.getByText('Quick add task'));
  await option.waitFor({ state: 'detached' });
});

it('begins another task in the same place', async () => {
  await scene.chooseProject();
  await scene.form.getByLabel('Create another').check();
  await scene.name.fill('First');
  await scene.press('Control+Enter');
  // Nobody waits for the answer.
  await type('Second');
  await scene.form.getByText('Created "First"').waitFor();
  await expect.poll(() => isFocused(scene.name)).toBe(true);
  expect(await scene.name.inputValue()).toBe('Second');
  await scene.press('Control+Enter');
  await scene.form.getByText('Created "Second"').waitFor();
  await scene.form.getByLabel('Create another').uncheck();
  const [first, second] = await scene.tasksNamed('First', 'Second');
  expect(second?.tasklistId).toBe(first?.tasklistId);
  // Nothing is left to lose.
  await scene.press('Escape');
  await scene.formCloses();
});

it('takes a draft from the notepad, but none over a task in progress', async () => {
  await scene.press('Escape');
  await scene.formCloses();
  await scene.app.pressShortcut('CommandOrControl+Alt+N');
  const notepad = await scene.app.waitForWindow('notepad-window');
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
  await scene.findForm();
  const subtask = scene.form.getByLabel('Subtask 1', { exact: true });
  await subtask.waitFor();
  const drafted = [await scene.name.inputValue(), await subtask.inputValue()];
  await handOver();
  await scene.form.getByText('Finish this task first').waitFor();
  await scene.button('OK').click();
  await scene.chooseProject();
  await scene.press('Control+Enter');
  await scene.formCloses();
  const [task, child] = await scene.tasksNamed(...drafted);
  expect(child?.parentTaskId).toBe(task?.id);
});

it('goes on with a task that the service refused until the app was quit', async () => {
  await scene.chooseProject();
  await scene.name.fill('Paint the door');
  await scene.tab('Subtasks').click();
  await scene.button('Add subtask').click();
  await type('Buy paint');
  await scene.site.control.fault({ method: 'POST', fault: { answer: { status: 503 } } });
  await scene.press('Control+Enter');
  await scene.button('OK').click();
  const subtaskField = scene.form.getByLabel('Subtask 1', { exact: true });
  await expect.poll(() => isFocused(subtaskField)).toBe(true);
  await scene.app.quit();
  await scene.site.control.clearFaults();
  ({ app: scene.app } = await scene.home.launch());
  await scene.openForm();
  await scene.form.getByText('The window closed before this task was created.').waitFor();
  await scene.press('Control+Enter');
  await scene.formCloses();
  const [task, subtask] = await scene.tasksNamed('Paint the door', 'Buy paint');
  expect(subtask?.parentTaskId).toBe(task?.id);

  await scene.openForm();
  expect(await scene.name.inputValue()).toBe('');
});
