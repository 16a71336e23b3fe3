import { isRecord } from '../values/is-record';
import type { PendoRelayPayload, SurfaceEventName } from './records';

/** The only events that the app reports. */
export const PENDO_SURFACE_EVENTS = [
  'desktop_session_started',
  'desktop_timer_session_started',
  'desktop_time_assistant_opened',
] as const satisfies readonly SurfaceEventName[];

export const PENDO_RELAY_TRIGGERS = ['launch', 'focus'] as const;

const MOST_FIELDS = 10;
const LONGEST_TEXT = 100;

/** The payload without anything that it shouldn't carry; null when it is no event of the app. */
export function sanitizeRelayPayload(value: unknown): PendoRelayPayload | null {
  if (!isRecord(value)) return null;
  const eventName = PENDO_SURFACE_EVENTS.find((name) => name === value.eventName);
  const trigger = PENDO_RELAY_TRIGGERS.find((known) => known === value.trigger);
  if (!eventName || !trigger) return null;
  return { eventName, metadata: metadataOf(value.metadata), trigger };
}

function metadataOf(value: unknown): PendoRelayPayload['metadata'] {
  if (!isRecord(value)) return {};
  const fields = Object.entries(value).slice(0, MOST_FIELDS);
  return Object.fromEntries(
    fields.flatMap(([name, field]): [string, string | number | boolean][] => {
      if (typeof field === 'string') return [[name, field.slice(0, LONGEST_TEXT)]];
      const isPlain = typeof field === 'boolean' || Number.isFinite(field);
      return isPlain ? [[name, field as number | boolean]] : [];
    }),
  );
}
