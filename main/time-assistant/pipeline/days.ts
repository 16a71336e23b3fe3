import { overlapMs } from '@common/time-assistant/recorded-time';
import type { TimeRange } from '@common/time-assistant/records/activity';
import type { DayTimeline } from '@common/time-assistant/records/day';
import type { SuggestedLogState } from '@common/time-assistant/records/edits';
import type { SuggestedLog } from '@common/time-assistant/records/suggestions';
import type { WorkBlock } from '@common/time-assistant/records/work-blocks';
import { tsToLocalDateStr } from '@common/time/local-day';

import type { AccountId, PipelineData, Place } from './pipeline-data';
import type { ShownItems } from './shown-items';
import { withState } from './stored-states';

/** The timelines that edits look things up in, and tell of their changes. */
export interface Days {
  getDayTimeline(date: string, accountUuid: AccountId): Promise<DayTimeline>;
  /** The days were changed and have to be made anew. */
  invalidate(...dates: string[]): void;
  shown: Pick<ShownItems, 'suggestion' | 'block'>;
}

export interface FoundSuggestion {
  /** The day whose timeline the suggestion is on, whatever the clock says that its time is. */
  date: string;
  timeline: DayTimeline;
  /** As the person saw it who decides about it; null when nothing is known of it. */
  seen: SuggestedLog | null;
  /** The suggestion that its time belongs to now. */
  current: SuggestedLog | null;
}

/** The day in the id of a work block; null for other ids. */
export const dayOfBlock = (blockId: string): string | null =>
  /^wb-(\d{4}-\d{2}-\d{2})/.exec(blockId)?.[1] ?? null;

const dayOfSuggestion = (id: string): string | null =>
  /^(?:sug-wb|ai-sug)-(\d{4}-\d{2}-\d{2})-/.exec(id)?.[1] ?? null;

/** Finds a suggestion, which needn't be on the day that the page shows, or on any day now. */
export async function findSuggestion(
  { days, data }: { days: Days; data: Pick<PipelineData, 'getSuggestedLogs'> },
  id: string,
  { date, accountUuid }: Place,
): Promise<FoundSuggestion> {
  const [state] = await data.getSuggestedLogs({ id, accountUuid });
  const lookOn = async (day: string): Promise<FoundSuggestion> => {
    const timeline = await days.getDayTimeline(day, accountUuid);
    const shown = days.shown.suggestion(id, { date: day, accountUuid });
    return { date: day, timeline, ...findOn(timeline, id, shown, state) };
  };

  const found = await lookOn(dayOfSuggestion(id) ?? date);
  const storedDay = state && dayOfState(state);
  return found.seen || !storedDay || storedDay === found.date ? found : lookOn(storedDay);
}

const dayOfState = ({ date, startTime }: SuggestedLogState): string | null =>
  date ?? (startTime ? tsToLocalDateStr(startTime) : null);

/** `shown` is the suggestion as a page got it last, `state` what is stored under its id. */
export function findOn(
  { suggestedLogs }: DayTimeline,
  id: string,
  shown: SuggestedLog | null,
  state?: SuggestedLogState,
): Pick<FoundSuggestion, 'seen' | 'current'> {
  const own = suggestedLogs.find((suggestion) => suggestion.id === id);
  const current = own ?? suggestedLogs.find(({ storedAs }) => storedAs === id);
  if (current) {
    const named = own ?? { ...current, id, storedAs: undefined };
    return { seen: shown ? asSeen(named, shown) : named, current };
  }
  if (!shown) return { seen: null, current: null };
  const seen = state ? withState(shown, state) : shown;
  return { seen, current: mostOverlapping(suggestedLogs, seen) };
}

/** A suggestion goes on growing after it was shown, unless somebody set its time. */
function asSeen(current: SuggestedLog, shown: SuggestedLog): SuggestedLog {
  if (hasSetTime(current) || hasSetTime(shown)) return current;
  const { startTime, endTime, duration, rawEventIds } = shown;
  return { ...current, startTime, endTime, duration, rawEventIds };
}

export const hasSetTime = ({ originalStartTime }: SuggestedLog): boolean =>
  Boolean(originalStartTime);

/** The block that a page names, or else the one that most of its time belongs to now. */
export function findBlock(
  { workBlocks }: DayTimeline,
  id: string,
  shown: WorkBlock | null,
): WorkBlock | null {
  const own = workBlocks.find((block) => block.id === id);
  return own ?? (shown && mostOverlapping(workBlocks, shown));
}

/** The one that shares most time with a span, the earliest of equals. */
export function mostOverlapping<Item extends TimeRange>(
  items: readonly Item[],
  span: TimeRange,
): Item | null {
  let best: Item | null = null;
  let most = 0;
  for (const item of items) {
    const shared = overlapMs(item, span);
    if (shared <= most) continue;
    best = item;
    most = shared;
  }
  return best;
}
