import { tsToLocalDateStr } from '@common/time/local-day';
import { isBlockLogged } from './block-timelog';
import type { CalendarEntry } from './records';

/**
 * Says of time blocks whether somebody has approved their day, and whether they are closed. Unlogged
 * ones of an approved day can't be logged, but moved to another one.
 */
export const markApprovedDays = (
  entries: readonly CalendarEntry[],
  approvedDates: ReadonlySet<string>,
): CalendarEntry[] =>
  entries.map((entry) => {
    if (!entry.isTimeBlock) return entry;
    const { startTime, timeBlock } = entry;
    const isDayApproved = approvedDates.has(tsToLocalDateStr(startTime));
    const isClosed = isBlockLogged(entry) && (isDayApproved || Boolean(timeBlock?.logBlock));
    return { ...entry, isDayApproved, disabled: timeBlock?.invoiced || isClosed };
  });
