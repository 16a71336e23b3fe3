// Real key presses and clicks: what is typed becomes the value, and the focus is where it is expected.
import { useGallery } from '@dev/gallery/testing';
import type { Page } from 'playwright-core';
import { expect, it } from 'vitest';

const { openStory, press } = useGallery();
let page: Page;

const output = () => page.locator('output').first().textContent();
const focusIsOn = (selector: string) =>
  expect
    .poll(() => page.locator(selector).evaluate((one) => one === document.activeElement))
    .toBe(true);

/** Escape presses that reach the window. */
async function countEscapes(): Promise<() => Promise<number>> {
  await page.evaluate(() => {
    document.title = '';
    window.addEventListener('keydown', ({ key, defaultPrevented }) => {
      if (key === 'Escape' && !defaultPrevented) document.title += '!';
    });
  });
  return async () => (await page.title()).length;
}

const DURATION = '[role=spinbutton][aria-label=Duration] >> nth=0';

it('takes digits into the chosen unit', async () => {
  page = await openStory('TimeInput');
  const values: (string | null)[] = [];
  const pressAll = async (...keys: string[]) => {
    for (const key of keys) {
      await press(key);
      values.push(await output());
    }
  };
  await page.locator(DURATION).focus();
  await pressAll('1', '3', '0', '9', 'Backspace');
  expect(values.splice(0)).toEqual(['60', '780', '7800', '789', '7800']);

  await pressAll('Backspace', 'Tab', '7', 'Backspace', '4', '5', 'Backspace', '6');
  expect(values.splice(0)).toEqual(['780', '780', '787', '780', '784', '825', '784', '826']);
  const spoken = await page.locator(DURATION).getAttribute('aria-valuetext');
  expect(spoken).toBe('minutes, 13 hours 46 minutes');

  // At once after the second digit of the minutes.
  await page.getByText('hours', { exact: true }).first().click();
  await pressAll('1', '2', 'ArrowDown');
  expect(values.splice(0)).toEqual(['106', '766', '706']);
  await pressAll('ArrowRight', 'Delete', 'ArrowDown');
  expect(values).toEqual(['706', '660', '660']);
});

it.each([
  ['1:45', '105'],
  ['1h5', '65'],
  ['1 h 30', '90'],
  ['1,5', '90'],
  ['.5', '30'],
  ['1,5 h', '90'],
  ['1h15m', '75'],
  ['2h', '120'],
  ['90M', '90'],
  ['105 min', '105'],
])('reads %s as people write it, whichever unit is selected', async (text, minutes) => {
  page = await openStory('TimeInput');
  for (const unit of ['hours', 'minutes']) {
    await page.locator(DURATION).focus();
    await press('ArrowLeft', '3', 'ArrowRight', '8');
    await page.getByText(unit, { exact: true }).first().click();
    await page.keyboard.type(text);
    await page.getByLabel('Next field').click();
    expect(await output()).toBe(minutes);
  }
});

it.each([
  ['hours', '0130', 90],
  ['hours', '0045', 45],
  ['hours', '1230', 750],
  ['minutes', '90', 210],
  ['minutes', '75', 195],
])('counts all digits that are typed into the %s in one go: %s', async (unit, typed, minutes) => {
  page = await openStory('TimeInput');
  await page.locator(DURATION).focus();
  await press('2');
  await page.getByText(unit, { exact: true }).first().click();
  await page.keyboard.type(typed);
  expect(await output()).toBe(`${minutes}`);
});

it('says what a text is understood as, where there is room', async () => {
  page = await openStory('TimeInput');
  await page.locator(DURATION).click({ position: { x: 300, y: 10 } });
  const meaning = page.getByRole('status').first();
  for (const [typed, text] of [
    ['2', '2m'],
    [':30', '2h 30m'],
    ['x', ''],
  ] as const) {
    await page.keyboard.type(typed);
    await expect.poll(() => meaning.textContent()).toBe(text);
  }
});

