import { NAME_HELPER, openBrowser } from '@dev/browser';
import path from 'node:path';
import { pathToFileURL } from 'node:url';
import type { BrowserContext, Page } from 'playwright-core';
import { distFolder } from '../../scripts/paths';
import { median, type Figure } from './figures';
import { createWorkMeter, measureInRounds, measureScrolling } from './page-work';

const ROUNDS = 15;
const SCROLL_ROUNDS = 5;
const SCROLL_STEPS = 100;

const address = pathToFileURL(
  path.join(distFolder, 'app/renderer/select-task-window/index.html'),
).href;

/** Stands in for the main process on a large site; later pages of tasks wait until they are let go. */
function prepare(): void {
  const [PROJECTS, TASKLISTS, TASKS, TASKS_A_PAGE] = [3000, 200, 2000, 50];
  const url = 'https://northwind.lumivane.example/';
  const installation = { id: 1, name: 'Northwind', url, apiEndPoint: url, region: 'EU', code: '' };
  const user = { id: 1, firstName: 'Ada', lastName: 'Lin', email: '', avatar: '' };
  const many = <Row>(count: number, from: number, make: (id: number) => Row) =>
    Array.from({ length: count }, (_, index) => make(from + index + 1));

  let letGo = () => {};
  const later = new Promise<void>((resolve) => (letGo = resolve));
  const rowsOf = async (asked: URL): Promise<object> => {
    const page = Number(asked.searchParams.get('page'));
    if (asked.pathname.endsWith('/projects.json')) {
      const projects = many(500, 500 * (page - 1), (id) => ({
        id,
        name: `Website relaunch ${id}`,
      }));
      return { projects, meta: { page: { hasMore: page * 500 < PROJECTS } } };
    }
    if (asked.pathname.endsWith('/tasklists.json')) {
      return { tasklists: many(TASKLISTS, 0, (id) => ({ id, name: `Phase ${id}` })) };
    }
    if (page > 1) await later;
    const items = many(TASKS_A_PAGE, TASKS_A_PAGE * (page - 1), (id) => ({
      id,
      order: id,
      content: `Review the layout of page ${id}`,
      'estimated-minutes': id % 90,
      'due-date': id % 3 ? '' : '20260105',
      userPermissions: { canLogTime: id % 20 > 0 },
    }));
    return { 'todo-items': items };
  };

  const apiRequest = async (request: { url: string }) => ({
    status: 200,
    statusText: '',
    headers: { 'content-type': 'application/json', 'x-pages': `${TASKS / TASKS_A_PAGE}` },
    body: JSON.stringify(await rowsOf(new URL(request.url))),
  });
  const answers: Record<string, unknown> = {
    dbGetSettings: { _id: 'settings', theme: 'light' },
    dbGetAccounts: [{ _id: 'a', uuid: 'a', account: { installation, user, EU: true } }],
    getSelectTaskWindowData: { projectId: 7, accountUuid: 'a' },
  };
  const listen = () => () => {};
  const desktop = new Proxy<Record<string, unknown>>(
    { platform: 'linux', channels: { on: listen, send: () => {} }, apiRequest },
    {
      get: (own, name: string) =>
        own[name] ?? (name.startsWith('on') ? listen : () => Promise.resolve(answers[name])),
    },
  );
  localStorage.setItem('a_LTID', '5');
  Object.assign(window, { desktop, letGo });
}

const rows = (page: Page) => page.locator('[aria-selected]').filter({ hasText: 'Review' });

/** What the page computes until the first of many pages of tasks shows. */
async function measureOpening(context: BrowserContext): Promise<number> {
  const page = await context.newPage();
  const workFor = await createWorkMeter(page);
  const work = await workFor(async () => {
    await page.goto(address);
    await rows(page).first().waitFor();
  });
  await page.close();
  return work;
}

async function openWithAll(context: BrowserContext): Promise<Page> {
  const page = await context.newPage();
  await page.goto(address);
  await rows(page).first().waitFor();
  await page.evaluate('letGo()');
  await page.locator('[role="grid"][aria-rowcount="2001"]').waitFor();
  await page.waitForTimeout(1000);
  return page;
}

async function measureTyping(page: Page): Promise<number[]> {
  await page.getByPlaceholder('Search tasks').focus();
  const keys = ['p', 'a', 'g', 'e', 'Space', '1', ...Array<string>(6).fill('Backspace')];
  const presses = keys.map((key) => () => page.keyboard.press(key));
  return measureInRounds(page, ROUNDS, presses);
}

export default async function measureSelectTask(): Promise<Figure[]> {
  const browser = await openBrowser(['--allow-file-access-from-files']);
  try {
    const context = await browser.newContext({ viewport: { width: 900, height: 700 } });
    await context.addInitScript({ content: NAME_HELPER });
    await context.addInitScript(prepare);
    const openings: number[] = [];
    for (let round = 0; round < ROUNDS; round += 1) openings.push(await measureOpening(context));
    const page = await openWithAll(context);
    const frames = await measureScrolling(page, page.locator('[role="grid"]').locator('..'), {
      steps: SCROLL_STEPS,
      rounds: SCROLL_ROUNDS,
    });
    const keys = await measureTyping(page);
    return [
      { name: 'open with the first tasks', value: median(openings), unit: 'ms' },
      { name: 'scroll, a frame', value: median(frames), unit: 'ms', limit: 16 },
      { name: 'scroll, the slowest frame', value: Math.max(...frames), unit: 'ms', limit: 16 },
      { name: 'a key press', value: median(keys), unit: 'ms', limit: 16 },
      { name: 'the slowest key press', value: Math.max(...keys), unit: 'ms', limit: 16 },
    ];
  } finally {
    await browser.close();
  }
}
