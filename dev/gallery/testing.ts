import type { Page } from 'playwright-core';
import { afterAll, afterEach, beforeAll } from 'vitest';
import { openGallery, type OpenGallery } from './open-gallery';

/** The gallery for the tests of one file. A story's page ends with the test that opened it. */
export function useGallery() {
  let gallery: OpenGallery;
  let page: Page | undefined;

  beforeAll(async () => {
    gallery = await openGallery();
  });
  afterEach(async () => {
    await page?.close();
    page = undefined;
  });
  afterAll(() => gallery?.close());

  return {
    async openStory(...story: Parameters<OpenGallery['openStory']>): Promise<Page> {
      page = await gallery.openStory(...story);
      return page;
    },
    async press(...keys: string[]): Promise<void> {
      for (const key of keys) await page?.keyboard.press(key);
    },
  };
}
