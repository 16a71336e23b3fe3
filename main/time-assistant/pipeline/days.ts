import type { DayTimeline, SuggestedLog } from '@common/time-assistant/records';
import { tsToLocalDateStr } from '@common/time/local-day';

import type { AccountId, PipelineData } from './pipeline-data';

/** The timelines that edits look things up in, and tell of their changes. */
export interface Days {
  getDayTimeline(date: string, accountUuid: AccountId): Promise<DayTimeline>;
  /** The days were changed and have to be made anew. */
  invalidate(...dates: string[]): void;
}

export interface FoundSuggestion {
  /** The day that the suggestion really is on. */
  canonicalDate: string;
  timeline: DayTimeline;
  /** Null when no day has it. */
  current: SuggestedLog | null;
}

/** What an edit names: something of an account, on the day that the page shows. */
export interface Place {
  date: string;
  accountUuid: AccountId;
}

/** The day in the id of a work block; null for other ids. */
export const dayOfBlock = (blockId: string): string | null =>
  /^wb-(\d{4}-\d{2}-\d{2})/.exec(blockId)?.[1] ?? null;

const dayOfSuggestion = (id: string): string | null =>
  /^(?:sug-wb|ai-sug)-(\d{4}-\d{2}-\d{2})-/.exec(id)?.[1] ?? null;

/** Finds a suggestion, which needn't be on the day that the page shows. */
export async function findSuggestion(
  { days, data }: { days: Days; data: Pick<PipelineData, 'getSuggestedLogs'> },
  id: string,
  { date, accountUuid }: Place,
): Promise<FoundSuggestion> {
  const lookOn = async (canonicalDate: string): Promise<FoundSuggestion> => {
    const timeline = await days.getDayTimeline(canonicalDate, accountUuid);
    const current = timeline.suggestedLogs.find((suggestion) => suggestion.id === id) ?? null;
    const day = current ? tsToLocalDateStr(current.startTime) : canonicalDate;
    return { canonicalDate: day, timeline, current };
  };

  const found = await lookOn(dayOfSuggestion(id) ?? date);
  if (found.current) return found;
  const [state] = await data.getSuggestedLogs({ id, accountUuid });
  return state?.startTime ? lookOn(tsToLocalDateStr(state.startTime)) : found;
}
