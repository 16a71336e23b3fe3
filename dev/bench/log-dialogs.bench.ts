import { openBrowser } from '@dev/browser';
import type { Page } from 'playwright-core';
import { openBusyDay, prepareBusyDay } from './busy-day-page';
import { median, type Figure } from './figures';

const OPENINGS = 15;
const RUNS = 3;
const ITEMS = 50;

declare global {
  interface Window {
    /** How long the time logs of a run took on their way, one after the other. */
    requestsMs: number;
  }
}

/** From the press on a card's button until the description has the focus and is seen. */
async function measureOpening(page: Page): Promise<number> {
  const time = await page.evaluate(
    () =>
      new Promise<number>((resolve) => {
        const buttons = document.querySelectorAll<HTMLElement>('[data-log-id] button');
        const log = [...buttons].find(({ textContent }) => textContent.trim().startsWith('Log'));
        const pressedAt = performance.now();
        document.addEventListener('focusin', function seen({ target }) {
          if (!(target instanceof HTMLTextAreaElement)) return;
          document.removeEventListener('focusin', seen);
          requestAnimationFrame(() => setTimeout(() => resolve(performance.now() - pressedAt)));
        });
        // A click of the browser's own tools would count their search for what it hits.
        log?.click();
      }),
  );
  await page.keyboard.press('Escape');
  await page.getByRole('dialog').waitFor({ state: 'detached' });
  return time;
}

/** The service and the disk take their time from now on, and so does the engine. */
function slowDown(items: number): void {
  const pause = (ms: number) => new Promise((resolve) => setTimeout(resolve, ms));
  const bridge = window.desktop as unknown as Record<string, unknown>;
  const answer = bridge.apiRequest as (request: { url: string }) => Promise<{ status: number }>;
  let lastId = 1000;
  window.requestsMs = 0;
  Object.assign(bridge, {
    async apiRequest(request: { url: string; method: string }) {
      if (request.method !== 'POST') return answer(request);
      const begunAt = performance.now();
      await pause(20);
      window.requestsMs += performance.now() - begunAt;
      lastId += 1;
      const body = JSON.stringify({ STATUS: 'OK', timeLogId: `${lastId}` });
      return { ...(await answer(request)), status: 201, body };
    },
    keepDraft: () => pause(5).then(() => true),
    acceptSuggestion: () => pause(15),
    async getDayTimeline() {
      const day = window.makeBusyDay();
      const ready = day.suggestedLogs.filter(({ projectId }) => projectId);
      for (const [index, suggestion] of ready.entries()) {
        // The day has time logs on the other project. What one run has logged, the next one would leave out.
        const id = `${suggestion.id} ${Math.floor((lastId - 1000) / items)}`;
        Object.assign(
          suggestion,
          index < items ? { id, projectId: 8 } : { projectId: null, status: 'pending' },
        );
      }
      return day;
    },
  });
  window.refresh();
}

/** How long the run takes, by its requests. */
async function measureBulkLog(page: Page): Promise<number> {
  await page.evaluate(() => (window.requestsMs = 0));
  await page.locator('.ready-bar').getByRole('button', { name: /^Log/ }).click();
  const log = page.getByRole('button', { name: 'Log entries' });
  await log.waitFor();
  const share = await page.evaluate(async () => {
    const button = [...document.querySelectorAll('button')].find(({ textContent }) =>
      textContent.includes('Log entries'),
    );
    const done = new Promise((resolve) => {
      new MutationObserver((_, observer) => {
        if (!document.querySelector('[role="dialog"]')?.textContent.includes('Logging complete'))
          return;
        observer.disconnect();
        resolve(undefined);
      }).observe(document.body, { subtree: true, childList: true, characterData: true });
    });
    const begunAt = performance.now();
    button?.click();
    await done;
    return (performance.now() - begunAt) / window.requestsMs;
  });
  await page.keyboard.press('Escape');
  return share;
}

/** How quick the log dialogs are on the busiest day that a person can have. */
export default async function measureLogDialogs(): Promise<Figure[]> {
  const browser = await openBrowser(['--allow-file-access-from-files']);
  try {
    const context = await browser.newContext({ viewport: { width: 1200, height: 756 } });
    await prepareBusyDay(context);
    const page = await openBusyDay(context);
    const times: number[] = [];
    for (let round = 0; round < OPENINGS; round += 1) times.push(await measureOpening(page));
    await page.evaluate(slowDown, ITEMS);
    await page.getByText(`Ready to log ${ITEMS}`).waitFor();
    const runs: number[] = [];
    for (let round = 0; round < RUNS; round += 1) runs.push(await measureBulkLog(page));
    return [
      {
        name: 'the first log dialog is ready for typing',
        value: times[0] ?? NaN,
        unit: 'ms',
        limit: 50,
      },
      { name: 'the next ones', value: median(times.slice(1)), unit: 'ms', limit: 50 },
      {
        name: `logging ${ITEMS} items, by its requests`,
        value: median(runs),
        unit: 'times',
        limit: 1.2,
      },
    ];
  } finally {
    await browser.close();
  }
}
