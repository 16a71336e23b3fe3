import type { DrawnRange } from './records';

/** A time without a suggestion, as the log dialog takes it. */
export const drawnRange = (startTs: number, endTs: number): DrawnRange => ({
  id: null,
  startTime: new Date(startTs).toISOString(),
  duration: endTs - startTs,
  description: '',
});
