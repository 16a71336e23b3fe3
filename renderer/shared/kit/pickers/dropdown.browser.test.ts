// Real key presses and clicks: where the focus is, and who hears of what.
import { useGallery } from '@dev/gallery/testing';
import type { Page } from 'playwright-core';
import { beforeEach, expect, it } from 'vitest';

const { openStory, press } = useGallery();
let page: Page;

beforeEach(async () => {
  page = await openStory('Dropdown');
});
const trigger = (name: string) => page.getByRole('combobox', { name });
const list = () => page.getByRole('listbox');
const heard = () => page.locator('output').textContent();
const highlighted = async () => {
  const id = await page.getByPlaceholder('Filter…').getAttribute('aria-activedescendant');
  return page.locator(`[id="${id}"]`).textContent();
};
const isFocused = (name: string) =>
  expect.poll(() => trigger(name).evaluate((one) => one === document.activeElement)).toBe(true);
const ring = () => trigger('Place').evaluate((element) => getComputedStyle(element).outlineStyle);

it('is worked by the keyboard alone', async () => {
  await trigger('Place').focus();
  await press('ArrowDown');
  await list().waitFor();
  await expect.poll(highlighted).toBe('Nowhere');
  // Hall is disabled.
  await press('ArrowDown', 'ArrowDown');
  expect(await highlighted()).toBe('Train');
  await page.keyboard.type('DES');
  expect(await highlighted()).toBe('Desk');
  await press('Enter');
  await isFocused('Place');
  expect(await trigger('Place').textContent()).toBe('Desk');
  expect(await heard()).toBe('focus, change desk, blur');
  expect(await ring()).toBe('solid');
  // It sends the form.
  await press('Control+Enter');
  // The chosen list fades out meanwhile; one that the keys had opened would stay.
  await list().waitFor({ state: 'detached' });

  await press('Enter', 'Tab');
  await list().waitFor({ state: 'detached' });
  await isFocused('Project');

  // Whoever types at once filters.
  await trigger('Place').focus();
  await page.keyboard.type('train');
  expect(await page.getByPlaceholder('Filter…').inputValue()).toBe('train');
  await press('Enter');
  expect(await trigger('Place').textContent()).toBe('Train');
});

it('is worked as a native select without a filter field', async () => {
  const option = (name: string) => page.getByRole('option', { name });
  const isHighlighted = async (name: string) =>
    expect
      .poll(() => trigger('Status').getAttribute('aria-activedescendant'))
      .toBe(await option(name).getAttribute('id'));
  await trigger('Status').focus();
  await press('c');
  await isHighlighted('Completed');
  await press('ArrowDown');
  await isHighlighted('All');
  await press('Home');
  await isHighlighted('Open');
  await press('End', 'Enter');
  await list().waitFor({ state: 'detached' });
  expect(await trigger('Status').textContent()).toBe('All');

  await press('Space');
  await isHighlighted('All');
  await press('ArrowUp', 'Escape');
  await list().waitFor({ state: 'detached' });
  expect(await trigger('Status').textContent()).toBe('All');
  await isFocused('Status');
});

it('takes Escape before the window, once', async () => {
  await page.evaluate(() =>
    window.addEventListener(
      'keydown',
      ({ key }) => (document.title += key === 'Escape' ? '!' : ''),
    ),
  );
  const title = await page.title();
  await trigger('Place').click();
  await list().waitFor();
  // With the focus nowhere too.
  await page.evaluate(() => (document.activeElement as HTMLElement).blur());
  await press('Escape');
  await list().waitFor({ state: 'detached' });
  expect(await page.title()).toBe(title);
  await press('Escape');
  expect(await page.title()).toBe(`${title}!`);
});

it('is worked by the pointer, without a focus ring', async () => {
  await trigger('Place').click();
  await page.getByRole('option', { name: 'Hall' }).click({ force: true });
  expect(await heard()).toBe('focus');
  await page.getByRole('option', { name: 'Desk' }).click();
  await isFocused('Place');
  expect([await heard(), await ring()]).toEqual(['focus, change desk, blur', 'none']);

  await trigger('Place').click();
  await page.getByText('Place', { exact: true }).click();
  await list().waitFor({ state: 'detached' });
  await trigger('Place').click();
  await page.getByText('Groups').click();
  await list().waitFor({ state: 'detached' });
  expect(await heard()).toBe('focus, change desk, blur, focus, blur, focus, blur');
});

it('keeps the keyboard’s highlight when rows move under a resting pointer', async () => {
  await trigger('Project').first().click();
  await page.getByRole('option', { name: 'Project 3 of company 1', exact: true }).hover();
  await press('End');
  await page.getByRole('option', { name: 'Project 5000 of company 100' }).waitFor();
  await expect
    .poll(() => list().evaluate((one) => one.scrollHeight - one.scrollTop - one.clientHeight))
    .toBe(0);
  expect(await highlighted()).toBe('Project 5000 of company 100');
});

it('opens above its button where there is no room below, and belongs to the dialog around it', async () => {
  await page.close();
  page = await openStory('Modal');
  await page.getByRole('button', { name: 'Many fields' }).click();
  await trigger('Project').click();
  const layer = page.locator('[data-picker-layer]');
  const placeOf = async () => {
    await page.waitForFunction(() => document.getAnimations().length === 0);
    const [button, { y = 0, height = 0 } = {}] = [
      await trigger('Project').boundingBox(),
      (await layer.boundingBox()) ?? {},
    ];
    return { top: y, space: Math.round((button?.y ?? 0) - y - height) };
  };
  const opened = await placeOf();
  expect(opened.top).toBeGreaterThanOrEqual(8);
  expect(opened.space).toBe(4);
  expect(await page.getByRole('dialog').ariaSnapshot()).toContain('listbox "Project"');

  // The field stays where it is typed into.
  await page.keyboard.type('12');
  expect(await placeOf()).toEqual(opened);
  await press('Escape');
  await layer.waitFor({ state: 'detached' });
  expect(await page.getByRole('dialog').getAttribute('aria-owns')).toBeNull();
});

it('stays at its button when the page scrolls', async () => {
  await trigger('Place').click();
  const tops = async () => {
    const [button, layer] = await Promise.all([
      trigger('Place').boundingBox(),
      page.locator('[data-picker-layer]').boundingBox(),
    ]);
    return [button?.y ?? 0, Math.round(layer?.y ?? 0)];
  };
  const [before = 0] = await tops();
  // The button is 32 px high.
  await expect.poll(tops).toEqual([before, before + 36]);
  await page.locator('main').evaluate((main) => (main.scrollTop = 60));
  await expect.poll(tops).toEqual([before - 60, before - 24]);
});
