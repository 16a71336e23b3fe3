// Real key presses: what they choose, and where the focus is meanwhile.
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

const press = async (...keys: string[]) => {
  for (const key of keys) await page.keyboard.press(key);
};
const option = (name: string) => page.getByRole('option', { name, exact: true });
const isChosen = (name: string) =>
  expect.poll(() => option(name).getAttribute('aria-selected')).toBe('true');
const isFocused = (selector: string) =>
  expect
    .poll(() => page.locator(selector).evaluate((one) => one === document.activeElement))
    .toBe(true);
const isClosed = () => page.getByRole('dialog').waitFor({ state: 'detached' });

it('chooses several people by their names, one after the other', async () => {
  page = await gallery.openStory('TaskPickers');
  await page.locator('#people').focus();
  await press('Enter');
  await option('Nora Finch 1 (Me)').waitFor();
  await page.keyboard.type('berg 58');
  await press('Enter');
  await isChosen('Priya Berg 58');
  await page.keyboard.type('team 7');
  await option('Team 7').waitFor();
  await press('Enter', 'Control+Enter');
  await isChosen('Team 7');
  await press('Escape');
  await isClosed();
  await isFocused('#people');
  const chosen = page.locator('div:has(> #people) [aria-label^="Remove"]');
  expect(await chosen.count()).toBe(2);

  // The last one gives way to "Anyone", and the keyboard goes on from there.
  await press('Shift+Tab', 'Enter', 'Shift+Tab', 'Enter');
  await isFocused('#people');
  expect(await page.locator('#people').getAttribute('aria-label')).toBe('Assign to anyone');
});

it('never takes a tag that the typed text doesn’t name, however slow the service is', async () => {
  page = await gallery.openStory('TaskPickers');
  await page.locator('#tags').focus();
  await press('Enter');
  await option('Release 4').waitFor();
  await press('Escape');
  await page.getByLabel('Is slow').check();
  await page.locator('#tags').focus();
  await press('Enter');
  await page.keyboard.type('release 900');
  await press('Enter');
  await page.getByText('0 selected').waitFor();
  await press('Backspace');
  await page.keyboard.type('0');
  await option('Release 900').waitFor();
  await press('Enter');
  await page.getByText('1 selected').waitFor();
  expect(await page.locator('#tags').getAttribute('aria-label')).toBe('Tags: Release 900');
});

it('stays open for a Shift+Tab that chooses among the signs being composed', async () => {
  page = await gallery.openStory('TaskPickers');
  await page.locator('#people').focus();
  await press('Enter');
  const field = page.getByPlaceholder('People, teams, or roles');
  await field.waitFor();
  const keyboard = await page.context().newCDPSession(page);
  const composed = { text: 'にほん', selectionStart: 3, selectionEnd: 3 };
  await keyboard.send('Input.imeSetComposition', composed);
  const shiftTab = { key: 'Tab', windowsVirtualKeyCode: 229, modifiers: 8 };
  await keyboard.send('Input.dispatchKeyEvent', { type: 'rawKeyDown', ...shiftTab });
  await keyboard.send('Input.insertText', { text: '日本' });
  expect(await field.inputValue()).toBe('日本');
});

it('sets priority and estimate without the mouse', async () => {
  page = await gallery.openStory('TaskPickers');
  await page.locator('#priority').focus();
  await press('Enter');
  await page.getByRole('menuitemradio', { name: 'None' }).waitFor();
  await press('ArrowDown', 'ArrowDown', 'Enter');
  await isFocused('#priority');
  const spoken = await page.locator('#priority').getAttribute('aria-describedby');
  expect(await page.locator(`[id="${spoken}"]`).textContent()).toBe('Medium');
  await page.close();

  page = await gallery.openStory('TaskFields');
  await page.locator('#estimate').focus();
  await press('Enter');
  await page.getByPlaceholder('1h').waitFor();
  await page.keyboard.type('1h 30 mi');
  await press('Enter');
  await page.getByText('Invalid time format').waitFor();
  await page.keyboard.type('n');
  await press('Enter');
  await isFocused('#estimate');
  expect(await page.locator('#estimate').textContent()).toContain('1h 30m');
});

it('takes an estimate whose panel is left, but not with Escape', async () => {
  page = await gallery.openStory('TaskFields');
  const shown = () => page.locator('#estimate').textContent();
  await page.locator('#estimate').click();
  await page.getByPlaceholder('1h').fill('1,5h');
  await page.getByText('Dates and estimate').click();
  await isClosed();
  expect(await shown()).toContain('1h 30m');
  await page.locator('#estimate').click();
  await page.getByPlaceholder('1h').fill('2h');
  await press('Escape');
  await isClosed();
  expect(await shown()).toContain('1h 30m');
});

it.each(['click', 'Tab'])(
  'points to an estimate that can’t be read before a %s leaves it',
  async (way) => {
    page = await gallery.openStory('TaskFields');
    const leave = () => (way === 'Tab' ? press('Tab') : page.locator('#estimate').dblclick());
    await page.locator('#estimate').click();
    await page.getByPlaceholder('1h').fill('1 heure');
    await leave();
    await page.getByText('Invalid time format').waitFor();
    await isFocused('[placeholder="1h"]');
    await (way === 'Tab' ? press('Tab') : page.locator('#estimate').click());
    await isClosed();
  },
);
