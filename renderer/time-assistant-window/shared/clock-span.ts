import { clockAt, clockUntil } from '@common/time/local-day';

/** How a time stands on the 24 hours of a clock, in milliseconds of `clockAt`. */
export interface ClockSpan {
  from: number;
  length: number;
}

export function clockSpan(startTs: number, endTs: number): ClockSpan {
  const from = clockAt(startTs);
  const length = clockUntil(endTs) - from;
  // In an hour that comes twice, an end can stand before its start.
  return { from, length: length > 0 ? length : endTs - startTs };
}
