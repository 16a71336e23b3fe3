import { fileURLToPath } from 'node:url';
import type { Page } from 'playwright-core';
import { openPages } from './open-pages';

export interface OpenGallery {
  /** Opens one story alone, in a page of its own. */
  openStory(name: string, theme?: 'light' | 'dark'): Promise<Page>;
  close(): Promise<void>;
}

/** The gallery as tests find it built, elsewhere from its sources. */
export async function openGallery(): Promise<OpenGallery> {
  const configFile = fileURLToPath(new URL('vite.config.ts', import.meta.url));
  const { browser, address, close } = await openPages(
    process.env.LUMIVANE_GALLERY ?? { configFile },
  );
  const context = await browser.newContext({ viewport: { width: 600, height: 500 } });
  return {
    close,
    async openStory(name, theme = 'light') {
      const page = await context.newPage();
      await page.goto(`${address}?story=${name}&theme=${theme}`);
      await page.locator('main section').first().waitFor();
      return page;
    },
  };
}
