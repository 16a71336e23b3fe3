// Real key presses in the list of subtasks: what they write, and where the focus is meanwhile.
import { openGallery, type OpenGallery } from '@dev/gallery/open-gallery';
import type { Page } from 'playwright-core';
import { afterAll, afterEach, beforeAll, expect, it } from 'vitest';

let gallery: OpenGallery;
let page: Page;

beforeAll(async () => {
  gallery = await openGallery();
});
afterAll(() => gallery?.close());
afterEach(() => page.close());

async function openNewTask(): Promise<void> {
  page = await gallery.openStory('SubtaskList');
  await page.getByRole('button', { name: 'Add subtask' }).click();
  await isIn('Subtask 1');
}

const press = async (...keys: string[]) => {
  for (const key of keys) await page.keyboard.press(key);
};
const type = (text: string) => page.keyboard.type(text);
const list = () => page.locator('#new');
const names = () =>
  list()
    .getByRole('combobox')
    .evaluateAll<string[], void, HTMLInputElement>((fields) => fields.map(({ value }) => value));
const option = (name: string) => page.getByRole('option', { name });
const popover = () => page.locator('[data-picker-layer]');
const isIn = (label: string) =>
  expect
    .poll(() => page.evaluate(() => document.activeElement?.getAttribute('aria-label')))
    .toBe(label);

/** Pastes as the clipboard does; the browser then types what nobody took over. */
async function paste(text: string): Promise<void> {
  const isLeft = await page.evaluate((pasted) => {
    const clipboardData = new DataTransfer();
    clipboardData.setData('text/plain', pasted);
    const event = new ClipboardEvent('paste', { clipboardData, bubbles: true, cancelable: true });
    return document.activeElement?.dispatchEvent(event);
  }, text);
  if (isLeft) await page.keyboard.insertText(text);
}

it('writes a list without the mouse', async () => {
  await openNewTask();
  await type('First');
  await press('Enter');
  await isIn('Subtask 2');
  await type('Third');
  await press('ArrowUp');
  await isIn('Subtask 1');
  await press('Enter');
  await type('Second');
  expect(await names()).toEqual(['First', 'Second', 'Third']);

  // A held key empties the name and stops there; the next press takes the row.
  await page.keyboard.down('Backspace');
  for (let count = 0; count < 9; count += 1) await page.keyboard.down('Backspace');
  await page.keyboard.up('Backspace');
  expect(await names()).toEqual(['First', '', 'Third']);
  await press('Backspace');
  await isIn('Subtask 1');
  await type('!');
  expect(await names()).toEqual(['First!', 'Third']);

  await press('ArrowUp');
  await expect.poll(() => page.evaluate(() => document.activeElement?.id)).toBe('name');
});

it('makes a row of each pasted line, as many as there is room for', async () => {
  await openNewTask();
  const sentence = 'Ask ~50 people '.repeat(30).trim();
  await paste(sentence);
  expect(await names()).toEqual([sentence]);
  await press('Control+A');
  await type('Buy  now');
  await press('ArrowLeft', 'ArrowLeft', 'ArrowLeft', 'ArrowLeft');
  await paste('milk');
  expect(await names()).toEqual(['Buy milk now']);
  await press('Shift+Home');
  await paste('- [ ] Call Bob !!\r\n2) Pay rent\n\n• Ship');
  await isIn('Subtask 3');
  expect(await names()).toEqual(['Call Bob now', 'Pay rent', 'Ship']);
  await page.getByTitle('Medium priority').waitFor();

  await paste(Array.from({ length: 60 }, (_, index) => `\n${index}`).join(''));
  await isIn('Subtask 50');
  await page.getByText('Only 50 subtasks can be added at once.').waitFor();
  expect((await names()).slice(2, 5)).toEqual(['Ship0', '1', '2']);
  await press('Enter');
  await isIn('Subtask 50');
  expect(await names()).toHaveLength(50);

  await list().getByLabel('Subtask 1', { exact: true }).focus();
  await press('Enter');
  const notice = await page.getByText('Only 50 subtasks can be added at once.').boundingBox();
  expect(notice?.y).toBeLessThan(await page.evaluate(() => innerHeight));
});

it('sets the fields by short words in the name, and takes the last one back', async () => {
  await openNewTask();
  await type('Call @finch now');
  await press(...Array<string>(4).fill('ArrowLeft'));
  await option('Nora Finch 1').waitFor();
  await press('Enter');
  expect(await names()).toEqual(['Call now']);
  await page.getByRole('button', { name: 'Assigned to Nora Finch 1' }).waitFor();

  await press('Backspace');
  expect(await names()).toEqual(['Call @finch now']);
  await page.getByRole('button', { name: 'Assign (the' }).waitFor();
  await option('Nora Finch 1').waitFor();
  await press('Tab', 'End');
  // The browser's own undo has lost nothing either.
  await press('Control+z');
  expect(await names()).toEqual(['Call @finch now']);
  await press('Control+Shift+z', 'End');

  await type(' !!');
  await press('Space');
  await type('/');
  await press('~');
  await type('1h30');
  await press('Enter');
  await type('[5/3');
  await press('ArrowDown', 'Enter');
  expect(await names()).toEqual(['Call now ']);
  await page.getByRole('button', { name: 'Priority: Medium' }).waitFor();
  await page.getByRole('button', { name: /^Dates: 5 Mar/ }).waitFor();

  await type('/desc');
  await press('Enter');
  await isIn('Note for subtask 1');
  await page.getByRole('button', { name: 'More fields for subtask 1' }).click();
  await list().getByText('1h 30m').waitFor();
});

