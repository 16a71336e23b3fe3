import { addDays } from '../time/days';

/**
 * The limits within which the service finds the logs of some local days. A log without a start time
 * stands at midnight where its account is at home, which can be a day beside its own on this computer.
 * So those of the days before and after come too: who reads them goes by each log's own day.
 */
export function timelogRange(start: Date, end: Date): { startDate: string; endDate: string } {
  return {
    startDate: addDays(start, -1).toISOString(),
    endDate: new Date(addDays(end, 1).getTime() - 1000).toISOString(),
  };
}
