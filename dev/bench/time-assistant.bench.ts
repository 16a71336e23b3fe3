import { openBrowser } from '@dev/browser';
import { readFile, rm, writeFile } from 'node:fs/promises';
import path from 'node:path';
import { pathToFileURL } from 'node:url';
import type { BrowserContext, Page } from 'playwright-core';
import {
  DAY_IN_VIEW,
  openBusyDay,
  pageAddress,
  pageFile,
  prepareBusyDay,
  SESSIONS,
} from './busy-day-page';
import { median, type Figure } from './figures';
import { measureInRounds, measureScrolling } from './page-work';
import { timeToMark } from './time-to-mark';

const ROUNDS = 21;
const RELOADS = 9;
const FRAME_ROUNDS = 5;
const SCROLL_STEPS = 20;
const DRAG_STEPS = 20;
const DRAG_STEP = 5;
const HIDDEN_MINUTES = 10;
const FIRST_PICTURE = 'first-contentful-paint';

const lineFile = path.join(path.dirname(pageFile), 'one-line.html');

/** A page with the shared script and style of the app's small windows that shows one line. */
async function writeOneLine(): Promise<void> {
  const smallWindow = path.join(pageFile, '../../add-account-window/index.html');
  const html = await readFile(smallWindow, 'utf8');
  const script = /\.\.\/assets\/shared-[^"]+\.js/.exec(html)?.[0];
  const style = /\.\.\/assets\/shared-[^"]+\.css/.exec(html)?.[0];
  if (!script || !style) throw new Error('The page has no shared script');
  const show = `import '${script}'; document.body.append('One line');`;
  await writeFile(
    lineFile,
    `<!doctype html><link rel="stylesheet" href="${style}"><body><script type="module">${show}</script>`,
  );
}

/** One suggestion changes, and the day loads again: from the answer until all is laid out. */
async function reloadAfterEdit(page: Page): Promise<number> {
  return page.evaluate(async () => {
    const answer = window.makeBusyDay();
    const [suggestion] = answer.suggestedLogs;
    if (suggestion) suggestion.description = `Changed at ${performance.now()}`;
    const bridge = window.desktop as unknown as Record<string, unknown>;
    let arrived = 0;
    bridge.getDayTimeline = async () => {
      arrived = performance.now();
      return answer;
    };
    const changed = new Promise<number>((resolve) => {
      new MutationObserver((_, observer) => {
        observer.disconnect();
        document.body.getBoundingClientRect();
        resolve(performance.now() - arrived);
      }).observe(document.body, { subtree: true, childList: true, characterData: true });
    });
    window.refresh();
    return changed;
  });
}

/** What the page computes for each step of a time log that is dragged past others, and put back each time. */
async function measureDragging(page: Page): Promise<number[]> {
  const card = page.getByText('Piece of work 20', { exact: true }).locator('visible=true').last();
  await card.scrollIntoViewIfNeeded();
  const box = await card.boundingBox();
  if (!box) throw new Error('There is no time log to drag');
  const [x, y] = [box.x + 4, box.y + box.height / 2];
  const grab = async () => {
    await page.mouse.move(x, y);
    await page.mouse.down();
  };
  const steps = Array.from(
    { length: DRAG_STEPS },
    (_, step) => () => page.mouse.move(x, y + DRAG_STEP * (step + 1)),
  );
  const letGo = async () => {
    await page.keyboard.press('Escape');
    await page.mouse.up();
  };
  const [, ...frames] = await measureInRounds(page, FRAME_ROUNDS, [grab, ...steps, letGo]);
  return frames.slice(0, -1);
}

/** How often a minute the page's timers run while nobody sees it. */
async function measureHidden(context: BrowserContext): Promise<number> {
  const page = await context.newPage();
  await page.clock.install();
  await page.addInitScript(() => {
    window.wakes = 0;
    for (const name of ['setTimeout', 'setInterval', 'requestAnimationFrame'] as const) {
      const start = window[name] as (run: (...values: unknown[]) => void, ...rest: []) => number;
      const counted: typeof start = (run, ...rest) =>
        start(
          (...values) => {
            window.wakes += 1;
            run(...values);
          },
          ...rest,
        );
      Object.assign(window, { [name]: counted });
    }
  });
  await page.goto(pageAddress);
  await page.clock.runFor(10_000);
  await page.evaluate(() => {
    Object.defineProperty(document, 'hidden', { value: true });
    document.dispatchEvent(new Event('visibilitychange'));
  });
  await page.clock.runFor(10_000);
  await page.evaluate(() => (window.wakes = 0));
  await page.clock.runFor(HIDDEN_MINUTES * 60_000);
  const wakes = await page.evaluate(() => window.wakes);
  await page.close();
  return wakes / HIDDEN_MINUTES;
}

/** How quick the Time Assistant's page is with the busiest day that a person can have. */
export default async function measureTimeAssistant(): Promise<Figure[]> {
  await writeOneLine();
  const browser = await openBrowser(['--allow-file-access-from-files']);
  const lines: number[] = [];
  const tabs: number[] = [];
  const days: number[] = [];
  const reloads: number[] = [];
  try {
    const viewport = { width: 1200, height: 756 };
    const plain = await browser.newContext({ viewport });
    const context = await browser.newContext({ viewport });
    await prepareBusyDay(context);
    // Each against the line that was drawn just before: whatever else the computer does meets all.
    for (let round = 0; round < ROUNDS; round += 1) {
      const line = await timeToMark(plain, pathToFileURL(lineFile).href, FIRST_PICTURE);
      lines.push(line);
      tabs.push((await timeToMark(context, pageAddress, FIRST_PICTURE)) / line);
      days.push((await timeToMark(context, pageAddress, DAY_IN_VIEW)) / line);
    }
    const page = await openBusyDay(context);
    for (let round = 0; round < RELOADS; round += 1) reloads.push(await reloadAfterEdit(page));
    const scrolled = await measureScrolling(page, page.locator('.day-canvas'), {
      steps: SCROLL_STEPS,
      rounds: FRAME_ROUNDS,
    });
    const dragged = await measureDragging(page);
    const slowest = (frames: readonly number[]) => ({
      value: Math.max(...frames),
      unit: 'ms',
      limit: 16,
    });
    return [
      { name: 'a page that shows one line', value: median(lines), unit: 'ms' },
      { name: 'the tab shows itself', value: median(tabs), unit: 'times', limit: 1.2 },
      {
        name: `its day is in view, with ${SESSIONS} sessions`,
        value: median(days),
        unit: 'times',
        limit: 3,
      },
      { name: 'redrawn after an edit', value: median(reloads), unit: 'ms', limit: 16 },
      { name: 'scroll, the slowest frame', ...slowest(scrolled) },
      { name: 'drag a time log, the slowest frame', ...slowest(dragged) },
      {
        name: 'wakes a minute, hidden',
        value: await measureHidden(context),
        unit: 'times',
        limit: 1,
      },
    ];
  } finally {
    await browser.close();
    await rm(lineFile, { force: true });
  }
}
