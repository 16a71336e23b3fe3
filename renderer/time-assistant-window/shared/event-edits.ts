import { pathSegment, type ServiceId } from '@common/service/ids';
import { ApiError } from '@shared/api/api-error';

/** How the service takes changes of calendar events, and what its refusals mean. */

export const CALENDARS_URL = 'projects/api/v3/calendars.json';

export const eventsUrl = (calendarId: ServiceId): string =>
  `projects/api/v3/calendars/${pathSegment(calendarId)}/events.json`;

export const eventUrl = (calendarId: ServiceId, eventId: ServiceId): string =>
  `projects/api/v3/calendars/${pathSegment(calendarId)}/events/${pathSegment(eventId)}.json`;

/** "2027-01-05T09:30:00.000+01:00", in this computer's time. */
export function localIsoWithOffset(timestamp: number): string {
  const offset = -new Date(timestamp).getTimezoneOffset();
  const local = new Date(timestamp + offset * 60_000).toISOString().slice(0, -1);
  const parts = [Math.floor(Math.abs(offset) / 60), Math.abs(offset) % 60];
  const distance = parts.map((part) => String(part).padStart(2, '0')).join(':');
  return `${local}${offset < 0 ? '-' : '+'}${distance}`;
}

export function localTimeZone(): string {
  return Intl.DateTimeFormat().resolvedOptions().timeZone || 'UTC';
}

/** One end of an event in a request. */
export const eventEdge = (timestamp: number): { dateTime: string; timeZone: string } => ({
  dateTime: localIsoWithOffset(timestamp),
  timeZone: localTimeZone(),
});

/** Whether the service refused because somebody has approved the day's timesheet. */
export const isDayApprovedError = (error: unknown): boolean =>
  error instanceof ApiError && /approv/i.test(error.body ?? '');

export function eventEditErrorText(error?: unknown): string {
  if (isDayApprovedError(error)) return 'Cannot modify time on an approved day';
  const isForbidden = error instanceof ApiError && error.status === 403;
  return isForbidden
    ? 'You do not have permission to edit the event'
    : 'There was a problem editing the event';
}
