import type { DayTimeline } from '@common/time-assistant/records/day';
import { NAME_HELPER } from '@dev/browser';
import { build } from 'esbuild';
import path from 'node:path';
import { pathToFileURL } from 'node:url';
import type { BrowserContext, Page } from 'playwright-core';
import { distFolder, root } from '../../scripts/paths';

export const SESSIONS = 10_000;
const BLOCKS = 150;
const CALENDAR_ENTRIES = 60;
const TIMELOGS = 60;

/** When the first card of the day is seen. */
export const DAY_IN_VIEW = 'day in view';

export const pageFile = path.join(distFolder, 'app/renderer/time-assistant-window/index.html');
export const pageAddress = pathToFileURL(pageFile).href;

declare global {
  interface Window {
    makeBusyDay: () => DayTimeline;
    /** As if the tab had been opened again. */
    refresh: () => void;
    /** How often a timer has run. */
    wakes: number;
  }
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
        ${NAME_HELPER}`,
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
function prepare({ entries, logs }: { entries: number; logs: number }): void {
  const url = 'https://northwind.lumivane.example/';
  const installation = { id: 1, name: 'Northwind', url, apiEndPoint: url, region: 'EU', code: '' };
  const user = { id: 1, firstName: 'Ada', lastName: 'Lin', email: '', avatar: '' };
  const hour = 3_600_000;
  const start = new Date().setHours(6, 0, 0, 0);
  const timeOf = (index: number) => new Date(start + (index * hour) / 4).toISOString();
  const events = Array.from({ length: entries }, (_, index) => ({
    id: `${index}`,
    summary: `Meeting ${index}`,
    start: { dateTime: timeOf(index) },
    end: { dateTime: timeOf(index + 2) },
    calendar: { id: 1 },
  }));
  const timelogs = Array.from({ length: logs }, (_, index) => ({
    id: index + 1,
    minutes: 15,
    timeLogged: timeOf(index),
    description: `Piece of work ${index}`,
    projectId: 7,
  }));
  const answerService = ({ url: address }: { url: string }) => {
    const isGoogle = address.includes('calendarType=google');
    const body = {
      timelogs: address.includes('/time.json') ? timelogs : [],
      calendars: isGoogle ? [{ id: 1, type: 'google', name: 'Work' }] : [],
      events: address.includes('/calendars/1/events') ? events : [],
      included: { projects: { 7: { id: 7, name: 'Website' } } },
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

/** Gives the context's pages a main process and a service with the busiest day. */
export async function prepareBusyDay(context: BrowserContext): Promise<void> {
  await context.addInitScript({ content: await scriptOfDay() });
  await context.addInitScript(prepare, { entries: CALENDAR_ENTRIES, logs: TIMELOGS });
}

/** The page with all cards of the day. */
export async function openBusyDay(context: BrowserContext): Promise<Page> {
  const page = await context.newPage();
  await page.goto(pageAddress);
  await page.waitForFunction(
    (count) => document.querySelectorAll('[data-log-id]').length >= count,
    BLOCKS,
  );
  return page;
}
