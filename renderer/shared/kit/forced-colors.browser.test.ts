// @vitest-environment node
import { useGallery } from '@dev/gallery/testing';
import type { Page } from 'playwright-core';
import { expect, it } from 'vitest';

const { openStory } = useGallery();

const openList = (page: Page) =>
  page.getByRole('combobox', { name: 'Project', exact: true }).click();
const focusDuration = (page: Page) => page.getByRole('spinbutton').first().focus();

it.each<[string, string, string, ((page: Page) => Promise<void>)?]>([
  ['the chosen option', 'Dropdown', '[role=option][aria-selected=true]', openList],
  ['the chosen tab', 'Tabs', '[aria-selected=true]'],
  ['the unit that is typed into', 'TimeInput', '.selected .number', focusDuration],
  ['progress', 'Progress', '[role=progressbar] > *'],
])('shows %s under a contrast theme', async (_what, story, selector, open) => {
  const page = await openStory(story);
  await page.emulateMedia({ forcedColors: 'active', reducedMotion: 'reduce' });
  await open?.(page);
  const ground = () =>
    page
      .locator(selector)
      .first()
      .evaluate((element) => getComputedStyle(element).backgroundColor);
  // The page's own ground is white there.
  await expect.poll(ground).toMatch(/^rgba?\((?!255, 255, 255)/);
});

const press = (name: string) => (page: Page) => page.getByRole('button', { name }).click();

it.each<[string, string, string, ((page: Page) => Promise<void>)?]>([
  ['a dialog', 'Modal', '.shadow-modal', press('Form')],
  ['a question', 'TimerAppModal', '[data-alert-modal] > *', press('Delete')],
  ['a toast', 'Toasts', '[aria-live] > *'],
  ['a list', 'Dropdown', '[data-picker-layer]', openList],
])('lifts %s off the page under a contrast theme', async (_what, story, selector, open) => {
  const page = await openStory(story);
  await page.emulateMedia({ forcedColors: 'active', reducedMotion: 'reduce' });
  await open?.(page);
  const look = await page
    .locator(selector)
    .first()
    .evaluate((element) => {
      const { backgroundColor, outlineStyle, borderTopStyle } = getComputedStyle(element);
      return { backgroundColor, hasEdge: [outlineStyle, borderTopStyle].includes('solid') };
    });
  expect(look).toEqual({ backgroundColor: 'rgb(255, 255, 255)', hasEdge: true });
});

it('greys what nobody can choose under a contrast theme', async () => {
  const page = await openStory('Dropdown');
  await page.emulateMedia({ forcedColors: 'active', reducedMotion: 'reduce' });
  await page.getByRole('combobox', { name: 'Place', exact: true }).click();
  const colourOf = (name: string) =>
    page.getByRole('option', { name }).evaluate((option) => getComputedStyle(option).color);
  expect(await colourOf('Hall')).not.toBe(await colourOf('Garden'));
});
