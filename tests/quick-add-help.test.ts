import { ACME } from '@dev/site/testing';
import { afterEach, beforeEach, expect, it } from 'vitest';
import { QuickAddScene } from './quick-add-scene';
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

it('makes a task of a pasted mail, which the person only checks', async () => {
  const { form, site } = scene;
  await scene.chooseProject();
  await scene.button('Fill from text…').click();
  const text = 'Plan the summer party by 2027-06-04\n- book the band\n- order the cake';
  await form.getByRole('textbox', { name: /^Paste an email/ }).fill(text);
  await scene.button('Fill task').click();
  await form.getByText('Filled name, due date, subtasks from your text.').waitFor();
  await scene.button('Create task').click();
  await scene.formCloses();
  const [task, ...others] = await scene.tasksNamed('Plan the summer party by 2027-06-04');
  expect([task?.dueDate, others]).toEqual(['2027-06-04', []]);
  const tasks = await site.control.records(ACME, 'tasks');
  const subtasks = tasks.filter(({ parentTaskId }) => parentTaskId === task?.id);
  expect(subtasks.map(({ name }) => name)).toEqual(['book the band', 'order the cake']);
});

/** As from a program that copies pictures. */
async function pastePicture(name: string): Promise<void> {
  await scene.name.evaluate((field, fileName) => {
    const clipboardData = new DataTransfer();
    clipboardData.items.add(new File(['picture'], fileName, { type: 'image/png' }));
    const paste = { clipboardData, bubbles: true, cancelable: true };
    field.dispatchEvent(new ClipboardEvent('paste', paste));
  }, name);
}

it('puts a pasted picture into the description, and takes out one that fails', async () => {
  const { form, site } = scene;
  await scene.chooseProject();
  await scene.name.fill('Hang the map');
  const upload = { path: '*/inlineImages/upload.json', times: 1 };
  await site.control.fault({ ...upload, fault: { answer: { status: 503 } } });
  await pastePicture('broken.png');
  await form.getByText(`"broken.png" couldn't be uploaded, so it was taken out`).waitFor();
  await pastePicture('map.png');
  await scene.button('Create task').click();
  await scene.formCloses();
  const [task] = await scene.tasksNamed('Hang the map');
  expect(task?.description).toMatch(/^!\[map\.png\]\(https:\/\/[^)]+\)$/);
});
