// Real key presses in a browser: focus, its ring and the order in which layers take Escape.
import type { Page } from 'playwright-core';
import { expect, it } from 'vitest';
import { useGallery } from './testing';

const { openStory, press } = useGallery();
let page: Page;

const focused = () =>
  page.evaluate(() => {
    const element = document.activeElement;
    return (
      element?.getAttribute('aria-label') ?? (element?.textContent?.trim() || element?.tagName)
    );
  });
const alert = () => page.getByRole('alertdialog');
const dialog = (name: string) => page.getByRole('dialog', { name });
const ring = () =>
  page.evaluate(() => {
    const { outlineStyle, outlineColor } = getComputedStyle(
      document.activeElement ?? document.body,
    );
    return outlineStyle === 'none' ? 'none' : outlineColor;
  });

it('takes the focus into a dialog, keeps it there and gives it back', async () => {
  page = await openStory('Modal');
  await page.getByRole('button', { name: 'Form' }).focus();
  await press('Enter');
  await dialog('New time entry').waitFor();
  await expect.poll(focused).toBe('TEXTAREA');

  await press('Tab', 'Tab', 'Tab', 'Tab');
  expect(await focused()).toBe('Save');
  await press('Tab');
  expect(await focused()).toBe('Close');
  await press('Shift+Tab');
  expect(await focused()).toBe('Save');

  await press('Escape');
  await expect.poll(focused).toBe('Form');
  expect(await dialog('New time entry').count()).toBe(0);
});

it('closes one dialog with each Escape, the topmost first', async () => {
  page = await openStory('Modal');
  await page.getByRole('button', { name: 'Form' }).click();
  await page.getByRole('button', { name: 'Choose a task' }).click();
  await dialog('Choose a task').waitFor();

  await press('Escape');
  await dialog('Choose a task').waitFor({ state: 'detached' });
  expect(await dialog('New time entry').count()).toBe(1);
  await press('Escape');
  await dialog('New time entry').waitFor({ state: 'detached' });
});

it('submits the topmost dialog alone, once, and not under an alert', async () => {
  page = await openStory('Modal');
  const heard = page.locator('output');
  await page.getByRole('button', { name: 'Form' }).click();
  await dialog('New time entry').waitFor();

  await page.keyboard.down('Control');
  await page.keyboard.down('Enter');
  await page.keyboard.down('Enter');
  await page.keyboard.up('Enter');
  await page.keyboard.up('Control');
  expect(await heard.textContent(), 'a held key repeats').toBe('submit');

  await page.evaluate(
    () => document.activeElement instanceof HTMLElement && document.activeElement.blur(),
  );
  await press('Control+Enter');
  expect(await heard.textContent(), 'with the focus nowhere').toBe('submit, submit');

  await page.getByRole('button', { name: 'Clear' }).click();
  await alert().waitFor();
  await press('Control+Enter', 'Escape');
  await alert().waitFor({ state: 'detached' });

  await page.getByRole('button', { name: 'Choose a task' }).click();
  await dialog('Choose a task').waitFor();
  await press('Control+Enter');
  expect(await heard.textContent()).toBe('submit, submit');
});

it('gives Escape to the alert, then to the dialog, then to the window', async () => {
  page = await openStory('TimerAppModal');
  const heard = page.locator('output');
  await page.getByRole('button', { name: 'Dialog' }).click();
  await page.getByRole('button', { name: 'Ask' }).click();
  await expect.poll(focused).toBe('Cancel');
  await press('Tab');
  expect(await focused()).toBe('Confirm');
  await press('Tab');
  expect(await focused()).toBe('Cancel');

  await press('Escape');
  await expect.poll(focused).toBe('Ask');
  expect(await heard.textContent()).toBe('false');
  await press('Escape');
  await expect.poll(focused).toBe('Dialog');
  expect(await heard.textContent()).toBe('false');
  await press('Escape');
  expect(await heard.textContent()).toBe('false, close');
});

it('closes one layer with a held Escape', async () => {
  page = await openStory('TimerAppModal');
  await page.getByRole('button', { name: 'Dialog' }).click();
  await page.getByRole('button', { name: 'Ask' }).click();
  await expect.poll(focused).toBe('Cancel');
  for (let repeat = 0; repeat < 4; repeat++) await page.keyboard.down('Escape');
  await page.keyboard.up('Escape');
  await alert().waitFor({ state: 'detached' });
  expect(await dialog('Choose a task').count()).toBe(1);

  await page.keyboard.down('Escape');
  await dialog('Choose a task').waitFor({ state: 'detached' });
  await page.keyboard.down('Escape');
  expect(await page.locator('output').textContent()).toBe('false');
});

it('leaves the keyboard to a question when a dialog opens by itself below it', async () => {
  page = await openStory('TimerAppModal');
  await page.getByRole('button', { name: 'Delete' }).click();
  await expect.poll(focused).toBe('Cancel');
  await page.getByRole('button', { name: 'Dialog' }).dispatchEvent('click');
  await dialog('Choose a task').waitFor();
  await press('Tab');
  expect(await focused()).toBe('Delete');

  await press('Escape');
  await alert().waitFor({ state: 'detached' });
  await expect
    .poll(() => dialog('Choose a task').evaluate((box) => box.contains(document.activeElement)))
    .toBe(true);
});

