import { DEFAULT_SHORTCUTS } from '@common/settings/shortcuts';
import { NAME_HELPER, openBrowser } from '@dev/browser';
import { createSignedInHome } from '@dev/profile/signed-in-home';
import { startTestSite } from '@dev/site/testing';
import path from 'node:path';
import { setTimeout as pause } from 'node:timers/promises';
import { pathToFileURL } from 'node:url';
import type { BrowserContext, Page } from 'playwright-core';
import { distFolder } from '../../scripts/paths';
import { median, type Figure } from './figures';
import {
  createWorkMeter,
  measureInRounds,
  measureScrolling,
  SCROLL_STEP,
  workOf,
} from './page-work';

const FEW = 5;
const MANY = 500;
const ROUNDS = 15;
const SCROLL_ROUNDS = 5;
const SCROLL_STEPS = 100;
const FILTER_ROUNDS = 7;
const FIRST_ROUNDS = 5;
/** Longer than anything is put off while somebody types. */
const PAUSE_MS = 150;
const HIDDEN_MS = 20_000;
const SETTLE_MS = 5000;
const OPEN_SETTLE_MS = 3000;

const address = pathToFileURL(path.join(distFolder, 'app/renderer/index/index.html')).href;

/** Stands in for the main process, which answers at once, and for the service, which takes a second. */
function prepare(count: number): void {
  const url = 'https://northwind.lumivane.example/';
  const installation = { id: 1, name: 'Northwind', url, apiEndPoint: url, region: 'EU', code: '' };
  const user = { id: 1, firstName: 'Ada', lastName: 'Lin', email: '', avatar: '' };
  const timers = Array.from({ length: count }, (_, index) => ({
    _id: `${index}`,
    name: `Review the layout of page ${index}`,
    project: `Website relaunch ${index % 20}`,
    company: 'Northwind',
    description: index % 3 ? '' : 'Second round',
    time: index * 60,
    uuid: 'a',
    isSynced: index % 2 === 0,
    lumivaneTimerId: index % 2 === 0 ? index + 1 : null,
    pendingSync: [],
  }));
  const onService = timers
    .filter(({ isSynced }) => isSynced)
    .map(({ lumivaneTimerId: id, description, time: duration }) => {
      return { id, description, duration, intervals: [{ from: '2026-01-05T09:00:00Z' }] };
    });
  const reply = {
    status: 200,
    statusText: '',
    headers: { 'content-type': 'application/json' },
    body: JSON.stringify({ timers: onService }),
  };
  const answers: Record<string, unknown> = {
    dbGetSettings: { _id: 'settings', theme: 'light' },
    dbGetAccounts: [{ _id: 'a', uuid: 'a', account: { installation, user, EU: true } }],
    dbLoadTimers: timers,
    apiRequest: new Promise((resolve) => setTimeout(() => resolve(reply), 1000)),
  };
  const listen = () => () => {};
  const desktop = new Proxy<Record<string, unknown>>(
    { platform: 'linux', channels: { on: listen, send: () => {} } },
    {
      get: (own, name: string) =>
        own[name] ?? (name.startsWith('on') ? listen : () => Promise.resolve(answers[name])),
    },
  );
  Object.assign(window, { desktop });
}

async function openWith(context: BrowserContext, count: number): Promise<Page> {
  const page = await context.newPage();
  await page.addInitScript(prepare, count);
  await page.goto(address);
  await page.locator('.timer-row').first().waitFor();
  // The service's timers are taken over, and the upkeep has begun.
  await page.waitForTimeout(OPEN_SETTLE_MS);
  return page;
}

/** What the page computes until its first rows stand there. */
async function measureOpening(context: BrowserContext, count: number): Promise<number> {
  const page = await context.newPage();
  await page.addInitScript(prepare, count);
  const workFor = await createWorkMeter(page);
  const work = await workFor(async () => {
    await page.goto(address);
    await page.locator('.timer-row').first().waitFor();
  });
  await page.close();
  return work;
}

const scrollTo = (top: number) => document.querySelector('.timer-list')?.scrollTo(0, top);

/** Keys that leave all timers, other ones, and none; and what follows each key once it rests. */
async function measureFilter(page: Page): Promise<number[]> {
  await page.locator('#search').focus();
  const keys = ['p', 'a', 'g', 'e', 'Space', '4', 'x', ...Array<string>(7).fill('Backspace')];
  const acts = keys.flatMap((key) => [
    () => page.keyboard.press(key),
    () => page.waitForTimeout(PAUSE_MS),
  ]);
  return measureInRounds(page, FILTER_ROUNDS, acts);
}

