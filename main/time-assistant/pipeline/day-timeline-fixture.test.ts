import { mkdtemp, rm } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';

import { developer } from '@dev/profile/activity/people';
import { RecordedDay } from '@dev/profile/activity/recorded-day';
import { DataManager } from '@main/data/data-manager';
import { format } from 'prettier';
import { afterEach, beforeEach, expect, it, vi } from 'vitest';

import { TimeTrackingPipeline } from './time-tracking-pipeline';

const DAY = '2026-03-10';
const ACCOUNT = 'account-1';

let folder: string;
beforeEach(async () => {
  vi.stubEnv('TZ', 'Europe/Berlin');
  vi.useFakeTimers({ toFake: ['Date'], now: new Date('2026-03-11T08:00') });
  vi.spyOn(Math, 'random').mockReturnValue(0.5);
  folder = await mkdtemp(join(tmpdir(), 'timeline-'));
});
afterEach(async () => {
  vi.useRealTimers();
  vi.restoreAllMocks();
  vi.unstubAllEnvs();
  await rm(folder, { recursive: true, force: true });
});

/** Pages are built and tested with the stored day. Run with `--update` this stores it anew. */
it('makes the day that pages are tried with', async () => {
  const data = new DataManager(folder);
  await data.open();
  await data.addRawEvents(developer(new RecordedDay(DAY, ACCOUNT, 110_000)).events);
  await data.guessRules.saveRules(ACCOUNT, [
    {
      id: 'rule-billing',
      field: 'title',
      pattern: 'billing',
      target: { projectId: '12', projectName: 'Billing' },
    },
  ]);
  const pipeline = new TimeTrackingPipeline(data);
  const { suggestedLogs } = await pipeline.getDayTimeline(DAY, ACCOUNT);
  const [hidden, logged, accepted, split] = suggestedLogs.map(({ id }) => id);
  const project = { projectId: '7', projectName: 'Webshop' };
  await pipeline.discardSuggestion(hidden ?? '', DAY, ACCOUNT);
  await pipeline.acceptSuggestion(logged ?? '', DAY, ACCOUNT, { timeLogId: 501, ...project });
  await pipeline.updateSuggestion(accepted ?? '', DAY, ACCOUNT, project);
  const cut = new Date(`${DAY}T12:40`).getTime();
  await pipeline.splitSuggestion(split ?? '', cut, DAY, ACCOUNT);

  const timeline = JSON.stringify(await pipeline.getDayTimeline(DAY, ACCOUNT));
  await data.quiesce();
  await expect(await format(timeline, { parser: 'json', printWidth: 100 })).toMatchFileSnapshot(
    join(import.meta.dirname, '../../../dev/profile/activity/day-timeline.json'),
  );
});
