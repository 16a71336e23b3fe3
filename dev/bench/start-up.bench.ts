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

const ROUNDS = 9;
const DOCUMENTS = 100_000;

/** What every used database holds: without it the app waits to be sure that it is new. */
const usedDatabase = [
  {
    _id: 'settings',
    type: 'settings',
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

/** From the launch of the app to the first picture of its window. */
async function measureApp(home: string, database: string): Promise<number> {
  const data = path.join(home, '.config/LumivaneTimer');
  mkdirSync(data, { recursive: true });
  writeFileSync(path.join(data, 'timer.db'), database);
  const start = Date.now();
  const app = await launchDesktop({ home });
  try {
    const page = await app.waitForWindow('tab-window');
    // It goes by that name before it is there.
    await page.waitForURL(({ protocol }) => protocol === 'file:');
    return (await firstPaint(page)) - start;
  } finally {
    await app.quit();
  }
}

export default async function measureStartUp(): Promise<Figure[]> {
  const folder = await mkdtemp(path.join(tmpdir(), 'start-up-bench-'));
  const database = documentLines(DOCUMENTS);
  const times = { browser: [] as number[], app: [] as number[], full: [] as number[] };
  try {
    // In turns, so that whatever else the computer does meets all of them.
    for (let round = 0; round < ROUNDS; round += 1) {
      const inRound = (name: string): string => path.join(folder, `${name}-${round}`);
      mkdirSync(inRound('browser'));
      times.browser.push(await measureBrowser(inRound('browser')));
      times.app.push(await measureApp(inRound('app'), usedDatabase));
      times.full.push(await measureApp(inRound('full'), usedDatabase + database));
    }
  } finally {
    await rm(folder, { recursive: true, force: true, maxRetries: 5 });
  }
  const [browser, app, full] = [times.browser, times.app, times.full].map(median);
  return [
    { name: 'launch to the first window painted', value: app ?? NaN, unit: 'ms' },
    { name: 'the browser alone', value: browser ?? NaN, unit: 'ms' },
    {
      name: 'first window, against the browser alone with an empty page',
      value: (app ?? NaN) / (browser ?? NaN),
      unit: 'times',
      limit: 1.5,
    },
    {
      name: `first window with ${DOCUMENTS} documents, against a database without them`,
      value: (full ?? NaN) / (app ?? NaN),
      unit: 'times',
      limit: 1.5,
    },
  ];
}
