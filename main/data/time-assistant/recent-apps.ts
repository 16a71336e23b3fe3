import type { RecentApp } from '@common/time-assistant/records/capture';
import { tsToLocalDateStr } from '@common/time/local-day';

import type { DayStamps } from '../day-stamps';
import { hasProperTexts, type NewRawEvent } from '../raw-events/raw-event';
import type { RecordedActivity } from './recorded-activity';

/** The apps seen in the last days. Past days are read once and again when their stamp moved. */
export class RecentApps {
  private pastDays = new Map<string, { stamp: string; apps: RecentApp[] }>();

  constructor(
    private readonly activity: RecordedActivity,
    private readonly stamps: DayStamps,
  ) {}

  /** Latest first. */
  async list(days: number): Promise<RecentApp[]> {
    const window = lastDays(days, new Date());
    const summaries: RecentApp[][] = [];
    const pastDays: typeof this.pastDays = new Map();
    for (const [index, day] of window.entries()) {
      if (index === 0) {
        summaries.push(appsOf(await this.activity.find({ date: day })));
        continue;
      }
      const summary = await this.pastDay(day);
      pastDays.set(day, summary);
      summaries.push(summary.apps);
    }
    this.pastDays = pastDays;
    return latestOfEach(summaries.flat()).sort((a, b) => b.lastSeen - a.lastSeen);
  }

  private async pastDay(day: string): Promise<{ stamp: string; apps: RecentApp[] }> {
    const stamp = this.stamps.stampOf(day);
    const known = this.pastDays.get(day);
    if (known?.stamp === stamp) return known;
    return { stamp, apps: appsOf(await this.activity.find({ date: day }, { transient: true })) };
  }
}

/** The local days up to today, today first. */
function lastDays(count: number, now: Date): string[] {
  return Array.from({ length: count }, (_, back) =>
    tsToLocalDateStr(new Date(now.getFullYear(), now.getMonth(), now.getDate() - back).getTime()),
  );
}

function appsOf(events: readonly NewRawEvent[]): RecentApp[] {
  return latestOfEach(
    events.filter(hasProperTexts).map(({ appName, processPath, ts }) => ({
      appName: appName?.trim() ?? '',
      exeName: processPath?.split(/[/\\]/).pop() || null,
      lastSeen: ts ?? 0,
    })),
  );
}

/** One entry an app, with what was seen last. An app without a name is none. */
function latestOfEach(seen: readonly RecentApp[]): RecentApp[] {
  const apps = new Map<string, RecentApp>();
  for (const app of seen) {
    if (!app.appName) continue;
    const known = apps.get(app.appName);
    if (known && known.lastSeen >= app.lastSeen) continue;
    apps.set(app.appName, { ...app, exeName: app.exeName ?? known?.exeName ?? null });
  }
  return [...apps.values()];
}