it('closes a popover by Escape, which goes no further', async () => {
  await openNewTask();
  await page.evaluate(() => {
    window.addEventListener('keydown', ({ key }) => (document.title = `heard ${key}`));
  });
  await type('[');
  await option('Next week').first().waitFor();
  await press('Escape');
  await popover().waitFor({ state: 'detached' });
  expect(await page.title()).toBe('heard [');
  await press('ArrowLeft', 'ArrowRight');
  await type('t');
  await option('Tomorrow').first().waitFor();
  await press('Escape', 'Escape');
  expect(await page.title()).toBe('heard Escape');
});

it('never takes somebody whom the typed word doesn’t name, however slow the service is', async () => {
  await openNewTask();
  await type('@');
  await option('Nora Finch 1').waitFor();
  await page.getByLabel('Is slow').evaluate((box: HTMLInputElement) => box.click());
  await type('zo');
  await press('Enter');
  // Zoë was among those found for "@".
  await page.getByRole('button', { name: 'Assigned to Zoë Finch 4' }).waitFor();
  await type('#zzz');
  await page.getByText('Searching...').waitFor();
});

it('takes whom a word names after somebody has typed on', async () => {
  await openNewTask();
  await page.getByLabel('Is slow').evaluate((box: HTMLInputElement) => box.click());
  await type('Call @donaudampf');
  await press('Enter');
  await isIn('Subtask 2');
  await type('Next');
  await expect.poll(names, { timeout: 10_000 }).toEqual(['Call', 'Next']);
  await list()
    .getByTitle(/^Donau/)
    .waitFor();
});

it('leaves a word to whoever looks into another window while writing it', async () => {
  await openNewTask();
  await type('Call @donau');
  await option('Donau').waitFor();
  // What the browser tells when the window loses the keyboard: the field stays the active one.
  await page.evaluate(() => document.activeElement?.dispatchEvent(new FocusEvent('blur')));
  await type('dampf');
  expect(await names()).toEqual(['Call @donaudampf']);
});

it('says why there is nothing to choose', async () => {
  await openNewTask();
  await page.getByLabel('The service fails').evaluate((box: HTMLInputElement) => box.click());
  await type('@nobody');
  await page.getByText("Couldn't load people").waitFor();
  await page.getByLabel('The service fails').evaluate((box: HTMLInputElement) => box.click());
  await type('x');
  await page.getByText('No one on this project matches').waitFor();
  await press('Control+a');
  await type('~abc');
  await page.getByText('Type a time, like 1h30 or 45m').waitFor();
});

it('finds whom a pasted line names while somebody types in it', async () => {
  await openNewTask();
  await page.getByLabel('Is slow').evaluate((box: HTMLInputElement) => box.click());
  await paste('One\nCall @donaudampf today');
  await isIn('Subtask 2');
  await press('Home');
  await type('Now ');
  await expect.poll(async () => (await names())[1], { timeout: 10_000 }).toBe('Now Call today');
  await type('please ');
  expect(await names()).toEqual(['One', 'Now please Call today']);
  await page.getByRole('button', { name: /^Assigned to Donau/ }).waitFor();
});

it('leaves everything in its place until the mouse button is up', async () => {
  await openNewTask();
  await paste('One\nTwo\nThree');
  await press('ArrowUp', 'ArrowUp');
  await isIn('Subtask 1');
  await page.getByLabel('Note for subtask 1').waitFor();
  // The row that is written in grows, while those shrink that the keys have passed.
  const movements = () =>
    list().evaluate(
      (element) =>
        element.querySelectorAll('.grow-enter-active, .grow-leave-active').length +
        element.getAnimations({ subtree: true }).length,
    );
  await expect.poll(movements).toBe(0);
  const third = list().getByRole('listitem').nth(2);
  const before = await third.boundingBox();
  await list().getByRole('combobox', { name: 'Subtask 3' }).hover();
  await page.clock.install();
  await page.mouse.down();
  await isIn('Subtask 3');
  // However long somebody holds it down.
  await page.clock.runFor(10_000);
  expect(await page.getByLabel('Note for subtask 1').isVisible()).toBe(true);
  expect(await third.boundingBox()).toEqual(before);
  await page.mouse.up();
  await page.getByLabel('Note for subtask 3').waitFor();
  await page.getByLabel('Note for subtask 1').waitFor({ state: 'detached' });
});
