import { openGallery } from '@dev/gallery/open-gallery';
import { median, type Figure } from './figures';
import { createWorkMeter } from './page-work';

const ROUNDS = 15;

/** A dropdown with 5,000 options in 100 groups. */
export default async function measureDropdown(): Promise<Figure[]> {
  const gallery = await openGallery();
  try {
    const page = await gallery.openStory('Dropdown');
    const trigger = page.getByRole('combobox', { name: 'Project' }).first();
    await trigger.focus();
    const workOf = await createWorkMeter(page);

    const openings: number[] = [];
    const keys: number[] = [];
    for (let round = 0; round < ROUNDS; round += 1) {
      openings.push(await workOf(() => page.keyboard.press('Enter')));
      await page.waitForFunction(() => document.getAnimations().length === 0);
      // From all options to a few, and back.
      for (const key of ['p', 'r', '4', 'Backspace', 'Backspace', 'Backspace']) {
        keys.push(await workOf(() => page.keyboard.press(key)));
      }
      await page.keyboard.press('Escape');
      await page.getByRole('listbox').waitFor({ state: 'detached' });
    }
    return [
      { name: 'open 5,000 options', value: median(openings), unit: 'ms', limit: 50 },
      { name: 'open them for the first time', value: openings[0] ?? NaN, unit: 'ms', limit: 50 },
      { name: 'filter, a key press', value: median(keys), unit: 'ms', limit: 16 },
      { name: 'filter, the slowest key press', value: Math.max(...keys), unit: 'ms', limit: 16 },
    ];
  } finally {
    await gallery.close();
  }
}
