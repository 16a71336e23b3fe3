import type { RawEvent, RawEventType } from '@common/time-assistant/records/capture';
import { hasProperTexts, type StoredRawEvent } from '@main/data/raw-events/raw-event';

/**
 * What happens in the same millisecond happens in this order: somebody comes back by turning to
 * another window, and what follows is time in that window.
 */
const LATER: Partial<Record<RawEventType, number>> = {
  app_change: 1,
  title_change: 1,
  heartbeat: 2,
};

const rankOf = ({ eventType }: RawEvent): number => LATER[eventType] ?? 0;

/** A day's events as they happened. Those of damaged files may lack anything. */
export function inOrder(events: readonly StoredRawEvent[]): RawEvent[] {
  return events
    .filter(isUsable)
    .map((event) => (event.id ? event : { ...event, id: event._id }))
    .sort((one, other) => one.ts - other.ts || rankOf(one) - rankOf(other));
}

/** The engine gets by without the other fields. */
const isUsable = (event: StoredRawEvent): event is StoredRawEvent & RawEvent =>
  Number.isFinite(event.ts) && Boolean(event.eventType) && hasProperTexts(event);
