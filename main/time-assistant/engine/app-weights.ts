import type { ActivityCategory, ActivitySession } from '@common/time-assistant/records/activity';

import { appCategory } from './app-categories';

/** Time in these counts for more when a block is named after one app. */
const WORK_CATEGORIES: ReadonlySet<ActivityCategory> = new Set([
  'coding',
  'communication',
  'planning',
  'writing',
  'research',
  'meeting',
]);

const WORK_WEIGHT = 1.25;

export const appWeight = (appId: string): number =>
  WORK_CATEGORIES.has(appCategory(appId)) ? WORK_WEIGHT : 1;

/** Editions of one app belong together: "code-insiders" is "code". */
export const appFamily = (appId: string): string =>
  appId.toLowerCase().replace(/[-_]?(?:canary|beta|nightly|insiders?|developer-edition)$/, '');

/** Time for each app, which grows session by session. */
export class AppTimes {
  private readonly times = new Map<string, { time: number; weight: number }>();
  total = 0;

  constructor(sessions: Iterable<ActivitySession> = []) {
    for (const session of sessions) this.add(session);
  }

  add({ appId, duration }: Pick<ActivitySession, 'appId' | 'duration'>): void {
    const known = this.times.get(appId);
    if (known) known.time += duration;
    else this.times.set(appId, { time: duration, weight: appWeight(appId) });
    this.total += duration;
  }

  addAll(others: AppTimes): void {
    for (const [appId, { time }] of others.times) this.add({ appId, duration: time });
  }

  of(appId: string): number {
    return this.times.get(appId)?.time ?? 0;
  }

  has(appId: string): boolean {
    return this.times.has(appId);
  }

  /** By weighted time, the first met of equals; null when no time was spent at all. */
  dominant(): string | null {
    let dominant: string | null = null;
    let most = 0;
    for (const [appId, { time, weight }] of this.times) {
      if (time * weight <= most) continue;
      dominant = appId;
      most = time * weight;
    }
    return dominant;
  }

  /** The apps by weighted time, largest first; of equals the first met. */
  ranked(): string[] {
    const weighted = ([, { time, weight }]: [string, { time: number; weight: number }]): number =>
      time * weight;
    return [...this.times].sort((a, b) => weighted(b) - weighted(a)).map(([appId]) => appId);
  }
}
