import { contentOf, say } from './testing';
import type { ArgsOf } from '@common/bridge/by-channel';
import type { WireEvents } from '@common/bridge/wire';
import { app, BrowserWindow, type DownloadItem, type Session, type WebContents } from 'electron';
import { EventEmitter } from 'node:events';
import { mkdtempSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import path from 'node:path';
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { limitSteps } from '@main/shared/page-steps';
import { addTestTab, createTestParts } from '../testing';
import { notifyDownloadComplete, notifyDownloadFailed } from './download-notices';

vi.mock('./download-notices');

let folder: string;

beforeEach(() => {
  vi.clearAllMocks();
  vi.useFakeTimers();
  folder = mkdtempSync(path.join(tmpdir(), 'downloads-'));
  vi.spyOn(app, 'getPath').mockReturnValue(folder);
});
afterEach(() => {
  vi.useRealTimers();
  rmSync(folder, { recursive: true });
});

/** The platform's side of a download. */
class TestItem extends EventEmitter {
  received = 0;
  savePath = '';
  asks = false;
  constructor(
    private readonly fileName: string,
    private readonly url: string,
  ) {
    super();
  }
  getURLChain = () => [this.url, 'https://storage.example/1'];
  getFilename = () => this.fileName;
  getReceivedBytes = () => this.received;
  getTotalBytes = () => 100;
  getSavePath = () => this.savePath;
  setSavePath = (savePath: string) => (this.savePath = savePath);
  setSaveDialogOptions = () => (this.asks = true);
  canResume = () => true;
  resume = vi.fn();
  cancel = () => this.emit('done', {}, 'cancelled');
  asElectron = () => this as unknown as DownloadItem;
}

function openDownloads() {
  const sendToRenderer = vi.fn();
  const parts = createTestParts();
  Object.assign(parts, { sendToRenderer });
  const session = new EventEmitter();
  const { overlay, watchDownloads } = parts.downloads;
  watchDownloads(session as Session);
  watchDownloads(session as Session);

  const start = (fileName: string, page: WebContents | null = null, url = ''): TestItem => {
    const item = new TestItem(fileName, url);
    session.emit('will-download', { preventDefault: vi.fn() }, item, page);
    return item;
  };
  const update = () =>
    contentOf(overlay, 'downloads-overlay') as ArgsOf<WireEvents, 'downloads-overlay-update'>[0];
  const cards = () => update().rows.map(({ name, phase }) => `${name} ${phase}`);
  const press = (what: string, id = 1) => say(overlay, `downloads-overlay-${what}`, { id });
  return { parts, overlay, sendToRenderer, start, update, cards, press };
}

it('never saves over a file, or over one that is still coming', () => {
  const { start } = openDownloads();
  writeFileSync(path.join(folder, 'a.pdf'), '');
  const saved = ['a.pdf', 'a.pdf', 'A.pdf', '../b.pdf'].map((name) => start(name).savePath);
  const expected = ['a (1).pdf', 'a (2).pdf', 'A.pdf', 'b.pdf'];
  expect(saved).toEqual(expected.map((name) => path.join(folder, name)));
});

it('shortens a name that no folder takes, and keeps its extension', () => {
  const { start } = openDownloads();
  const saved = path.basename(start(`${'Ж'.repeat(200)}.pdf`).savePath);
  expect(saved).toMatch(/^Ж{90,}\.pdf$/);
  expect(Buffer.byteLength(saved)).toBeLessThan(255);
});

it('takes a few files that another site downloads by itself, and all of the own site', () => {
  const { parts, start } = openDownloads();
  parts.state.initialUrl = 'https://acme.example/';
  const from = (url: string, file = 'https://acme.example/files/1'): number => {
    const { page } = addTestTab(parts, url + file, { url });
    limitSteps(page);
    const items = Array.from({ length: 20 }, () => start('a', page, file));
    return items.filter((item) => item.savePath).length;
  };
  const own = 'https://acme.example/files';
  expect([from('https://b.example/'), from(own), from(own, `blob:${own}`)]).toEqual([5, 20, 20]);
  // Those of a frame.
  const ofFrames = ['https://b.example/1', 'blob:https://b.example/1', 'blob:null/1'];
  expect(ofFrames.map((file) => from(own, file))).toEqual([5, 5, 5]);
});

it('asks for a place always, or once for a saved image', () => {
  const { parts, start } = openDownloads();
  parts.state.forceSaveDialogForNextDownload = true;
  vi.spyOn(parts.fileLinkProbe, 'owns').mockReturnValueOnce(true);
  const asked = () => start('a.png').asks;
  // The first is a file behind a link.
  expect([asked(), asked(), asked()]).toEqual([false, true, false]);
  parts.state.askWhereToSaveDownloads = true;
  expect([asked(), asked()]).toEqual([true, true]);
});

it('has no card for a download until somebody has chosen its place', () => {
  const { parts, overlay, start, cards } = openDownloads();
  parts.state.askWhereToSaveDownloads = true;
  const item = start('a.pdf');
  expect(overlay.isOpen).toBe(false);
  item.savePath = path.join(folder, 'mine.pdf');
  item.emit('updated', {}, 'progressing');
  vi.advanceTimersByTime(250);
  expect(cards()).toEqual(['mine.pdf downloading']);
});

it('shows the newest that have room, and counts the others', () => {
  const { start, update } = openDownloads();
  for (const name of 'abcdef') start(name);
  expect(update()).toMatchObject({ more: 2, rows: [...'cdef'].map((name) => ({ name })) });
});

it('brings a closed card back when its download is cut, and keeps it for another try', () => {
  const { overlay, start, cards, press } = openDownloads();
  const item = start('a.pdf');
  press('dismiss');
  expect(overlay.isOpen).toBe(false);
  item.emit('updated', {}, 'interrupted');
  vi.advanceTimersByTime(60_000);
  expect(cards()).toEqual(['a.pdf failed']);

  press('retry');
  expect(item.resume).toHaveBeenCalledOnce();
  expect(cards()).toEqual(['a.pdf downloading']);
  press('dismiss');
  item.emit('done', {}, 'completed');
  expect(overlay.isOpen).toBe(false);
});

it.each([
  ['completed', 'a.exe', 8000],
  ['completed', 'A.PDF', 8000],
  ['interrupted', 'a.pdf', 15_000],
])('shows for a while what has %s: %s', (end, name, ms) => {
  const { overlay, start, update } = openDownloads();
  start(name).emit('done', {}, end);
  expect(update().rows).toMatchObject([{ canOpen: name === 'A.PDF', canRetry: false }]);
  vi.advanceTimersByTime(ms - 1);
  expect(overlay.isOpen).toBe(true);
  vi.advanceTimersByTime(1);
  expect(overlay.isOpen).toBe(false);
});

it('notifies whoever doesn’t see the card', () => {
  const { start } = openDownloads();
  const isFocused = vi.spyOn(BrowserWindow.prototype, 'isFocused').mockReturnValue(true);
  start('seen').emit('done', {}, 'completed');
  isFocused.mockReturnValue(false);
  start('a').emit('done', {}, 'completed');
  start('b').emit('done', {}, 'interrupted');
  start('c').emit('done', {}, 'cancelled');
  expect(vi.mocked(notifyDownloadComplete).mock.calls).toEqual([['a', path.join(folder, 'a')]]);
  expect(vi.mocked(notifyDownloadFailed).mock.calls).toEqual([['b']]);
});

it.each([
  ['about:blank', 'completed', 1000],
  ['https://a.example/attachment/1', 'cancelled', 500],
  ['https://a.example/app', 'completed', null],
])('closes a tab at %s once its download has %s: %s', (url, end, ms) => {
  const { parts, sendToRenderer, start } = openDownloads();
  const { page } = addTestTab(parts, '7', { url });
  start('a', page).emit('done', {}, end);
  vi.advanceTimersByTime((ms ?? 2000) - 1);
  expect(sendToRenderer).not.toHaveBeenCalled();
  vi.advanceTimersByTime(1);
  if (ms) expect(sendToRenderer).toHaveBeenCalledWith('tab-close-after-download', { tabId: '7' });
  else expect(sendToRenderer).not.toHaveBeenCalled();
});

it('leaves a tab open in which somebody searches for "download"', () => {
  const { parts, sendToRenderer, start } = openDownloads();
  const { page } = addTestTab(parts, '7', { url: 'https://a.example/search?q=download' });
  limitSteps(page);
  page.emit('input-event', {}, { type: 'keyDown' });
  start('a', page).emit('done', {}, 'completed');
  vi.advanceTimersByTime(2000);
  expect(sendToRenderer).not.toHaveBeenCalled();
});

it('leaves a tab open that shows a page by the time its download ends', () => {
  const { parts, sendToRenderer, start } = openDownloads();
  const { page } = addTestTab(parts, '7', { url: 'about:blank' });
  const item = start('a', page);
  vi.mocked(page.getURL).mockReturnValue('https://a.example/app');
  item.emit('done', {}, 'completed');
  vi.advanceTimersByTime(2000);
  expect(sendToRenderer).not.toHaveBeenCalled();
});

it('docks where it is dropped near its corner, and lifts the toasts only there', () => {
  const { parts, overlay, start } = openDownloads();
  start('a');
  const drag = (dx: number, dy: number) => {
    say(overlay, 'downloads-overlay-drag-start');
    say(overlay, 'downloads-overlay-drag-move', { dx, dy });
    say(overlay, 'downloads-overlay-drag-end');
    return parts.downloads.dockedHeight();
  };
  const bounds = () => overlay.view?.getBounds();
  const docked = bounds();
  expect(drag(-13, 0)).toBe(0);
  expect(bounds()).toEqual({ ...docked, x: (docked?.x ?? 0) - 13 });
  expect(drag(1, -12)).toBe(96);
  expect(bounds()).toEqual(docked);
});
