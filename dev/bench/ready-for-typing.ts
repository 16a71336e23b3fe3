import { openBrowser } from '@dev/browser';
import path from 'node:path';
import { pathToFileURL } from 'node:url';
import { distFolder } from '../../scripts/paths';
import { median, type Figure } from './figures';
import { timeToMark } from './time-to-mark';

const ROUNDS = 25;
/** Nearly: a letter, since the first text of a page costs a font, and a field to type in. */
const EMPTY_PAGE =
  'data:text/html,<!doctype html><title>Empty</title><p>.<input id="field"><script>field.focus()</script>';

const url = 'https://northwind.lumivane.example/';
const installation = { id: 1, name: 'Northwind', url, apiEndPoint: url, region: 'EU', code: '' };
const user = { id: 1, firstName: 'Ada', lastName: 'Lin', email: '', avatar: '' };

const answers = {
  dbGetAccounts: [{ _id: 'a', uuid: 'a', account: { installation, user, EU: true } }],
  apiRequest: { status: 503, statusText: '', headers: {}, body: '' },
};

/**
 * Stands in for the main process, which answers at once, and notes when the page can be typed into:
 * what has the focus takes keys, but is only seen with the next picture.
 */
const preparation = (settings: object) => `
  const answers = ${JSON.stringify({ ...answers, dbGetSettings: { _id: 'settings', theme: 'light', ...settings } })};
  const answer = (_, name) =>
    name.startsWith('on') ? () => () => {} : () => Promise.resolve(answers[name]);
  window.desktop = new Proxy({}, { get: answer });
  window.addEventListener(
    'focusin',
    () => requestAnimationFrame(() => setTimeout(() => performance.mark('ready'))),
    { once: true },
  );
`;

interface QuickWindow {
  /** As people call it. */
  title: string;
  page: string;
  size: { width: number; height: number };
  settings?: object;
}

/** How soon a window that a shortcut opens takes keys, against an empty page with a field. */
export async function measureReadyForTyping(window: QuickWindow): Promise<Figure[]> {
  const file = path.join(distFolder, 'app/renderer', window.page, 'index.html');
  const address = pathToFileURL(file).href;
  const browser = await openBrowser(['--allow-file-access-from-files']);
  const times = { empty: [] as number[], form: [] as number[] };
  try {
    const context = await browser.newContext({ viewport: window.size });
    await context.addInitScript({ content: preparation(window.settings ?? {}) });
    // In turns, so that whatever else the computer does meets both.
    for (let round = 0; round < ROUNDS; round += 1) {
      times.empty.push(await timeToMark(context, EMPTY_PAGE, 'ready'));
      times.form.push(await timeToMark(context, address, 'ready'));
    }
  } finally {
    await browser.close();
  }
  const [empty, form] = [median(times.empty), median(times.form)];
  const { title } = window;
  return [
    { name: 'an empty field is ready for typing', value: empty, unit: 'ms' },
    { name: `${title} is ready for typing`, value: form, unit: 'ms' },
    { name: `${title} against an empty field`, value: form / empty, unit: 'times', limit: 1.5 },
  ];
}
