import type { DownloadRow } from '@common/tabs/records';
import { expect, it } from 'vitest';
import { createAnnouncer } from './announcements';
import { downloadPercent, downloadStatus } from './download-texts';

const NOW = 1_000_000;
const MB = 1_048_576;

const row = (more: Partial<DownloadRow>): DownloadRow => ({
  id: 1,
  name: 'Plan.pdf',
  phase: 'downloading',
  received: 0,
  total: 0,
  rateSince: NOW - 10_000,
  rateBytes: 0,
  canOpen: false,
  canRetry: false,
  ...more,
});

/** One byte a second, and this many to go. */
const secondsLeft = (seconds: number) => ({ received: 10, total: 10 + seconds });

it.each<[string, Partial<DownloadRow>, number | null]>([
  ['Starting…', {}, null],
  ['2 KB so far', { received: 1536 }, null],
  ['5.0 MB of 10 MB', { received: 5 * MB, total: 10 * MB, rateSince: NOW - 1000 }, 50],
  ['5.0 MB of 10 MB, 10s left', { received: 5 * MB, total: 10 * MB }, 50],
  // Resumed: what came before says nothing about the speed now.
  ['5.0 MB of 10 MB', { received: 5 * MB, total: 10 * MB, rateBytes: 5 * MB }, 50],
  ['10 B of 71 B, 2 min left', secondsLeft(61), 14],
  ['10 B of 4 KB, 1 hr left', secondsLeft(3600), 0],
  ['10 B of 4 KB, 1 hr 1 min left', secondsLeft(3601), 0],
  ['Done', { phase: 'completed' }, 100],
  ['10 MB', { phase: 'completed', total: 10 * MB }, 100],
  ["Couldn't download", { phase: 'failed', received: 1, total: 2 }, 50],
])('reads "%s"', (status, more, percent) => {
  expect(downloadStatus(row(more), NOW)).toBe(status);
  expect(downloadPercent(row(more))).toBe(percent);
});

it('announces each change of a download once', () => {
  const announce = createAnnouncer();
  const other = row({ id: 2, name: 'Film.mp4' });
  expect(announce([row({}), other])).toBe('Downloading Plan.pdf. Downloading Film.mp4');
  expect(announce([row({ received: 5 }), other])).toBeNull();
  expect(announce([row({ phase: 'failed' })])).toBe("Couldn't download Plan.pdf");
  // It was gone, so it is news again.
  expect(announce([other])).toBe('Downloading Film.mp4');
});
