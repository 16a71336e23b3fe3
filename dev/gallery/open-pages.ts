import type { Browser } from 'playwright-core';
import { createServer, type InlineConfig } from 'vite';
import { openBrowser } from '../browser';

interface OpenPages {
  browser: Browser;
  address: string;
  close(): Promise<void>;
}

/** Serves pages straight from their sources to a real browser, for tests of keys and for measurements. */
export async function openPages(config: InlineConfig): Promise<OpenPages> {
  const [server, browser] = await Promise.all([
    createServer({ ...config, server: { port: 0 }, logLevel: 'error' }),
    openBrowser(),
  ]);
  await server.listen();
  return {
    browser,
    address: server.resolvedUrls?.local[0] ?? '',
    async close() {
      await browser.close();
      await server.close();
    },
  };
}
