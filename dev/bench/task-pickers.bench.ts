import { openGallery } from '@dev/gallery/open-gallery';
import type { Page } from 'playwright-core';
import { median, type Figure } from './figures';
import { createWorkMeter } from './page-work';

const ROUNDS = 5;
/** Milliseconds until the picker has asked the service for what was typed, and has its answer. */
const SEARCH = 300;

/** Each picker with a few letters to search for, and whether it asks the service for them. */
const PICKERS = [
  ['5,000 people', '#people', 'no1', true],
  ['1,000 tags', '#tags', 'se1', true],
  ['3,000 projects', '#project', 'pr1', false],
  ['200 task lists', '#tasklist', 'li1', false],
] as const;

/** The fields of a task on a large site; all people come in a single answer. */
export default async function measureTaskPickers(): Promise<Figure[]> {
  const gallery = await openGallery();
  try {
    const page = await gallery.openStory('TaskPickers');
    await page.locator('#project').click();
    await page.getByRole('option').first().click();
    await page.locator('#tasklist:enabled').waitFor();
    const figures: Figure[] = [];
    for (const picker of PICKERS) {
      figures.push(...(await measurePicker(page, picker)));
    }
    return figures;
  } finally {
    await gallery.close();
  }
}

async function measurePicker(
  page: Page,
  [name, trigger, letters, isSearched]: (typeof PICKERS)[number],
): Promise<Figure[]> {
  const workOf = await createWorkMeter(page);
  const openings: number[] = [];
  const keys: number[] = [];
  const answers: number[] = [];
  for (let round = 0; round < ROUNDS; round += 1) {
    await page.locator(trigger).focus();
    // Also the answer's work, where the picker asks the service when it opens.
    openings.push(
      await workOf(async () => {
        await page.keyboard.press('Enter');
        await page.getByRole('option').nth(2).waitFor();
      }),
    );
    await page.waitForFunction(() => document.getAnimations().length === 0);
    for (const key of [...letters, ...letters.replace(/./g, '<')]) {
      keys.push(await workOf(() => page.keyboard.press(key === '<' ? 'Backspace' : key)));
      if (isSearched) answers.push(await workOf(() => page.waitForTimeout(SEARCH)));
    }
    await page.keyboard.press('Escape');
    await page.getByRole('listbox').waitFor({ state: 'detached' });
  }
  return [
    { name: `${name}, open and list them`, value: median(openings), unit: 'ms' },
    { name: `${name}, a key press`, value: median(keys), unit: 'ms', limit: 16 },
    ...(isSearched
      ? [{ name: `${name}, what was found`, value: median(answers), unit: 'ms', limit: 50 }]
      : []),
  ];
}