it('answers a question with Cancel when Enter is pressed, once it could be read', async () => {
  page = await openStory('TimerAppModal');
  await page.getByRole('button', { name: 'Delete' }).focus();
  await press('Enter');
  await expect.poll(focused).toBe('Cancel');
  await page.locator('[data-takes-answers]').waitFor();
  await press('Enter');
  await alert().waitFor({ state: 'detached' });
  expect(await page.locator('output').textContent()).toBe('false');
});

it('walks through a context menu, and keeps its keys from the page', async () => {
  page = await openStory('ContextMenu');
  const row = page.getByRole('button', { name: 'A row' });
  const heard = page.locator('output');
  await row.focus();
  await row.click({ button: 'right', position: { x: 520, y: 230 } });
  const menu = await page.getByRole('menu').boundingBox();
  expect((menu?.x ?? 0) + (menu?.width ?? 0)).toBeLessThanOrEqual(592);

  // The third entry is disabled.
  await press('ArrowDown', 'ArrowDown', 'ArrowDown');
  expect(await focused()).toBe('Delete timer');
  await press('ArrowDown', 'Enter');
  await page.getByRole('menu').waitFor({ state: 'detached' });
  expect([await heard.textContent(), await focused()]).toEqual(['Pause timer', 'A row']);

  await row.click({ button: 'right' });
  await page.getByRole('menuitem', { name: 'Log time' }).click({ force: true });
  expect(await page.getByRole('menu').count()).toBe(1);
  await heard.click();
  await page.getByRole('menu').waitFor({ state: 'detached' });
  expect(await heard.textContent()).toBe('Pause timer');
});

it('reaches the selected tab with Tab and its neighbours with the arrows', async () => {
  page = await openStory('Tabs');
  await press('Tab', 'ArrowRight');
  expect(await focused()).toBe('Image from web');
  const selected = page.getByRole('tab', { selected: true }).first();
  expect(await selected.textContent()).toContain('Upload image');
  await press('Enter');
  expect(await selected.textContent()).toContain('Image from web');
  await press('Tab');
  expect(await focused()).toBe('All tasks');
});

it('shows a tooltip to the keyboard too', async () => {
  page = await openStory('TextInput');
  await press('Tab');
  await page.getByRole('tooltip', { name: 'Shown in the list' }).waitFor();
  await press('Tab');
  await page.getByRole('tooltip').waitFor({ state: 'detached' });
});

it('keeps a dragged dialog in the window and centres it at the next opening', async () => {
  page = await openStory('Modal');
  const open = () => page.getByRole('button', { name: 'Text only' }).click();
  const place = () => dialog('Nothing to log').boundingBox();
  await open();
  await dialog('Nothing to log').waitFor();
  const centred = await place();
  await page.getByRole('heading', { name: 'Nothing to log' }).hover();
  await page.mouse.down();
  await page.mouse.move(-900, 5000);
  await page.mouse.up();
  const dragged = await place();
  expect(dragged).toMatchObject({ x: 0, y: 500 - (centred?.height ?? 0) });

  await press('Escape');
  await dialog('Nothing to log').waitFor({ state: 'detached' });
  await open();
  expect(await place()).toEqual(centred);
});

it('moves through the accounts with the arrows; Escape closes the list, then reaches the window', async () => {
  page = await openStory('AccountSwitcher');
  await page.evaluate(() =>
    window.addEventListener(
      'keydown',
      ({ key }) => (document.title += key === 'Escape' ? '!' : ''),
    ),
  );
  const title = await page.title();
  const addable = page.getByRole('button', { name: 'Switch account' }).nth(1);
  await addable.focus();
  await press('Enter');
  await page.getByRole('menu').waitFor();
  expect(await page.getByRole('menuitemradio', { checked: true }).textContent()).toContain(
    'Northwind',
  );
  await press('ArrowUp');
  expect(await focused()).toBe('Add account');
  await press('ArrowDown', 'ArrowDown', 'ArrowDown');
  expect(await focused()).toContain('Fern & Field');

  await press('Escape');
  await expect.poll(focused).toBe('Switch account, current: Northwind Studio');
  await page.getByRole('menu').waitFor({ state: 'detached' });
  expect(await page.title()).toBe(title);
  await press('Escape');
  expect(await page.title()).toBe(`${title}!`);

  await press('Enter', 'ArrowDown', 'ArrowDown', 'Enter');
  await page.getByRole('button', { name: 'current: Fern & Field' }).first().waitFor();
});

it('closes the account list with a click that presses nothing else', async () => {
  page = await openStory('AccountSwitcher');
  const switchers = page.getByRole('button', { name: 'Switch account' });
  const other = await switchers.nth(1).boundingBox();
  await switchers.first().click();
  await page.getByRole('menu').waitFor();
  await page.mouse.click((other?.x ?? 0) + 5, (other?.y ?? 0) + 5);
  await page.getByRole('menu').waitFor({ state: 'detached' });
  expect(await switchers.first().evaluate((one) => one === document.activeElement)).toBe(true);
});

it('draws the focus ring for the keyboard alone, never round a text field', async () => {
  page = await openStory('Modal', 'dark');
  const form = page.getByRole('button', { name: 'Form' });
  await press('Tab');
  expect(await focused()).toBe('Form');
  expect(await ring()).toBe('rgb(100, 121, 227)');
  await press('Enter');
  await expect.poll(focused).toBe('TEXTAREA');
  expect(await ring()).toBe('none');
  await page.getByRole('button', { name: 'Cancel' }).click();
  await dialog('New time entry').waitFor({ state: 'detached' });
  await form.click();
  await page.getByRole('button', { name: 'Close' }).click();
  await expect.poll(focused).toBe('Form');
  expect(await ring()).toBe('none');
});
