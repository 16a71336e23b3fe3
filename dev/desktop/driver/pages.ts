import type { Browser, Locator, Page } from 'playwright-core';
import { isFirstDocument } from '../electron/core/first-document';
import type { WindowSnapshot } from '../electron/core/window-controls';
import { pageName } from '../page-name';

/** Pages of sites are found by the beginning of their address, or by what was asked for. */
export const isNamed = (page: OpenPage, name: string): boolean =>
  page.name === name ||
  page.requestedUrl === name ||
  (name.includes('://') && page.name.startsWith(name));

export interface OpenPage {
  windowId: number;
  webContentsId: number;
  targetId: string;
  name: string;
  requestedUrl: string;
  visible: boolean;
}

/** The windows' own pages and the views in them. */
export function openPages(windows: WindowSnapshot[]): OpenPage[] {
  return windows.flatMap((window) =>
    [window, ...window.views].flatMap(({ targetId, url, ...page }) =>
      targetId ? [{ ...page, windowId: window.id, targetId, name: pageName(url) }] : [],
    ),
  );
}

const targetIds = new WeakMap<Page, Promise<string>>();

async function readTargetId(page: Page): Promise<string> {
  const session = await page.context().newCDPSession(page);
  // It stays attached: a client that leaves takes the page's colours with it.
  const { targetInfo } = await session.send('Target.getTargetInfo');
  return targetInfo.targetId;
}

/** Undefined while this client hasn't heard of the page yet. */
export async function findPage(browser: Browser, targetId: string): Promise<Page | undefined> {
  for (const page of browser.contexts().flatMap((context) => context.pages())) {
    const known = targetIds.get(page) ?? readTargetId(page);
    targetIds.set(page, known);
    // A page that closes while it is asked is not the wanted one.
    if ((await known.catch(() => undefined)) === targetId) return page;
  }
  return undefined;
}

/** A site may take its time, and a test may look at a page that waits for one. */
const ARRIVAL_LIMIT_MS = 3000;

/**
 * A new page goes by its address from the moment it is sent there, and what a test does to it
 * before it arrives is lost.
 */
export async function firstArrival(page: Page): Promise<void> {
  if (!isFirstDocument(page.url())) return;
  const hasLeft = ({ href }: URL): boolean => !isFirstDocument(href);
  await page
    .waitForURL(hasLeft, { waitUntil: 'commit', timeout: ARRIVAL_LIMIT_MS })
    .catch(() => undefined);
}

/** Undefined while the element isn't shown, or the page just drew another in its place. */
export async function placeOf(target: Locator): ReturnType<Locator['boundingBox']> {
  try {
    await target.scrollIntoViewIfNeeded();
    return await target.boundingBox();
  } catch (error) {
    if (String(error).includes('not attached to the DOM')) return null;
    throw error;
  }
}
