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
import { createWorkMeter, workOf } from './page-work';
import { timeToMark } from './time-to-mark';
import { timed } from './timed';

const ROUNDS = 15;
const LOG_LINES = 50_000;
const FRAME_MS = 1000 / 60;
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

async function measurePanels(page: Page): Promise<Figure[]> {
  const times: number[] = [];
  const tabs = page.getByRole('tab');
  await page.getByRole('tabpanel', { includeHidden: true }).nth(10).waitFor({ state: 'attached' });
  for (let round = 0; round < 5; round += 1) {
    for (let tab = 0; tab < 11; tab += 1) {
      times.push(await workOf(page, 'click', () => tabs.nth(tab).click()));
    }
  }
  return [
    { name: 'change the panel', value: median(times), unit: 'ms', limit: FRAME_MS },
    { name: '  the slowest', value: Math.max(...times), unit: 'ms' },
  ];
}

async function measureLog(page: Page): Promise<Figure[]> {
  const opening: number[] = [];
  const refresh = page.getByRole('button', { name: 'Refresh log' });
  const workFor = await createWorkMeter(page);
  for (let round = 0; round < 5; round += 1) {
    opening.push(
      await workFor(async () => {
        await refresh.click();
        await page.getByText(`Updating timer ${LOG_LINES - 1}`, { exact: true }).waitFor();
      }),
    );
  }
  const frames: number[] = [];
  const scroller = page.getByRole('table').locator('..');
  for (let step = 0; step < 40; step += 1) {
    frames.push(
      await workFor(() =>
        scroller.evaluate((element, part) => {
          element.scrollTop = (element.scrollHeight * part) / 40;
        }, step),
      ),
    );
  }
  return [
    { name: `show a log of ${LOG_LINES} lines`, value: median(opening), unit: 'ms' },
    { name: 'scroll it, each frame', value: median(frames), unit: 'ms', limit: FRAME_MS },
    { name: '  the slowest', value: Math.max(...frames), unit: 'ms' },
  ];
}

/** The main process's part. */
async function measureReading(): Promise<Figure[]> {
  const directory = await mkdtemp(path.join(tmpdir(), 'settings-log-'));
  try {
    const logger = createLogger({ directory, levels: ['INFO'] });
    for (let number = 0; number < LOG_LINES; number += 1) logger.writeLog(record(number));
    const runs: Awaited<ReturnType<typeof timed>>[] = [];
    for (let round = 0; round < 5; round += 1) runs.push(await timed(() => logger.readLog()));
    const total = median(runs.map((run) => run.total));
    const longest = median(runs.map((run) => run.longest));
    return [
      { name: 'read that log', value: total, unit: 'ms' },
      { name: '  keeps the main process for', value: longest, unit: 'ms', limit: 50 },
    ];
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
    return [...opening, ...panels, ...(await measureLog(page)), ...(await measureReading())];
  } finally {
    await browser.close();
  }
}
