import type { SuggestedLog } from '@common/time-assistant/records/suggestions';

/** A suggestion or a calendar event, where a list of the day holds both. */
type DayItem<Event> = { type: 'log'; log: SuggestedLog } | { type: 'calendar'; event: Event };

export const recordOf = <Event>(item: DayItem<Event>): SuggestedLog | Event =>
  item.type === 'log' ? item.log : item.event;
