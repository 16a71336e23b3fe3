import type { Calendar, CalendarEvent } from './records';

export type NewEvent = Partial<Omit<CalendarEvent, 'id' | 'calendarId'>> &
  Pick<CalendarEvent, 'start' | 'end'>;

/** An event of which nothing but its time was told. */
export function newEvent(calendar: Calendar, fields: NewEvent): Omit<CalendarEvent, 'id'> {
  return {
    title: '',
    description: '',
    timeZone: 'Etc/UTC',
    allDay: false,
    status: 'confirmed',
    type: 'default',
    location: '',
    videoCallLink: '',
    organizerId: calendar.userId,
    attendees: [],
    ...fields,
    calendarId: calendar.id,
  };
}