it('keeps the hours when minutes are chosen', async () => {
  page = await openStory('TimeInput');
  await page.locator(DURATION).focus();
  await page.keyboard.type('2');
  await press('Tab');
  await page.keyboard.type('45 min');
  expect(await output()).toBe('165');
});

it('keeps the hours when a slip behind them is taken back', async () => {
  page = await openStory('TimeInput');
  await page.locator(DURATION).focus();
  await press('2', 'g', 'Backspace');
  expect(await output()).toBe('120');
  await press('Backspace', '3');
  await page.getByLabel('Next field').click();
  expect(await output()).toBe('180');
});

it.each(["1'30", '1 heure', '1 30'])(
  'has %s corrected, and puts no other time in its place',
  async (text) => {
    page = await openStory('TimeInput');
    const field = page.getByLabel('Duration as text').first();
    const isInvalid = () => field.getAttribute('aria-invalid');
    await page.locator(DURATION).focus();
    await press('ArrowRight', '8', 'ArrowLeft');
    await page.keyboard.type(text);
    expect([await output(), await isInvalid()]).toEqual(['0', null]);
    for (const leave of [() => press('Enter'), () => page.getByLabel('Next field').click()]) {
      await leave();
      expect([await output(), await field.inputValue(), await isInvalid()]).toEqual([
        '0',
        text,
        'true',
      ]);
    }
    await field.press('Escape');
    await focusIsOn(DURATION);
    expect(await output()).toBe('8');

    // Another field of the form fills it in.
    await page.keyboard.type(text);
    await page.locator('[role=spinbutton] >> nth=2').click();
    await press('4');
    expect([await output(), await field.count()]).toEqual(['4', 0]);
  },
);

it('begins a text with what is pasted', async () => {
  page = await openStory('TimeInput');
  await page.getByLabel('Next field').fill('1,5');
  await press('Control+a', 'Control+c');
  await page.locator(DURATION).focus();
  await press('3', 'Control+v');
  await page.keyboard.type('h');
  expect(await output()).toBe('90');
  await press('Escape');
  expect(await output()).toBe('0');
});

it('takes a duration in words, and leaves the focus to the field that was clicked', async () => {
  page = await openStory('TimeInput');
  const escapes = await countEscapes();
  const type = async (text: string) => {
    await page.locator(DURATION).click({ position: { x: 300, y: 10 } });
    await focusIsOn('[placeholder^="Enter time"] >> nth=0');
    await page.keyboard.type(text);
  };
  await type('1h 30m');
  expect(await output()).toBe('90');
  await press('Enter');
  await focusIsOn(DURATION);

  await type('4');
  await press('Escape');
  await focusIsOn(DURATION);
  expect([await output(), await escapes()]).toEqual(['90', 0]);

  await type('2,5');
  await page.getByText('Hours and minutes').click();
  await focusIsOn(DURATION);
  expect(await output()).toBe('150');

  await type('45m');
  await page.getByLabel('Next field').click();
  await page.keyboard.type('12');
  expect([await page.getByLabel('Next field').inputValue(), await output()]).toEqual(['12', '45']);

  // As Japanese keyboards write it.
  await type('１：１５');
  expect(await output()).toBe('75');
});

/** What the browser tells the active element when its window loses the keyboard, or has it again. */
const tellOf = (change: 'blur' | 'focus') =>
  page.evaluate((name) => document.activeElement?.dispatchEvent(new FocusEvent(name)), change);

async function lookAway(): Promise<void> {
  await tellOf('blur');
  await tellOf('focus');
}

it('goes on with a duration after a look into another window', async () => {
  page = await openStory('TimeInput');
  await page.locator(DURATION).focus();
  await page.keyboard.type('2');
  await lookAway();
  await page.keyboard.type('1');
  const marked = page.locator(DURATION).locator('.selected');
  expect(await marked.count()).toBe(1);
  await tellOf('blur');
  // It would go on breathing beside the window that has the keyboard.
  await expect.poll(() => marked.count()).toBe(0);
  await tellOf('focus');
  await page.keyboard.type(':45');
  await expect.poll(output).toBe('105');
  await press('Enter');
  await page.locator(DURATION).click({ position: { x: 300, y: 10 } });
  await focusIsOn('[placeholder^="Enter time"] >> nth=0');
  await page.keyboard.type('2h');
  await lookAway();
  await page.keyboard.type(' 15m');
  await expect.poll(output).toBe('135');
});

