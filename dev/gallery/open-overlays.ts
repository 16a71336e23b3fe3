import type { OverlayName } from '@common/bridge/overlays';
import { NAME_HELPER } from '@dev/browser';
import { fileURLToPath } from 'node:url';
import type { Page, ViewportSize } from 'playwright-core';
import pagesConfig from '../../vite.config';
import { openPages } from './open-pages';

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
  open(name: OverlayName, viewport?: ViewportSize): Promise<OverlayPage>;
  close(): Promise<void>;
}

const cacheDir = fileURLToPath(new URL('../../node_modules/.vite/overlays', import.meta.url));

/** The pages of the overlays, each without the main process. */
export async function openOverlays(): Promise<OpenOverlays> {
  const { browser, address, close } = await openPages({
    ...pagesConfig,
    configFile: false,
    cacheDir,
  });
  return {
    close,
    async open(name, viewport = { width: 900, height: 600 }) {
      const page = await browser.newPage({ viewport });
      await page.addInitScript(NAME_HELPER);
      await page.addInitScript(installBridge);
      await page.goto(`${address}${name}/index.html`);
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
  };
}

/** Runs in the page, before its own scripts. */
function installBridge(): void {
  const listeners = new Map<string, Set<(sender: unknown, payload: unknown) => void>>();
  window.testBridge = {
    sent: [],
    emit(channel, payload) {
      for (const listener of listeners.get(channel) ?? []) listener({ channel }, payload);
    },
  };
  const desktop = {
    platform: 'linux',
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
