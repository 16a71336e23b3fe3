import type { TimeRange } from '@common/time-assistant/records/activity';
import type { SuggestedLog } from '@common/time-assistant/records/suggestions';

type Spanned = Partial<
  Pick<SuggestedLog, 'startTime' | 'endTime' | 'originalStartTime' | 'originalEndTime'>
>;

/** The time of a suggestion before anybody edited it; null when it isn't known. */
export function originalSpanOf(suggestion: Spanned): TimeRange | null {
  const { startTime, endTime, originalStartTime, originalEndTime } = suggestion;
  const original = spanOf(originalStartTime, originalEndTime);
  return original ?? spanOf(startTime, endTime);
}

/** The time that a suggestion has now, as far as it is stored. */
export const shownSpanOf = ({ startTime, endTime, ...original }: Spanned): TimeRange | null =>
  spanOf(startTime, endTime) ?? originalSpanOf(original);

export const NO_TIME: TimeRange = { startTime: 0, endTime: 0 };

export const spanOf = (
  startTime: number | null | undefined,
  endTime: number | null | undefined,
): TimeRange | null =>
  startTime && endTime && startTime < endTime ? { startTime, endTime } : null;