it('goes on with a time after a look into another window', async () => {
  page = await openStory('TimePicker');
  await page.getByRole('textbox', { name: 'Hour' }).focus();
  await page.keyboard.type('1');
  await lookAway();
  await page.keyboard.type('125');
  await lookAway();
  await page.keyboard.type('40');
  await press('Enter');
  await expect.poll(output).toMatch(/^11:40/);
});

it('opens a calendar that the keyboard finds after its button', async () => {
  page = await openStory('DatePicker');
  const panel = page.getByRole('dialog', { name: 'Date' });
  await page.locator('#date').focus();
  await press('Enter');
  await panel.waitFor();
  await focusIsOn('#date');
  await press('Tab');
  await focusIsOn('[role=dialog] [aria-label="Previous month"]');

  await panel.getByLabel('Month', { exact: true }).selectOption('February');
  await panel.getByLabel('Year').fill('2028');
  await press('Enter');
  // Until a day is chosen, the keys begin at today's place in the month.
  await panel.getByLabel('Monday, February 28, 2028').click();
  await panel.waitFor({ state: 'detached' });
  await focusIsOn('#date');
  await press('Enter');
  await panel.waitFor();
  await press('ArrowLeft', 'ArrowRight', 'PageDown', 'ArrowUp');
  await focusIsOn('[role=dialog] [aria-label="Wednesday, March 22, 2028"]');
  await press('Enter');
  await panel.waitFor({ state: 'detached' });
  await focusIsOn('#date');
  expect(await page.locator('#date').textContent()).toBe('Mar 22, 2028');

  await press('Enter', 'Tab', 'Shift+Tab');
  await panel.waitFor({ state: 'detached' });
  await focusIsOn('#date');
  await press('Enter', 'Tab', 'Tab', 'Tab', 'Tab', 'Tab', 'Tab');
  await focusIsOn('#start');
  await panel.waitFor({ state: 'detached' });
});

it('keeps a panel in the window', async () => {
  page = await openStory('DatePicker');
  await page.setViewportSize({ width: 600, height: 340 });
  await page.locator('#due').click();
  const panel = page.getByRole('dialog', { name: 'Due date' });
  await expect
    .poll(async () => {
      const { y = -1, height = 0 } = (await panel.boundingBox()) ?? {};
      return y >= 0 && y + height <= 340;
    })
    .toBe(true);
});

it('takes Escape for an open panel, and nothing of what was begun there', async () => {
  page = await openStory('TimePicker');
  const escapes = await countEscapes();
  const panel = page.getByRole('dialog', { name: 'Start time' });
  await page.locator('#start').focus();
  await page.keyboard.type('3');
  await panel.waitFor();
  await press('Escape');
  await panel.waitFor({ state: 'detached' });
  await focusIsOn('#start');
  expect([await page.locator('#start').textContent(), await escapes()]).toEqual(['Select time', 0]);
  await press('Escape');
  expect(await escapes()).toBe(1);
});

it('keeps a time that is typed apart until all of it is there', async () => {
  page = await openStory('TimePicker');
  const panel = page.getByRole('dialog', { name: 'Start time' });
  await page.locator('#start').focus();
  for (const [typed, time] of [
    [['8:55am', 'Enter'], '08:55 AM'],
    [['9:30', 'Escape'], '08:55 AM'],
    [['10', 'Escape'], '08:55 AM'],
    // A slip in the hour, seen when the minutes have the focus.
    [['10', 'Backspace', '1:30', 'Enter'], '11:30 AM'],
    [['930', 'Backspace', 'Backspace', 'Backspace', '1045', 'Enter'], '10:45 AM'],
    [['8:15', 'ArrowLeft', '9', 'Enter'], '09:15 AM'],
    [['8', 'ArrowRight', 'ArrowUp', 'Enter'], '08:20 AM'],
  ] as const) {
    for (const part of typed) {
      if (/^[A-Z]/.test(part)) await press(part);
      else await page.keyboard.type(part);
    }
    await panel.waitFor({ state: 'detached' });
    expect(await page.locator('#start').textContent()).toBe(time);
  }
});

