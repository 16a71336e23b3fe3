import type { ServiceId } from '@common/service/ids';
import type { SocketLogEntry } from '@common/timers/records';

/** The log as text; `ownEventsOf` leaves out what the service says of other people's events. */
export function shownLog(
  messages: readonly SocketLogEntry[],
  ownEventsOf?: { userId: ServiceId | null },
): string {
  const isShown = ({ userId }: SocketLogEntry) =>
    !ownEventsOf ||
    (userId ?? null) === null ||
    (!!ownEventsOf.userId && String(ownEventsOf.userId) === String(userId));
  return messages
    .filter(isShown)
    .map(({ timestamp, type, data }) => `[${timestamp}] ${type}:\n${String(data)}\n`)
    .join('\n---\n\n');
}
