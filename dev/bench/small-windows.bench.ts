import type { AccountRecord } from '@common/accounts/records';
import { openBrowser } from '@dev/browser';
import { readFile } from 'node:fs/promises';
import path from 'node:path';
import { pathToFileURL } from 'node:url';
import { gzipSync } from 'node:zlib';
import { distFolder } from '../../scripts/paths';
import { median, type Figure } from './figures';
import { timeToMark } from './time-to-mark';

const ROUNDS = 15;
const EMPTY_PAGE = 'data:text/html,<!doctype html><title>Empty</title><p>.';

const pageFile = (name: string) => path.join(distFolder, 'app/renderer', name, 'index.html');

/** The scripts and styles that a page needs to show anything, in kilobytes as compressed. */
async function weigh(name: string): Promise<number> {
  const html = await readFile(pageFile(name), 'utf8');
  const files = [...html.matchAll(/(?:src|href)="([^"]+\.(?:js|css))"/g)].map(([, file = '']) =>
    readFile(path.resolve(path.dirname(pageFile(name)), file)),
  );
  const sizes = (await Promise.all(files)).map((content) => gzipSync(content).length);
  return sizes.reduce((sum, size) => sum + size, 0) / 1000;
}

const accounts = ['Northwind Studio', 'Fern & Field'].map<AccountRecord>((name, id) => {
  const url = `https://site${id}.lumivane.example/`;
  const installation = { id, name, url, apiEndPoint: url, region: 'EU' as const, code: '' };
  const user = { id, firstName: 'Ada', lastName: 'Lin', email: 'ada@example.com', avatar: '' };
  return { _id: `${id}`, uuid: `${id}`, account: { installation, user, EU: true } };
});

/** Stands in for the main process, which answers at once. */
const bridge = `
  const answers = ${JSON.stringify({ dbGetAccounts: accounts, dbGetSettings: { _id: 'settings' } })};
  const answer = (_, name) => () => Promise.resolve(answers[name]);
  window.desktop = new Proxy({}, { get: answer });
`;

export default async function measureSmallWindows(): Promise<Figure[]> {
  const browser = await openBrowser(['--allow-file-access-from-files']);
  const times = { empty: [] as number[], page: [] as number[] };
  try {
    const context = await browser.newContext({ viewport: { width: 500, height: 500 } });
    await context.addInitScript({ content: bridge });
    const address = pathToFileURL(pageFile('manage-accounts-window')).href;
    // In turns, so that whatever else the computer does meets both.
    for (let round = 0; round < ROUNDS; round += 1) {
      times.empty.push(await timeToMark(context, EMPTY_PAGE, 'first-contentful-paint'));
      times.page.push(await timeToMark(context, address, 'first-contentful-paint'));
    }
  } finally {
    await browser.close();
  }

  const names = [
    'app-prompt',
    'manage-accounts-window',
    'log-time-window',
    'notepad-window',
    'quick-add-task-window',
    'select-task-window',
  ];
  const weights = await Promise.all(names.map(weigh));
  return [
    { name: 'open Manage accounts', value: median(times.page), unit: 'ms' },
    { name: 'open an empty page', value: median(times.empty), unit: 'ms' },
    {
      name: 'Manage accounts against an empty page',
      value: median(times.page) / median(times.empty),
      unit: 'times',
      limit: 1.5,
    },
    ...names.map((name, index) => ({
      name: `script and style of ${name}, compressed`,
      value: weights[index] ?? NaN,
      unit: 'kB',
      limit: 150,
    })),
  ];
}