it('takes digits that are composed, as on Japanese keyboards', async () => {
  page = await openStory('TimePicker');
  const keyboard = await page.context().newCDPSession(page);
  const compose = async (text: string) => {
    const selection = { selectionStart: text.length, selectionEnd: text.length };
    await keyboard.send('Input.imeSetComposition', { text, ...selection });
    // This Enter only chooses them.
    const enter = { key: 'Enter', windowsVirtualKeyCode: 229 };
    await keyboard.send('Input.dispatchKeyEvent', { type: 'rawKeyDown', ...enter });
    await keyboard.send('Input.insertText', { text });
  };
  await page.locator('#start').click();
  await page.getByRole('textbox', { name: 'Hour' }).last().click();
  await compose('９');
  await press('ArrowRight');
  await compose('３０');
  await press('Enter');
  await focusIsOn('#start');
  expect(await page.locator('#start').textContent()).toBe('09:30 PM');
});

it('takes a time from typed digits', async () => {
  page = await openStory('TimePicker');
  const hour = page.getByRole('textbox', { name: 'Hour' });
  await hour.fill('');
  await hour.focus();
  await page.keyboard.type('9:3x0');
  await press('Enter');
  expect(await output()).toBe('09:30 PM');
  await press('ArrowLeft');
  await page.keyboard.type('14');
  await page.keyboard.type('75');
  await press('Tab');
  expect(await output()).toBe('03:15 PM');

  await page.locator('#start').click();
  const panel = page.getByRole('dialog', { name: 'Start time' });
  const choose = (part: string, text: string) =>
    panel.getByRole('group', { name: part }).getByText(text, { exact: true }).click();
  await choose('AM or PM', 'AM');
  await choose('Hour', '7');
  expect(await page.locator('#start').textContent()).toBe('07:15 AM');
  await choose('Minute', '40');
  await panel.waitFor({ state: 'detached' });
  await focusIsOn('#start');

  await press('Enter', 'Tab');
  await page.keyboard.type('1120');
  await press('Enter');
  await panel.waitFor({ state: 'detached' });
  await focusIsOn('#start');
  expect(await page.locator('#start').textContent()).toBe('11:20 AM');

  // The closed field takes them too.
  await page.keyboard.type('8:05');
  await press('Enter');
  await panel.waitFor({ state: 'detached' });
  expect(await page.locator('#start').textContent()).toBe('08:05 AM');
  for (const [typed, time] of [
    ['930', '09:30 AM'],
    ['1.45pm', '01:45 PM'],
    ['9h', '09:00 PM'],
    ['10:30 a.m.', '10:30 AM'],
    ['9 am', '09:00 AM'],
  ] as const) {
    await page.keyboard.type(typed);
    await press('Enter');
    await panel.waitFor({ state: 'detached' });
    expect(await page.locator('#start').textContent()).toBe(time);
  }

  // A minute that was chosen after the hour stays.
  await page.keyboard.type('9');
  await press('ArrowRight', 'ArrowUp', 'p', 'Enter');
  await panel.waitFor({ state: 'detached' });
  expect(await page.locator('#start').textContent()).toBe('09:05 PM');

  // So do selected digits over which somebody writes no others.
  await press('Enter', 'Tab');
  await page.keyboard.type('am');
  await press('Enter');
  await panel.waitFor({ state: 'detached' });
  expect(await page.locator('#start').textContent()).toBe('09:05 AM');
});
