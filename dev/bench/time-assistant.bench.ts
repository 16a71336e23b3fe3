import type { DayTimeline } from '@common/time-assistant/records';
import { openBrowser } from '@dev/browser';
import { build } from 'esbuild';
import { readFile, rm, writeFile } from 'node:fs/promises';
import path from 'node:path';
import { pathToFileURL } from 'node:url';
import type { BrowserContext, Page } from 'playwright-core';
import { distFolder, root } from '../../scripts/paths';
import { median, type Figure } from './figures';
import { timeToMark } from './time-to-mark';

const ROUNDS = 11;
const RELOADS = 9;
const SESSIONS = 10_000;
const BLOCKS = 150;
const CALENDAR_ENTRIES = 60;
const FIRST_PICTURE = 'first-contentful-paint';
const DAY_IN_VIEW = 'day in view';

declare global {
  interface Window {
    makeBusyDay: () => DayTimeline;
    /** As if the tab had been opened again. */
    refresh: () => void;
  }
}

const pageFile = path.join(distFolder, 'app/renderer/time-assistant-window/index.html');
const lineFile = path.join(path.dirname(pageFile), 'one-line.html');

/** A page with the app's shared script and style that shows one line. */
async function writeOneLine(): Promise<void> {
  const html = await readFile(pageFile, 'utf8');
  const script = /\.\.\/assets\/shared-[^"]+\.js/.exec(html)?.[0];
  const style = /\.\.\/assets\/shared-[^"]+\.css/.exec(html)?.[0];
  if (!script || !style) throw new Error('The page has no shared script');
  const show = `import '${script}'; document.body.append('One line');`;
  await writeFile(
    lineFile,
    `<!doctype html><link rel="stylesheet" href="${style}"><body><script type="module">${show}</script>`,
  );
}

/** Lets a page make the busiest day that a person can have. */
async function scriptOfDay(): Promise<string> {
  const { outputFiles } = await build({
    stdin: {
      contents: `
        import { makeDay } from './dev/profile/activity/made-day';
        import { getTodayStr } from './common/time/local-day';
        const amounts = { sessions: ${SESSIONS}, blocks: ${BLOCKS} };
        globalThis.makeBusyDay = () => makeDay(getTodayStr(), 'a', amounts);
        // The build of this file names functions with a helper that the page lacks.
        globalThis.__name = (item) => item;`,
      resolveDir: root,
    },
    absWorkingDir: root,
    bundle: true,
    write: false,
    format: 'iife',
  });
  return outputFiles[0]?.text ?? '';
}

/** Stands in for the main process, which answers at once with a copy, and for the service. */
function prepare(entries: number): void {
  const url = 'https://northwind.lumivane.example/';
  const installation = { id: 1, name: 'Northwind', url, apiEndPoint: url, region: 'EU', code: '' };
  const user = { id: 1, firstName: 'Ada', lastName: 'Lin', email: '', avatar: '' };
  const hour = 3_600_000;
  const start = new Date().setHours(6, 0, 0, 0);
  const events = Array.from({ length: entries }, (_, index) => ({
    id: `${index}`,
    summary: `Meeting ${index}`,
    start: { dateTime: new Date(start + (index * hour) / 4).toISOString() },
    end: { dateTime: new Date(start + (index * hour) / 4 + hour / 2).toISOString() },
    calendar: { id: 1 },
  }));
  const answerService = ({ url: address }: { url: string }) => {
    const isGoogle = address.includes('calendarType=google');
    const body = {
      timelogs: [],
      calendars: isGoogle ? [{ id: 1, type: 'google', name: 'Work' }] : [],
      events: address.includes('/calendars/1/events') ? events : [],
      included: {},
    };
    return {
      status: 200,
      statusText: '',
      headers: { 'content-type': 'application/json' },
      body: JSON.stringify(body),
    };
  };
  const answers: Record<string, (argument: { url: string }) => unknown> = {
    dbGetSettings: () => ({ _id: 'settings', theme: 'light', timeAssistantEnabled: true }),
    dbGetAccounts: () => [{ _id: 'a', uuid: 'a', account: { installation, user, EU: true } }],
    getCurrentAccountUuid: () => 'a',
    timeAssistantGetStatus: () => ({ isRunning: true, isPaused: false, currentApp: null }),
    timeAssistantGetAppInfo: () => ({}),
    // Made anew each time, which takes about as long as a copy from the main process.
    getDayTimeline: () => window.makeBusyDay(),
    getDaysToReview: () => [],
    getTimeAssistantRules: () => [],
    getCalendarEventStates: () => [],
    apiRequest: answerService,
  };
  const own: Record<string, unknown> = {
    platform: 'linux',
    channels: { on() {}, send() {} },
    onTimeAssistantRefresh: (refresh: () => void) => Object.assign(window, { refresh }),
  };
  const desktop = new Proxy(own, {
    get: (_, name: string) =>
      own[name] ??
      (name.startsWith('on')
        ? () => () => {}
        : async (argument: { url: string }) => answers[name]?.(argument)),
  });
  Object.assign(window, { desktop });

  const look = (): void => {
    const card = document.querySelector('[data-timeline-card]');
    // Marked once the picture with it is there.
    if (card) requestAnimationFrame(() => setTimeout(() => performance.mark('day in view')));
    else requestAnimationFrame(look);
  };
  look();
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

async function openDay(context: BrowserContext, address: string): Promise<Page> {
  const page = await context.newPage();
  await page.goto(address);
  await page.waitForFunction((name) => performance.getEntriesByName(name).length > 0, DAY_IN_VIEW);
  return page;
}

/** How soon the Time Assistant's tab and its day are there, against a page that shows one line. */
export default async function measureTimeAssistant(): Promise<Figure[]> {
  await writeOneLine();
  const browser = await openBrowser(['--allow-file-access-from-files']);
  const times = { line: [] as number[], tab: [] as number[], day: [] as number[] };
  const reloads: number[] = [];
  try {
    const viewport = { width: 1200, height: 756 };
    const plain = await browser.newContext({ viewport });
    const context = await browser.newContext({ viewport });
    await context.addInitScript({ content: await scriptOfDay() });
    await context.addInitScript(prepare, CALENDAR_ENTRIES);
    const address = pathToFileURL(pageFile).href;
    // In turns, so that whatever else the computer does meets all.
    for (let round = 0; round < ROUNDS; round += 1) {
      times.line.push(await timeToMark(plain, pathToFileURL(lineFile).href, FIRST_PICTURE));
      times.tab.push(await timeToMark(context, address, FIRST_PICTURE));
      times.day.push(await timeToMark(context, address, DAY_IN_VIEW));
    }
    const page = await openDay(context, address);
    for (let round = 0; round < RELOADS; round += 1) reloads.push(await reloadAfterEdit(page));
  } finally {
    await browser.close();
    await rm(lineFile, { force: true });
  }
  const line = median(times.line);
  return [
    { name: 'a page that shows one line', value: line, unit: 'ms' },
    { name: 'the tab shows itself', value: median(times.tab) / line, unit: 'times', limit: 1.2 },
    {
      name: `its day is in view, with ${SESSIONS} sessions`,
      value: median(times.day) / line,
      unit: 'times',
      limit: 3,
    },
    { name: 'redrawn after an edit', value: median(reloads), unit: 'ms', limit: 16 },
  ];
}
