import { openGallery } from '@dev/gallery/open-gallery';
import type { Page } from 'playwright-core';
import { median, type Figure } from './figures';
import { createWorkMeter } from './page-work';

const ROUNDS = 5;
const LINES = Array.from({ length: 50 }, (_, index) => `- [ ] Subtask ${index} !! [tom ~1h30`);

/** The subtasks of a new task, as many as it takes, with every field set. */
export default async function measureSubtasks(): Promise<Figure[]> {
  const gallery = await openGallery();
  try {
    const full = await gallery.openStory('SubtaskListLong');
    const workOfKey = await createWorkMeter(full);
    await full.getByLabel('Subtask 25', { exact: true }).click();
    await settle(full);
    const measureKeys = async (letters: string) => {
      const times: number[] = [];
      for (const letter of letters) times.push(await workOfKey(() => full.keyboard.press(letter)));
      return median(times);
    };
    const key = await measureKeys('check the drawings ');
    const shortcutKey = await measureKeys('[tomorrow');
    await full.keyboard.press('Escape');
    const steps: number[] = [];
    for (let round = 0; round < ROUNDS; round += 1) {
      steps.push(await workOfKey(() => full.keyboard.press('ArrowDown')));
      await settle(full);
    }
    await full.close();

    const pastes: number[] = [];
    for (let round = 0; round < ROUNDS; round += 1) {
      const page = await gallery.openStory('SubtaskList');
      const workOf = await createWorkMeter(page);
      await page.getByRole('button', { name: 'Add subtask' }).click();
      await settle(page);
      pastes.push(await workOf(() => pasteLines(page)));
      await page.getByLabel('Subtask 50', { exact: true }).waitFor();
      await page.close();
    }
    return [
      { name: 'A key press among 50 full subtasks', value: key, unit: 'ms', limit: 16 },
      { name: 'The same in a date shortcut', value: shortcutKey, unit: 'ms', limit: 16 },
      { name: 'On to the next subtask', value: median(steps), unit: 'ms', limit: 16 },
      { name: 'Pasting 50 subtasks', value: median(pastes), unit: 'ms', limit: 100 },
    ];
  } finally {
    await gallery.close();
  }
}

/** Until the row that was entered has opened. */
const settle = (page: Page) => page.waitForTimeout(300);

const pasteLines = (page: Page) =>
  page.evaluate((text) => {
    const clipboardData = new DataTransfer();
    clipboardData.setData('text/plain', text);
    const paste = { clipboardData, bubbles: true, cancelable: true };
    document.activeElement?.dispatchEvent(new ClipboardEvent('paste', paste));
  }, LINES.join('\n'));
