import { isLogged } from '@common/time-assistant/logged';
import type { DayTimeline, DayToReview } from '@common/time-assistant/records/day';
import { addDays } from '@common/time/days';
import { tsToLocalDateStr } from '@common/time/local-day';

import type { AccountId } from './pipeline-data';
import type { TimelineCache } from './timeline-cache';

type Summary = Pick<DayToReview, 'count' | 'durationMs'> | null;

interface ReviewParts {
  cache: TimelineCache;
  /** Builds a day without keeping it. */
  buildDay: (date: string, accountUuid: AccountId) => Promise<DayTimeline>;
}

/** Finds the past days on which suggestions are still neither logged nor hidden. */
export class DaysToReview {
  private readonly summaries = new Map<string, { stamp: string; summary: Summary }>();

  constructor(private readonly parts: ReviewParts) {}

  /** Yesterday first. */
  async list(accountUuid: AccountId, daysBack: number): Promise<DayToReview[]> {
    const dates = pastDays(daysBack);
    for (const key of this.summaries.keys()) {
      if (!dates.includes(dayOf(key))) this.summaries.delete(key);
    }
    const days: DayToReview[] = [];
    for (const date of dates) {
      const summary = await this.summaryOf(date, accountUuid);
      if (summary) days.push({ date, ...summary });
    }
    return days;
  }

  forget(date: string): void {
    for (const key of this.summaries.keys()) {
      if (dayOf(key) === date) this.summaries.delete(key);
    }
  }

  clear(): void {
    this.summaries.clear();
  }

  private async summaryOf(date: string, accountUuid: AccountId): Promise<Summary> {
    const { cache, buildDay } = this.parts;
    const { generation } = cache;
    const key = `${accountUuid ?? ''}\n${date}`;
    const stamp = cache.stampOf(date);
    const known = this.summaries.get(key);
    if (known?.stamp === stamp) return known.summary;
    const timeline = cache.get(date, accountUuid) ?? (await buildDay(date, accountUuid));
    const summary = summarise(timeline);
    if (generation === cache.generation) this.summaries.set(key, { stamp, summary });
    return summary;
  }
}

const dayOf = (key: string): string => key.slice(key.indexOf('\n') + 1);

/** Counted from noon, so that no change of the clock skips or repeats a day. */
function pastDays(count: number): string[] {
  const noon = new Date();
  noon.setHours(12, 0, 0, 0);
  return Array.from({ length: count }, (_, index) =>
    tsToLocalDateStr(addDays(noon, -1 - index).getTime()),
  );
}

function summarise({ suggestedLogs }: DayTimeline): Summary {
  const open = suggestedLogs.filter(
    (suggestion) => !isLogged(suggestion) && suggestion.status !== 'discarded',
  );
  if (open.length === 0) return null;
  const durationMs = open.reduce(
    (sum, { startTime, endTime }) => sum + Math.max(0, endTime - startTime),
    0,
  );
  return { count: open.length, durationMs };
}
