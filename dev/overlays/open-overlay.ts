import { requireChromium } from '../chromium.mjs';
import type { OverlayName } from '@common/bridge/overlays';
import { fileURLToPath } from 'node:url';
import { chromium, type Page } from 'playwright-core';
import { createServer } from 'vite';
import pagesConfig from '../../vite.config';

/** Stands in for the main process: what the page sends is kept, and a test delivers what it hears. */
interface PageSideBridge {
  sent: { channel: string; payload: unknown }[];
  emit(channel: string, payload?: unknown): void;
}

declare global {
  interface Window {
    testBridge: PageSideBridge;
  }
}

export interface OverlayPage {
  page: Page;
  emit(channel: string, payload?: unknown): Promise<void>;
  /** What was sent since the last look. */
  sent(): Promise<PageSideBridge['sent']>;
}

export interface OpenOverlays {
  open(name: OverlayName, options?: OverlayOptions): Promise<OverlayPage>;
  close(): Promise<void>;
}

interface OverlayOptions {
  platform?: string;
  width?: number;
  height?: number;
  /** The zoom of the screen. */
  scale?: number;
}

/** What runs here names its functions with a helper that the page lacks. */
const NAME_HELPER = 'globalThis.__name = (item) => item;';

const cacheDir = fileURLToPath(new URL('../../node_modules/.vite/overlays', import.meta.url));

/** The pages of the overlays in a real browser, for tests of keys, for screenshots and measurements. */
export async function openOverlays(): Promise<OpenOverlays> {
  const [server, browser] = await Promise.all([
    createServer({
      ...pagesConfig,
      configFile: false,
      cacheDir,
      server: { port: 0 },
      logLevel: 'error',
    }),
    chromium.launch({ executablePath: requireChromium() }),
  ]);
  await server.listen();

  return {
    async open(name, { platform = 'linux', width = 900, height = 600, scale = 1 } = {}) {
      const context = await browser.newContext({
        viewport: { width, height },
        deviceScaleFactor: scale,
      });
      const page = await context.newPage();
      await page.addInitScript(NAME_HELPER);
      await page.addInitScript(installBridge, platform);
      await page.goto(`${server.resolvedUrls?.local[0]}${name}/index.html`);
      await page.waitForFunction(
        (ready) => window.testBridge.sent.some(({ channel }) => channel === ready),
        `${name}-ready`,
      );
      await page.evaluate(() => window.testBridge.sent.splice(0));
      return {
        page,
        emit: (channel, payload) =>
          page.evaluate(([to, message]) => window.testBridge.emit(to, message), [
            channel,
            payload,
          ] as const),
        sent: () => page.evaluate(() => window.testBridge.sent.splice(0)),
      };
    },
    async close() {
      await browser.close();
      await server.close();
    },
  };
}

/** Runs in the page, before its own scripts. */
function installBridge(platform: string): void {
  const listeners = new Map<string, Set<(sender: unknown, payload: unknown) => void>>();
  window.testBridge = {
    sent: [],
    emit(channel, payload) {
      for (const listener of listeners.get(channel) ?? []) listener({ channel }, payload);
    },
  };
  const desktop = {
    platform,
    channels: {
      send: (channel: string, payload: unknown) =>
        window.testBridge.sent.push({ channel, payload }),
      on(channel: string, listener: (sender: unknown, payload: unknown) => void) {
        const own = listeners.get(channel) ?? new Set();
        listeners.set(channel, own.add(listener));
        return () => own.delete(listener);
      },
    },
  };
  Object.assign(window, { desktop });
}