/** What nobody did before in a window is slower: its code hasn't run yet. */
async function measureFirst(context: BrowserContext, act: (page: Page) => Promise<void>) {
  const times: number[] = [];
  for (let round = 0; round < FIRST_ROUNDS; round += 1) {
    const page = await openWith(context, MANY);
    await page.locator('#search').focus();
    const workFor = await createWorkMeter(page);
    times.push(await workFor(() => act(page)));
    await page.close();
  }
  return median(times);
}

async function measureStarting(page: Page): Promise<number[]> {
  // A timer of this computer alone.
  await page.locator('.timer-row').nth(1).click();
  const presses: number[] = [];
  for (let round = 0; round < 2 * ROUNDS; round += 1) {
    presses.push(await workOf(page, 'keydown', () => page.keyboard.press('Space')));
  }
  return presses;
}

/** In the app, which alone hides a window: the share of a core that a running timer needs there. */
async function measureHidden(): Promise<{ share: number; wakes: number }> {
  const site = await startTestSite();
  const home = await createSignedInHome(site);
  try {
    const { app } = await home.launch();
    await app.pressShortcut(DEFAULT_SHORTCUTS.SHOW_TIMER_WINDOW);
    const page = await app.waitForWindow('index');
    await page.locator('.timer-row.running').waitFor();
    await page.getByRole('button', { name: 'Close', exact: true }).click();
    await page.waitForFunction(() => document.hidden);
    // What the page still loads is no part of its rest.
    await page.waitForTimeout(SETTLE_MS);

    const changes = await page.evaluateHandle(() => {
      const seen = { count: 0 };
      const time = document.querySelector('[role="timer"]');
      const options = { subtree: true, characterData: true, childList: true };
      if (time) new MutationObserver(() => (seen.count += 1)).observe(time, options);
      return seen;
    });
    const session = await page.context().newCDPSession(page);
    await session.send('Performance.enable', { timeDomain: 'threadTicks' });
    const workSoFar = async (): Promise<number> => {
      const { metrics } = await session.send('Performance.getMetrics');
      return (metrics.find(({ name }) => name === 'TaskDuration')?.value ?? NaN) * 1000;
    };
    const before = await workSoFar();
    await pause(HIDDEN_MS);
    const share = (100 * ((await workSoFar()) - before)) / HIDDEN_MS;
    return { share, wakes: (5000 * (await changes.evaluate(({ count }) => count))) / HIDDEN_MS };
  } finally {
    await home.remove();
    await site.stop();
  }
}

export default async function measureTimerWindow(): Promise<Figure[]> {
  const browser = await openBrowser(['--allow-file-access-from-files']);
  try {
    const context = await browser.newContext({ viewport: { width: 800, height: 650 } });
    await context.addInitScript({ content: NAME_HELPER });
    const openings = { few: [] as number[], many: [] as number[] };
    // In turns, so that whatever else the computer does meets both.
    for (let round = 0; round < ROUNDS; round += 1) {
      openings.few.push(await measureOpening(context, FEW));
      openings.many.push(await measureOpening(context, MANY));
    }
    const firstFrame = await measureFirst(context, (page) => page.evaluate(scrollTo, SCROLL_STEP));
    const firstKey = await measureFirst(context, (page) => page.keyboard.press('4'));
    const page = await openWith(context, MANY);
    const frames = await measureScrolling(page, page.locator('.timer-list'), {
      steps: SCROLL_STEPS,
      rounds: SCROLL_ROUNDS,
    });
    const keys = await measureFilter(page);
    const presses = await measureStarting(page);
    const hidden = await measureHidden();
    return [
      { name: `open with ${FEW} timers`, value: median(openings.few), unit: 'ms' },
      { name: `open with ${MANY} timers`, value: median(openings.many), unit: 'ms' },
      {
        name: 'many against few',
        value: median(openings.many) / median(openings.few),
        unit: 'times',
        limit: 1.5,
      },
      { name: 'scroll, a frame', value: median(frames), unit: 'ms', limit: 16 },
      { name: 'scroll, the slowest frame', value: Math.max(...frames), unit: 'ms', limit: 16 },
      { name: 'scroll, the first frame', value: firstFrame, unit: 'ms', limit: 16 },
      { name: 'filter, a key press', value: median(keys), unit: 'ms', limit: 16 },
      { name: 'filter, the slowest key press', value: Math.max(...keys), unit: 'ms', limit: 16 },
      // In an empty page it takes 7 of them, the second one 3.
      { name: 'filter, the first key press', value: firstKey, unit: 'ms', limit: 20 },
      { name: 'start or stop, laid out', value: median(presses), unit: 'ms', limit: 50 },
      { name: 'wakes in 5 s, hidden', value: hidden.wakes, unit: 'times', limit: 1 },
      { name: 'share of a core, hidden', value: hidden.share, unit: '%', limit: 0.5 },
    ];
  } finally {
    await browser.close();
  }
}
