import { app, powerMonitor } from 'electron';
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { releasesBetween } from './release-history';
import type { FeedListeners, UpdateFeed } from './update-feed';
import { describeCheckResult, Updater } from './updater';

const sent = vi.hoisted(() => [] as [string, unknown][]);
vi.mock('@main/shared/registration', () => ({
  sendToOwnPages: (channel: string, payload: unknown) => sent.push([channel, payload]),
}));
vi.mock('@main/shared/logger', () => ({ log: vi.fn() }));
const replaceable = vi.hoisted(() => ({
  whyNotReplaceable: vi.fn(async (): Promise<string | null> => null),
  whyNoRoom: vi.fn(async (): Promise<string | null> => null),
}));
vi.mock('./replaceable', () => replaceable);
vi.mock('./release-history', async (original) => ({
  ...(await original<object>()),
  fetchReleaseHistory: async () => null,
}));

const HOUR = 60 * 60_000;
let listeners: FeedListeners;
let feed: { [Name in keyof UpdateFeed]: ReturnType<typeof vi.fn> };
let updater: Updater;
let endDownload: { succeed(): void; fail(error: Error): void };
const cancel = vi.fn();

beforeEach(() => {
  vi.useFakeTimers();
  sent.length = 0;
  feed = {
    check: vi.fn(async () => ({ version: '3.2.0', isNewer: true })),
    download: vi.fn(() => ({
      cancel,
      finished: new Promise<void>((succeed, fail) => (endDownload = { succeed, fail })),
    })),
    quitAndInstall: vi.fn(),
  };
  updater = new Updater(async (options) => {
    listeners = options.listeners;
    return feed as unknown as UpdateFeed;
  });
});

afterEach(() => {
  updater.stop();
  vi.useRealTimers();
  vi.restoreAllMocks();
});

const offer = async (version: string) => {
  listeners.available({ version });
  await vi.advanceTimersByTimeAsync(0);
  return sent.splice(0).map(([, payload]) => (payload as { version: string }).version);
};

it('looks after the start, every few hours, and after a wake-up', async () => {
  feed.check.mockRejectedValueOnce(new Error('offline'));
  updater.start();
  const checksAfter = async (time: number) => {
    feed.check.mockClear();
    await vi.advanceTimersByTimeAsync(time);
    return feed.check.mock.calls.length;
  };
  expect(await checksAfter(10_000)).toBe(1);
  // It failed, so the next hour tries again, and then rests.
  expect(await checksAfter(HOUR)).toBe(1);
  expect(await checksAfter(3 * HOUR)).toBe(0);
  expect(await checksAfter(HOUR)).toBe(1);
  powerMonitor.emit('resume');
  expect(await checksAfter(30_000)).toBe(0);
  await vi.advanceTimersByTimeAsync(3.5 * HOUR);
  vi.setSystemTime(Date.now() + HOUR);
  powerMonitor.emit('resume');
  powerMonitor.emit('unlock-screen');
  expect(await checksAfter(30_000)).toBe(1);
});

it('holds a version back for a day after Later, but not from whoever asks', async () => {
  await updater.check();
  expect(await offer('3.2.0')).toEqual(['3.2.0']);
  updater.dismiss('3.2.0');
  expect(await offer('3.2.0')).toEqual([]);
  expect(await offer('3.2.1')).toEqual(['3.2.1']);
  feed.check.mockImplementationOnce(async () => {
    listeners.available({ version: '3.2.0' });
    return { version: '3.2.0' };
  });
  await updater.check();
  await vi.advanceTimersByTimeAsync(0);
  expect(sent.splice(0)).toHaveLength(1);
  await vi.advanceTimersByTimeAsync(24 * HOUR);
  expect(await offer('3.2.0')).toEqual(['3.2.0']);
});

it('takes a Later that comes while it looks', async () => {
  feed.check.mockImplementation(async () => {
    await vi.advanceTimersByTimeAsync(100);
    updater.dismiss('3.2.0');
    listeners.available({ version: '3.2.0' });
    return { version: '3.2.0' };
  });
  await updater.check();
  await vi.advanceTimersByTimeAsync(0);
  expect(sent).toEqual([]);
});

it('shares a download, and forgets what waited when the next one is cancelled', async () => {
  const first = updater.download();
  const second = updater.download();
  await vi.advanceTimersByTimeAsync(0);
  listeners.progress({ percent: 33.4, bytesPerSecond: 1, transferred: 1, total: 3 });
  expect(sent.splice(0)).toMatchObject([['update-download-progress', { percent: 33 }]]);
  expect(updater.isDownloading).toBe(true);
  listeners.downloaded({ version: '3.2.0' });
  endDownload.succeed();
  expect(await Promise.all([first, second])).toEqual([{ success: true }, { success: true }]);
  expect(feed.download).toHaveBeenCalledOnce();
  expect(updater.state().downloadedVersion).toBe('3.2.0');

  const third = updater.download();
  await vi.advanceTimersByTimeAsync(0);
  expect(updater.cancelDownload()).toEqual({ success: true });
  expect(updater.state()).toMatchObject({ downloadedVersion: null, downloading: false });
  const changedMind = updater.download();
  await vi.advanceTimersByTimeAsync(0);
  endDownload.fail(new Error('cancelled'));
  expect(await third).toEqual({ success: false, cancelled: true });
  await vi.advanceTimersByTimeAsync(0);
  endDownload.succeed();
  expect(await changedMind).toEqual({ success: true });
  expect(updater.cancelDownload()).toEqual({ success: false, error: 'No download is running' });
});

