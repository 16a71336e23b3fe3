import { openGallery } from '@dev/gallery/open-gallery';
import type { Page } from 'playwright-core';
import { median, type Figure } from './figures';
import { createWorkMeter } from './page-work';

const KEYS = 'Typed near the start';

interface Opened {
  opening: number;
  keys: number[];
}

/** Opens a note of a length that the story offers, and types into it. */
async function openNote(page: Page, length: string): Promise<Opened> {
  const workOf = await createWorkMeter(page);
  const text = page.locator('[role=textbox]');
  const opening = await workOf(() =>
    page.getByRole('button', { name: length, exact: true }).click({ timeout: 120_000 }),
  );
  await text.locator('p').nth(1).click();
  const keys: number[] = [];
  for (const key of KEYS) keys.push(await workOf(() => page.keyboard.type(key)));
  return { opening, keys };
}

/** The work of the page for a note as long as people's notes get, and for one ten times longer. */
export default async function measureMarkdownEditor(): Promise<Figure[]> {
  const gallery = await openGallery();
  try {
    const page = await gallery.openStory('MarkdownEditorLong');
    // Loads the editor's script, which comes in while the window already shows.
    await openNote(page, '1 kB');
    const long = await openNote(page, '100 kB');
    const longest = await openNote(page, '1 MB');
    return [
      { name: 'open a note of 100 kB', value: long.opening, unit: 'ms', limit: 1000 },
      { name: 'a key press in it', value: median(long.keys), unit: 'ms', limit: 20 },
      { name: 'open a note of 1 MB', value: longest.opening, unit: 'ms', limit: 4000 },
      { name: 'a key press in it, its Markdown included', value: median(longest.keys), unit: 'ms' },
    ];
  } finally {
    await gallery.close();
  }
}
