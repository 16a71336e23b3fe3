import type { Desktop } from '@dev/desktop/driver';
import { createSignedInHome, type SignedInHome } from '@dev/profile/signed-in-home';
import { ACME, startTestSite, type TestSite } from '@dev/site/testing';
import type { Page } from 'playwright-core';
import { afterAll, beforeAll, beforeEach, expect, it } from 'vitest';

let site: TestSite;
let home: SignedInHome;
let app: Desktop;
let page: Page;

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
  await site.control.clearFaults();
  await app.shortcuts.press('CommandOrControl+Alt+T');
  page = await app.waitForWindow('quick-add-task-window');
  await page.getByRole('radio', { name: 'Project task' }).click();
});

const button = (name: string | RegExp) => page.getByRole('button', { name });

async function chooseProject(name: string): Promise<void> {
  await page.getByRole('combobox', { name: 'Project *' }).click();
  await page.getByRole('option', { name }).click();
}

async function createdTasks(name: string) {
  await app.waitFor(
    'the end of the form',
    async () => !(await app.window('quick-add-task-window')),
  );
  const tasks = await site.control.records(ACME, 'tasks');
  return tasks.filter((task) => task.name === name);
}

it('makes a task of a pasted mail, which the person only checks', async () => {
  await button('Fill from text…').click();
  const text = 'Plan the summer party by 2027-06-04\n- book the band\n- order the cake';
  await page.getByRole('textbox', { name: /^Paste an email/ }).fill(text);
  await button('Fill task').click();
  await page.getByText('Filled name, due date, subtasks from your text.').waitFor();
  await chooseProject('Acme Website Refresh');
  await button('Create task').click();
  const [task, ...others] = await createdTasks('Plan the summer party by 2027-06-04');
  expect([task?.dueDate, others]).toEqual(['2027-06-04', []]);
  const tasks = await site.control.records(ACME, 'tasks');
  const subtasks = tasks.filter(({ parentTaskId }) => parentTaskId === task?.id);
  expect(subtasks.map(({ name }) => name)).toEqual(['book the band', 'order the cake']);
});

/** As from a program that copies pictures. */
async function pastePicture(name: string): Promise<void> {
  await page.getByRole('textbox', { name: 'Task name' }).evaluate((field, fileName) => {
    const clipboardData = new DataTransfer();
    clipboardData.items.add(new File(['picture'], fileName, { type: 'image/png' }));
    const paste = { clipboardData, bubbles: true, cancelable: true };
    field.dispatchEvent(new ClipboardEvent('paste', paste));
  }, name);
}

it('puts a pasted picture into the description, and takes out one that fails', async () => {
  await chooseProject('Acme Website Refresh');
  await page.getByRole('textbox', { name: 'Task name' }).fill('Hang the map');
  const upload = { path: '*/inlineImages/upload.json', times: 1 };
  await site.control.fault({ ...upload, fault: { answer: { status: 503 } } });
  await pastePicture('broken.png');
  await page.getByText(`"broken.png" couldn't be uploaded, so it was taken out`).waitFor();
  await pastePicture('map.png');
  await button('Create task').click();
  const [task] = await createdTasks('Hang the map');
  expect(task?.description).toMatch(/^!\[map\.png\]\(https:\/\/[^)]+\)$/);
});
