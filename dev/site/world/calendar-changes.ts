import type { Calendar, CalendarEvent, Installation, Person, TimeLog } from './records';
import { newEvent, type NewEvent } from './new-event';
import type { World } from './world';

export class CalendarChanges {
  constructor(private readonly world: World) {}

  createCalendar(
    installation: Installation,
    person: Person,
    fields: Pick<Calendar, 'type' | 'name'>,
  ): Calendar {
    const calendar = installation.calendars.add({ ...fields, userId: person.id });
    this.announce(installation, calendar, 'calendar', 'added', calendar.id);
    return calendar;
  }

  createEvent(installation: Installation, calendar: Calendar, fields: NewEvent): CalendarEvent {
    const event = installation.events.add(newEvent(calendar, fields));
    this.announce(installation, calendar, 'calendarevent', 'added', event.id);
    return event;
  }

  /** The time that was logged from a block moves along with it. */
  editEvent(
    installation: Installation,
    event: CalendarEvent,
    fields: Partial<Omit<CalendarEvent, 'id' | 'calendarId'>>,
  ): void {
    const { start, end } = event;
    Object.assign(event, fields);
    this.announceEvent(installation, event, 'edited');
    const isBlock = installation.calendars.get(event.calendarId)?.type === 'blocked_time';
    const log = installation.timeLogs.get(event.timeLogId);
    if (!isBlock || !log || (event.start === start && event.end === end)) return;
    const minutes = Math.round((Date.parse(event.end) - Date.parse(event.start)) / 60_000);
    this.world.timeLogs.edit(installation, log, { timeLogged: event.start, minutes });
  }

  /** It stays in the answers that ask for deleted events. */
  removeEvent(installation: Installation, event: CalendarEvent): void {
    event.status = 'deleted';
    this.announceEvent(installation, event, 'deleted');
  }

  /** Joins an event to the time entry that was made from it. */
  linkLog(installation: Installation, event: CalendarEvent, log: TimeLog): void {
    event.timeLogId = log.id;
    event.loggedAt = this.world.now().toISOString();
    this.announceEvent(installation, event, 'edited');
  }

  private announceEvent(
    installation: Installation,
    event: CalendarEvent,
    actionType: string,
  ): void {
    const calendar = installation.calendars.get(event.calendarId);
    if (calendar) this.announce(installation, calendar, 'calendarevent', actionType, event.id);
  }

  private announce(
    installation: Installation,
    calendar: Calendar,
    itemType: 'calendar' | 'calendarevent',
    actionType: string,
    itemId: number,
  ): void {
    this.world.announce({
      installation,
      itemType,
      actionType,
      itemId,
      userId: calendar.userId,
      audienceId: calendar.userId,
      extraInfo: { calendarId: calendar.id },
    });
  }
}
