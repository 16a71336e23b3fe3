import type { AppMode } from '@common/shell/records';
import { runToExit } from '@dev/desktop/driver';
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
import { buildMeasuringApp } from './measuring-app';

const ROUNDS = 7;
const DOCUMENTS = 100_000;
const LAUNCH_LIMIT_MS = 30_000;

/** The window that each app mode starts with. */
const FIRST_WINDOWS: Record<AppMode, string> = {
  both: 'tab-window',
  desktop: 'tab-window',
  timer: 'index',
  doceditor: 'document-editor-window',
};

/** Stands in what belongs to the person: an account, a timer and a file. */
const OWN_WORD = 'Northwind';
const ACCOUNT = 'b0a1c2d3-0000-4000-8000-000000000001';

/** Tells of the first picture, and of the one in which the person first reads something of their own. */
const PAGE_SCRIPT = `(() => {
  const now = () => performance.timeOrigin + performance.now();
  const picture = new Promise((resolve) => {
    new PerformanceObserver((list) => resolve(performance.timeOrigin + list.getEntries()[0].startTime))
      .observe({ type: 'paint', buffered: true });
  });
  const content = new Promise((resolve) => {
    const look = () => {
      if (!document.body?.textContent.includes('${OWN_WORD}')) return;
      changes.disconnect();
      // What a frame puts off runs when it is painted.
      requestAnimationFrame(() => setTimeout(() => resolve(now())));
    };
    const changes = new MutationObserver(look);
    changes.observe(document, { childList: true, subtree: true, characterData: true });
  });
  Promise.all([picture, content]).then((times) => console.log('shown:' + JSON.stringify(times)));
})();`;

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
      uuid: ACCOUNT,
      account: {
        installation: { id: 1, name: OWN_WORD, url: 'https://northwind.invalid/' },
        user: { id: 1, firstName: 'Ada', lastName: 'Berg' },
      },
    },
    { _id: 'own-timer', type: 'timer', uuid: ACCOUNT, name: `${OWN_WORD} proposal`, time: 1800 },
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

interface Shown {
  picture: number;
  content: number;
}

/** From the launch of the app to what its first window shows. */
async function measureApp(
  appFolder: string,
  home: string,
  { database, firstWindow }: Pick<Launch, 'database' | 'firstWindow'>,
): Promise<Shown> {
  const data = path.join(home, '.config/LumivaneTimer');
  const userData = path.join(home, '.config/Lumivane Desktop');
  for (const folder of [data, userData]) mkdirSync(folder, { recursive: true });
  writeFileSync(path.join(data, 'timer.db'), database);
  const file = {
    id: '1',
    fileId: '1',
    name: `${OWN_WORD}.txt`,
    localPath: path.join(home, 'own.txt'),
  };
  writeFileSync(path.join(userData, 'document-editor.json'), JSON.stringify({ entries: [file] }));
  const start = Date.now();
  const environment = { MEASURED_PAGE: firstWindow };
  const { log } = await runToExit({ home, appFolder, environment }, LAUNCH_LIMIT_MS);
  const times = /shown:(.*)/.exec(log)?.[1];
  if (!times) throw new Error(`The ${firstWindow} showed nothing of the person's\n${log}`);
  const [picture = NaN, content = NaN] = JSON.parse(times) as number[];
  return { picture: picture - start, content: content - start };
}

interface Launch {
  name: string;
  database: string;
  firstWindow: string;
  shown: Shown[];
}

export default async function measureLaunch(): Promise<Figure[]> {
  const folder = await mkdtemp(path.join(tmpdir(), 'launch-bench-'));
  const appFolder = await buildMeasuringApp('launch-app', { pageScript: PAGE_SCRIPT });
  const documents = documentLines(DOCUMENTS);
  const launches = Object.entries(FIRST_WINDOWS).flatMap(([mode, firstWindow]): Launch[] => {
    const database = usedDatabase(mode as AppMode);
    const name = `mode "${mode}"`;
    return [
      { name, database, firstWindow, shown: [] },
      {
        name: `${name} with ${DOCUMENTS} documents`,
        database: database + documents,
        firstWindow,
        shown: [],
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
      for (const [index, launch] of launches.entries()) {
        const home = path.join(folder, `app-${index}-${round}`);
        launch.shown.push(await measureApp(appFolder, home, launch));
      }
    }
  } finally {
    await rm(folder, { recursive: true, force: true, maxRetries: 5 });
  }
  const browser = median(browserTimes);
  const against = (times: number[]): number => median(times) / browser;
  return [
    { name: 'the browser alone with an empty page', value: browser, unit: 'ms' },
    ...launches.flatMap(({ name, shown }) => [
      {
        name: `first picture in ${name}, against the browser alone`,
        value: against(shown.map(({ picture }) => picture)),
        unit: 'times',
        limit: 1.4,
      },
      {
        name: `the person's own data in ${name}, against the browser alone`,
        value: against(shown.map(({ content }) => content)),
        unit: 'times',
        limit: 1.8,
      },
    ]),
  ];
}
