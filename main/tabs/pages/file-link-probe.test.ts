import { followTyping } from '@main/shared/typing-rest';
import { app, session, type DownloadItem, type WebContents } from 'electron';
import { EventEmitter } from 'node:events';
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { createTestParts } from '../testing';

const FILE = 'https://acme.lumivane.example/report.pdf';

/** Hidden pages that were opened. Their loads neither arrive nor fail before the test says so. */
let pages: { page: WebContents; fail: (code: string) => void }[];

function holdPage(_event: unknown, page: WebContents): void {
  page.loadURL = () =>
    new Promise((_resolve, reject) => {
      pages.push({ page, fail: (code) => reject(Object.assign(new Error(code), { code })) });
    });
}

beforeEach(() => {
  vi.useFakeTimers();
  pages = [];
});
afterEach(() => {
  app.off('web-contents-created', holdPage);
  vi.useRealTimers();
});

function openProbe({ isWanted = true } = {}) {
  const parts = createTestParts();
  app.on('web-contents-created', holdPage);
  const send = vi.spyOn(parts, 'sendToRenderer');
  const request = {
    session: session.fromPartition('probe'),
    accountUuid: 'acme',
    stillWanted: () => isWanted,
  };
  const { fileLinkProbe: probe } = parts;
  const open = (url = FILE): void => probe.open(url, request);
  open();
  const [first] = pages;
  if (!first) throw new Error('Nobody looked at the file');
  return { ...first, probe, open, tabs: () => send.mock.calls.map(([, tab]) => tab) };
}

const TAB = { url: FILE, accountUuid: 'acme' };

it('opens a tab at once for what is no file', () => {
  const { open, tabs } = openProbe();
  open('https://acme.lumivane.example/app');
  expect([tabs().length, pages.length]).toEqual([1, 1]);
});

it('looks at a file once, and keeps its page until it is downloaded', async () => {
  const { probe, page, open, fail, tabs } = openProbe();
  open();
  expect(pages).toHaveLength(1);
  const download = new EventEmitter();
  fail('ERR_ABORTED');
  probe.takeDownload(download as unknown as DownloadItem, page);
  await vi.advanceTimersByTimeAsync(3_600_000);
  expect([probe.owns(page), page.isDestroyed(), tabs()]).toEqual([true, false, []]);
  download.emit('done');
  await vi.runAllTimersAsync();
  expect([probe.owns(page), page.isDestroyed()]).toEqual([false, true]);
});

it.each<[string, (opened: ReturnType<typeof openProbe>) => void, number]>([
  ['it shows a page', ({ page }) => void page.emit('did-navigate', {}, FILE, 200), 0],
  ['it can’t be reached', ({ fail }) => fail('ERR_CONNECTION_REFUSED'), 0],
  ['no download follows', ({ fail }) => fail('ERR_ABORTED'), 3000],
  ['nothing happens', () => {}, 600_000],
])('opens a tab after all when %s', async (_name, happen, afterMs) => {
  const opened = openProbe();
  happen(opened);
  if (afterMs > 0) {
    await vi.advanceTimersByTimeAsync(afterMs - 1);
    expect(opened.tabs()).toEqual([]);
  }
  await vi.advanceTimersByTimeAsync(1);
  expect(opened.tabs()).toEqual([TAB]);
  await vi.runAllTimersAsync();
  expect([opened.tabs().length, opened.page.isDestroyed()]).toEqual([1, true]);
});

it('opens none when the window shows another account by then', async () => {
  const { page, tabs } = openProbe({ isWanted: false });
  page.emit('did-navigate', {}, FILE, 200);
  await vi.runAllTimersAsync();
  expect([tabs(), page.isDestroyed()]).toEqual([[], true]);
});

it('waits with the tab while somebody types', async () => {
  followTyping();
  const typedIn = new EventEmitter();
  app.emit('web-contents-created', {}, typedIn as WebContents);
  const { page, tabs } = openProbe();
  typedIn.emit('before-input-event', {}, { type: 'keyDown' });
  page.emit('did-navigate', {}, FILE, 200);
  await vi.advanceTimersByTimeAsync(900);
  expect(tabs()).toEqual([]);
  await vi.advanceTimersByTimeAsync(100);
  expect(tabs()).toEqual([TAB]);
});
