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
