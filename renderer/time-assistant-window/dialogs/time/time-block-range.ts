import { addDays } from '@common/time/days';
import { tsToLocalDateStr } from '@common/time/local-day';
import { startFromForm } from '@common/time-logging/timelog-edits';

export interface TimeBlockRange {
  startTs: number;
  endTs: number;
  /** It has no length. */
  sameTime: boolean;
  /** It ends on the day after its date. */
  nextDay: boolean;
}

/** Clock texts as "09:05 AM". Null while one of the three can't be read. */
export function timeBlockRange(
  date: Date | null,
  start: string,
  end: string,
): TimeBlockRange | null {
  const startTs = startFromForm(date, start);
  const endOnDate = startFromForm(date, end);
  if (!date || startTs === null || endOnDate === null) return null;
  const endTs = endOnDate < startTs ? startFromForm(addDays(date, 1), end) : endOnDate;
  if (endTs === null) return null;
  return {
    startTs,
    endTs,
    sameTime: endTs === startTs,
    nextDay: tsToLocalDateStr(endTs) !== tsToLocalDateStr(startTs),
  };
}
