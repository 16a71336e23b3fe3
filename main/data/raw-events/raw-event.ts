import type { RawEvent } from '@common/time-assistant/records/capture';
import { isLocalDay } from '@common/time/local-day';

/** A recorded event on its way into the store; older ones may lack fields. */
export type NewRawEvent = Partial<RawEvent> & { _id?: string; type?: 'rawEvent' };
export type StoredRawEvent = NewRawEvent & { _id: string };

/** In a damaged file anything can be of a wrong type. What is missing isn't. */
export const hasProperTexts = (event: NewRawEvent): boolean =>
  [event.id, event.appName, event.appId, event.windowTitle, event.url, event.processPath].every(
    (text) => typeof (text ?? '') === 'string',
  );

/** The day key of events without a proper date. */
const UNDATED = 'undated';

/** The day whose file holds the event. */
export function shardKeyFor({ date }: { date?: unknown }): string {
  return isLocalDay(date) ? date : UNDATED;
}

/** An event without an app name from before the time up to which these are removed. */
export function isBlankBefore(event: NewRawEvent, before: number): boolean {
  return !event.appName && (event.ts === undefined || event.ts < before);
}

/** A write was given up, because the events changed wholesale underneath it. */
export class SupersededError extends Error {
  readonly code = 'RAW_EVENTS_SUPERSEDED';

  constructor(what: string) {
    super(`Raw events changed underneath ${what}`);
  }
}
