import type { AppMode } from '@common/shell/records';
import { launchDesktop } from '@dev/desktop/driver';
import { requireChromium } from '@dev/chromium.mjs';
import { chromiumArguments } from '@dev/desktop/electron/core/chromium-arguments';
import { spawn } from 'node:child_process';
import { mkdirSync, writeFileSync } from 'node:fs';
import { mkdtemp, rm } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import path from 'node:path';
import { createInterface } from 'node:readline';
import { chromium, type Page } from 'playwright-core';
import { documentLines } from './big-database';
import { median, type Figure } from './figures';

const ROUNDS = 7;
const DOCUMENTS = 100_000;

/** The window that each app mode starts with. */
const FIRST_WINDOWS: Record<AppMode, string> = {
  both: 'tab-window',
  desktop: 'tab-window',
  timer: 'index',
  doceditor: 'document-editor-window',
};

/** What every used database holds: without it the app waits to be sure that it is new. */
const usedDatabase = (appMode: AppMode): string =>
  [
    {
      _id: 'settings',
      type: 'settings',
      appMode,
      theme: 'light',
      scrollLongTimerNamesCompact: true,
      scrollLongTimerNamesFull: true,
      workingHours: { startTime: '09:00', endTime: '17:30', daysOfWeek: [1, 2, 3, 4, 5] },
      logLevelsMigratedToInfo: true,
      devToolsDefaultMigrated: true,
    },
    {
      _id: 'account',
      type: 'account',
      uuid: 'b0a1c2d3-0000-4000-8000-000000000001',
      account: {
        installation: { id: 1, name: 'Northwind', url: 'https://northwind.invalid/' },
        user: { id: 1, firstName: 'Ada', lastName: 'Berg' },
      },
    },
  ]
    .map((document) => `${JSON.stringify(document)}\n`)
    .join('');

/** When the page first showed something, as a time of the clock. */
function firstPaint(page: Page): Promise<number> {
  return page.evaluate(
    () =>
      new Promise<number>((resolve) => {
        new PerformanceObserver((list) => {
          const [paint] = list.getEntries();
          if (paint) resolve(performance.timeOrigin + paint.startTime);
        }).observe({ type: 'paint', buffered: true });
      }),
  );
}

/** From the launch of a browser alone to its first picture of a page with one letter. */
async function measureBrowser(folder: string): Promise<number> {
  const pageFile = path.join(folder, 'empty.html');
  writeFileSync(pageFile, '<!doctype html><title>Empty</title><p>.');
  const switches = chromiumArguments({
    profile: path.join(folder, 'browser'),
    locale: 'en-US',
    userAgent: 'Benchmark',
    headless: true,
  }).filter((one) => one !== '--remote-debugging-pipe' && one !== '--no-startup-window');
  const start = Date.now();
  const program = spawn(requireChromium(), [...switches, `file://${pageFile}`]);
  const ended = new Promise((resolve) => program.once('exit', resolve));
  try {
    const browser = await chromium.connectOverCDP(await debuggingAddress(program.stderr));
    const [page] = browser.contexts().flatMap((context) => context.pages());
    if (!page) throw new Error('The browser opened no page');
    return (await firstPaint(page)) - start;
  } finally {
    program.kill();
    await ended;
  }
}

function debuggingAddress(output: NodeJS.ReadableStream): Promise<string> {
  return new Promise((resolve) => {
    createInterface({ input: output }).on('line', (line) => {
      const address = /^DevTools listening on (\S+)/.exec(line)?.[1];
      if (address) resolve(address);
    });
  });
}

/** From the launch of the app to the first picture of its first window. */
async function measureApp(home: string, database: string, firstWindow: string): Promise<number> {
  const data = path.join(home, '.config/LumivaneTimer');
  mkdirSync(data, { recursive: true });
  writeFileSync(path.join(data, 'timer.db'), database);
  const start = Date.now();
  const app = await launchDesktop({ home });
  try {
    const page = await app.waitForWindow(firstWindow);
    // It goes by that name before it is there.
    await page.waitForURL(({ protocol }) => protocol === 'file:');
    return (await firstPaint(page)) - start;
  } finally {
    await app.quit();
  }
}

export default async function measureLaunch(): Promise<Figure[]> {
  const folder = await mkdtemp(path.join(tmpdir(), 'launch-bench-'));
  const documents = documentLines(DOCUMENTS);
  const launches = Object.entries(FIRST_WINDOWS).flatMap(([mode, firstWindow]) => {
    const database = usedDatabase(mode as AppMode);
    return [
      { name: `mode "${mode}"`, database, firstWindow, times: [] as number[] },
      {
        name: `mode "${mode}" with ${DOCUMENTS} documents`,
        database: database + documents,
        firstWindow,
        times: [] as number[],
      },
    ];
  });
  const browserTimes: number[] = [];
  try {
    // In turns, so that whatever else the computer does meets all of them.
    for (let round = 0; round < ROUNDS; round += 1) {
      const browserFolder = path.join(folder, `browser-${round}`);
      mkdirSync(browserFolder);
      browserTimes.push(await measureBrowser(browserFolder));
      for (const [index, { database, firstWindow, times }] of launches.entries()) {
        const home = path.join(folder, `app-${index}-${round}`);
        times.push(await measureApp(home, database, firstWindow));
      }
    }
  } finally {
    await rm(folder, { recursive: true, force: true, maxRetries: 5 });
  }
  const browser = median(browserTimes);
  return [
    { name: 'the browser alone with an empty page', value: browser, unit: 'ms' },
    ...launches.map(({ name, times }) => ({
      name: `first window in ${name}, against the browser alone`,
      value: median(times) / browser,
      unit: 'times',
      limit: 1.5,
    })),
  ];
}
