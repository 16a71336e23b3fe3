import { mkdtemp, rm } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { restless } from '@dev/profile/activity/people';
import { RecordedDay } from '@dev/profile/activity/recorded-day';
import { DataManager } from '@main/data/data-manager';
import { TimeTrackingPipeline } from '@main/time-assistant/pipeline/time-tracking-pipeline';
import { median, type Figure } from './figures';
import { timed } from './timed';

const DAY = '2026-03-10';
const ACCOUNT = 'account-1';
const ROUNDS = 9;

/** Measured where it is built as it ships, see the bench. */
export async function measureDayTimeline(): Promise<Figure[]> {
  const folder = await mkdtemp(join(tmpdir(), 'day-timeline-bench-'));
  try {
    const data = new DataManager(folder);
    await data.open();
    const { events } = restless(new RecordedDay(DAY));
    await data.addRawEvents(events);
    const pipeline = new TimeTrackingPipeline(data);
    const look = (): Promise<unknown> => pipeline.getDayTimeline(DAY, ACCOUNT);

    const first = await timed(look);
    const builds: { total: number; longest: number }[] = [];
    const cached: number[] = [];
    for (let round = 0; round < ROUNDS; round += 1) {
      pipeline.clearCache();
      builds.push(await timed(look));
      cached.push((await timed(look)).total);
    }
    await data.quiesce();
    return [
      {
        name: `first timeline of the run, ${events.length} events`,
        value: first.total,
        unit: 'ms',
      },
      {
        name: 'timeline of the same day',
        value: median(builds.map(({ total }) => total)),
        unit: 'ms',
        limit: 200,
      },
      {
        name: 'main process held at a time',
        value: median(builds.map(({ longest }) => longest)),
        unit: 'ms',
        limit: 50,
      },
      { name: 'from the cache', value: median(cached), unit: 'ms', limit: 5 },
    ];
  } finally {
    await rm(folder, { recursive: true, force: true });
  }
}
