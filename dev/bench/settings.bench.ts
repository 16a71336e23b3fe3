import type { LogRecord } from '@common/logging/records';
import { openBrowser } from '@dev/browser';
import { createLogger } from '@main/shared/logger/logger';
import { mkdtemp, rm } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import path from 'node:path';
import { pathToFileURL } from 'node:url';
import type { BrowserContext, Page } from 'playwright-core';
import { distFolder } from '../../scripts/paths';
import { median, type Figure } from './figures';
import { createWorkMeter } from './page-work';
import { timeToMark } from './time-to-mark';
import { timed } from './timed';

const ROUNDS = 15;
const LOG_LINES = 50_000;
const FRAME_MS = 16;
const EMPTY_PAGE = 'data:text/html,<!doctype html><title>Empty</title><p>.';
const ADDRESS = pathToFileURL(
  path.join(distFolder, 'app/renderer/settings-window/index.html'),
).href;

const record = (number: number): LogRecord => ({
  timestamp: new Date(1_800_000_000_000 + number * 1000).toISOString(),
  level: number % 9 ? 'INFO' : 'WARN',
  component: 'TimerStore',
  message: `Updating timer: Plan ${number}`,
  data: JSON.stringify({ timerId: `${number}`, updates: ['time', 'startedAt'] }),
});

/** Stands in for the main process, which answers at once; of the log with a copy, as a message is. */
const bridge = `
  const line = { timestamp: '2027-01-01T10:00:00.000Z', level: 'INFO', component: 'TimerStore' };
  const lineOf = (_, number) => ({
    ...line,
    message: 'Updating timer ' + number,
    data: JSON.stringify({ timerId: number }),
  });
  const answers = {
    dbGetAccounts: () => [],
    dbGetSettings: () => ({ _id: 'settings', theme: 'light' }),
    logRead: () => Array.from({ length: ${LOG_LINES} }, lineOf),
  };
  const answer = (_, name) => async () => answers[name]?.();
  window.desktop = new Proxy({}, { get: answer });
`;

/** In turns, so that whatever else the computer does meets both. */
async function measureOpening(context: BrowserContext): Promise<Figure[]> {
  const times = { empty: [] as number[], page: [] as number[] };
  for (let round = 0; round < ROUNDS; round += 1) {
    times.empty.push(await timeToMark(context, EMPTY_PAGE, 'first-contentful-paint'));
    times.page.push(await timeToMark(context, ADDRESS, 'first-contentful-paint'));
  }
  const ratio = median(times.page) / median(times.empty);
  return [
    { name: 'open Settings', value: median(times.page), unit: 'ms' },
    { name: 'against an empty page', value: ratio, unit: 'times', limit: 1.7 },
  ];
}

/** The slowest of several acts. What is slow by itself is so in every round, a busy computer in one. */
async function slowest(acts: number, measure: (act: number) => Promise<number>): Promise<number> {
  const times = Array.from({ length: acts }, (): number[] => []);
  for (let round = 0; round < 5; round += 1) {
    for (const [act, own] of times.entries()) own.push(await measure(act));
  }
  return Math.max(...times.map(median));
}

async function measurePanels(page: Page): Promise<Figure> {
  const tabs = page.getByRole('tab');
  const count = await tabs.count();
  // They are made after the first one is seen.
  await page.locator('[role=tabpanel] section').nth(count).waitFor({ state: 'attached' });
  const workFor = await createWorkMeter(page);
  const value = await slowest(count, (tab) => workFor(() => tabs.nth(tab).click()));
  return { name: 'change to any panel', value, unit: 'ms', limit: FRAME_MS };
}

async function measureLog(page: Page): Promise<Figure[]> {
  const workFor = await createWorkMeter(page);
  const shown: number[] = [];
  for (let round = 0; round < 5; round += 1) {
    shown.push(
      await workFor(async () => {
        await page.getByRole('button', { name: 'Refresh log' }).click();
        await page.getByText(`Updating timer ${LOG_LINES - 1}`, { exact: true }).waitFor();
      }),
    );
  }
  const scroller = page.getByRole('table').locator('..');
  const scrolled = await slowest(20, () =>
    workFor(() => scroller.evaluate((element) => void (element.scrollTop -= 300))),
  );
  const { total, longest } = await measureReading();
  return [
    {
      name: `open a log of ${LOG_LINES} lines`,
      value: total + median(shown),
      unit: 'ms',
      limit: 500,
    },
    { name: '  keeps the main process for', value: longest, unit: 'ms', limit: 50 },
    { name: '  scroll it by a page', value: scrolled, unit: 'ms', limit: FRAME_MS },
  ];
}

/** The main process's part. */
async function measureReading(): Promise<{ total: number; longest: number }> {
  const directory = await mkdtemp(path.join(tmpdir(), 'settings-log-'));
  try {
    const logger = createLogger({ directory, levels: ['INFO'] });
    for (let number = 0; number < LOG_LINES; number += 1) logger.writeLog(record(number));
    const runs: Awaited<ReturnType<typeof timed>>[] = [];
    for (let round = 0; round < 5; round += 1) runs.push(await timed(() => logger.readLog()));
    return {
      total: median(runs.map((run) => run.total)),
      longest: median(runs.map((run) => run.longest)),
    };
  } finally {
    await rm(directory, { recursive: true });
  }
}

export default async function measureSettings(): Promise<Figure[]> {
  const browser = await openBrowser(['--allow-file-access-from-files']);
  try {
    const context = await browser.newContext({ viewport: { width: 780, height: 700 } });
    await context.addInitScript({ content: bridge });
    const opening = await measureOpening(context);
    const page = await context.newPage();
    await page.goto(ADDRESS);
    const panels = await measurePanels(page);
    await page.getByRole('tab', { name: 'Data & troubleshooting' }).click();
    return [...opening, panels, ...(await measureLog(page))];
  } finally {
    await browser.close();
  }
}
