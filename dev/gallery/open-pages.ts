import type { Browser } from 'playwright-core';
import { createServer, type InlineConfig, type ViteDevServer } from 'vite';
import { openBrowser } from '../browser';

interface OpenPages {
  browser: Browser;
  address: string;
  close(): Promise<void>;
}

/**
 * Opens a real browser for pages, for tests of keys and for measurements. They are served straight from
 * their sources, unless an address tells where they are.
 */
export async function openPages(pages: InlineConfig | string): Promise<OpenPages> {
  const [server, browser] = await Promise.all([
    typeof pages === 'string' ? undefined : serve(pages),
    openBrowser(),
  ]);
  return {
    browser,
    address: server?.resolvedUrls?.local[0] ?? String(pages),
    async close() {
      await browser.close();
      await server?.close();
    },
  };
}

async function serve(config: InlineConfig): Promise<ViteDevServer> {
  const server = await createServer({ ...config, server: { port: 0 }, logLevel: 'error' });
  return server.listen();
}
