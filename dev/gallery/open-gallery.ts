import { requireChromium } from '../chromium.mjs';
import { fileURLToPath } from 'node:url';
import { chromium, type Page } from 'playwright-core';
import { createServer } from 'vite';

export interface OpenGallery {
  /** Opens one story alone, in a page of its own. */
  openStory(name: string, theme?: 'light' | 'dark'): Promise<Page>;
  close(): Promise<void>;
}

/** The gallery in a real browser, for tests of keys and for measurements. */
export async function openGallery(): Promise<OpenGallery> {
  const configFile = fileURLToPath(new URL('vite.config.ts', import.meta.url));
  const [server, browser] = await Promise.all([
    createServer({ configFile, server: { port: 0 }, logLevel: 'error' }),
    chromium.launch({ executablePath: requireChromium() }),
  ]);
  await server.listen();
  const context = await browser.newContext({ viewport: { width: 600, height: 500 } });
  return {
    async openStory(name, theme = 'light') {
      const page = await context.newPage();
      await page.goto(`${server.resolvedUrls?.local[0]}?story=${name}&theme=${theme}`);
      await page.locator('main section').first().waitFor();
      return page;
    },
    async close() {
      await browser.close();
      await server.close();
    },
  };
}