it('installs nothing that arrives after the cancel, and begins nothing that was cancelled', async () => {
  const late = updater.download();
  await vi.advanceTimersByTimeAsync(0);
  expect(updater.cancelDownload()).toEqual({ success: true });
  const changedMind = updater.download();
  expect(updater.cancelDownload()).toEqual({ success: true });
  listeners.downloaded({ version: '3.2.0' });
  endDownload.succeed();
  expect(await Promise.all([late, changedMind])).toEqual([
    { success: false, cancelled: true },
    { success: false, cancelled: true },
  ]);
  expect(feed.download).toHaveBeenCalledOnce();
  expect(sent.map(([channel]) => channel)).toEqual(['update-download-cancelled']);
  expect(updater.state().downloadedVersion).toBeNull();
  expect(updater.installAtQuit()).toBe(false);
});

it.each([
  ['linux', { success: true }, null],
  ['darwin', { success: false, error: 'No download is running' }, '3.2.0'],
] as const)(
  'takes back on %s what has just arrived, if it can',
  async (platform, answer, waits) => {
    vi.spyOn(process, 'platform', 'get').mockReturnValue(platform);
    void updater.download();
    await vi.advanceTimersByTimeAsync(0);
    listeners.downloaded({ version: '3.2.0' });
    endDownload.succeed();
    await vi.advanceTimersByTimeAsync(0);
    expect(updater.cancelDownload()).toEqual(answer);
    expect(updater.state().downloadedVersion).toBe(waits);
  },
);

it('says so when a download can’t begin, or its update finds no room', async () => {
  feed.download.mockImplementationOnce(() => {
    throw new Error('No checksum');
  });
  expect(await updater.download()).toEqual({ success: false, error: 'No checksum' });
  replaceable.whyNotReplaceable.mockResolvedValueOnce('read-only');
  expect(await updater.download()).toEqual({ success: false, error: 'read-only' });
  listeners.downloaded({ version: '3.2.0' });
  replaceable.whyNoRoom.mockResolvedValueOnce('ENOSPC');
  expect(await updater.canInstall()).toBe(false);
  expect(sent.filter(([channel]) => channel === 'update-error')).toEqual(
    ['No checksum', 'read-only', 'ENOSPC'].map((message) => ['update-error', { message }]),
  );
  expect(await updater.canInstall()).toBe(true);
});

it('restarts as the version that waits, and as it was when that one can not be installed', async () => {
  const quit = vi.spyOn(app, 'quit').mockReturnValue();
  const relaunch = vi.spyOn(app, 'relaunch').mockReturnValue();
  expect(updater.installAtQuit()).toBe(false);
  await updater.check();
  listeners.downloaded({ version: '3.2.0' });
  expect(updater.installAtQuit()).toBe(true);
  await updater.finishQuit();
  // The installer ends and starts it.
  expect(feed.quitAndInstall).toHaveBeenCalledOnce();
  expect([quit.mock.calls.length, relaunch.mock.calls.length]).toEqual([0, 0]);
  listeners.error(new Error('disk full\nthe whole answer'));
  await vi.advanceTimersByTimeAsync(30_000);
  expect([quit.mock.calls.length, relaunch.mock.calls.length]).toEqual([1, 1]);
  expect(sent).toContainEqual(['update-error', { message: 'disk full' }]);
});

it.each([
  [null, 'failed'],
  [{ version: '3.2.0' }, 'available'],
  [{ version: '3.1.0' }, 'up-to-date'],
  [{ version: '3.2.0', isNewer: false }, 'up-to-date'],
] as const)('reads the answer %o as %s', (answer, status) => {
  expect(describeCheckResult(answer, '3.1.9').status).toBe(status);
});

it('tells the history between the running and the offered version', () => {
  const history = ['3.3.0', '3.2.0', '3.1.10', '3.1.9', 'x', null].map((version) => ({ version }));
  const versions = releasesBetween([...history, null], '3.1.9', '3.2.0');
  expect(versions?.map(({ version }) => version)).toEqual(['3.2.0', '3.1.10']);
  expect(releasesBetween({}, '3.1.9', '3.2.0')).toBeNull();
  expect(releasesBetween(history, '3.3.0', '3.3.0')).toBeNull();
});
