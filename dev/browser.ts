import { chromium, type Browser } from 'playwright-core';
import { requireChromium } from './chromium.mjs';
import { WITHOUT_SCREEN } from './desktop/electron/core/chromium-arguments';

/** A browser that nobody sees, for tests and measurements of pages without the app. */
export function openBrowser(switches: readonly string[] = []): Promise<Browser> {
  return chromium.launch({
    executablePath: requireChromium(),
    args: [...WITHOUT_SCREEN, ...switches],
  });
}

/**
 * For `addInitScript`: what runs a file of ours names its functions with a helper, which a page lacks
 * that is given one of them.
 */
export const NAME_HELPER = 'globalThis.__name = (item) => item;';
