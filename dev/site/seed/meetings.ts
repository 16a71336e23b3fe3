import { addDays, instantOf, isWeekend, localDay } from '../world/local-time';
import { newEvent, type NewEvent } from '../world/new-event';
import type { Calendar, CalendarEvent, Installation, Person } from '../world/records';
import { mainPersonOf } from './main-person';

const DAYS_BACK = 28;
const DAYS_AHEAD = 7;
const STANDUP = 'standup';

export interface Meeting extends Partial<Omit<NewEvent, 'start' | 'end' | 'attendees'>> {
  title: string;
  /** "HH:mm" in `timeZone`, or where the people are. */
  time: string;
  minutes: number;
  /** Places among the staff, the host first; the main person has 0. Everybody when left out. */
  people?: number[];
  /** Where people find it who have a calendar of this type; the others have it in their first one. */
  kept?: Calendar['type'];
  /** The main person's answer. */
  answer?: CalendarEvent['attendees'][number]['status'];
}

type Weekly = Meeting & { /** 1 = Monday. */ weekdays: number[]; recurringEventId: string };

const WEEKLY: Weekly[] = [
  {
    title: 'Stand-up',
    time: '09:15',
    minutes: 15,
    weekdays: [1, 2, 3, 4, 5],
    recurringEventId: STANDUP,
    videoCallLink: 'https://meet.example/standup',
    people: [1, 0, 2, 3, 4, 5],
  },
  {
    title: 'Week ahead',
    time: '13:30',
    minutes: 30,
    weekdays: [1],
    recurringEventId: 'week-ahead',
    location: 'Room Oak',
  },
  {
    title: 'Harbour & Finch call',
    time: '14:00',
    minutes: 60,
    weekdays: [2],
    recurringEventId: 'client-call',
    people: [0, 4],
    kept: 'outlook',
  },
  {
    // Planned abroad: for some weeks of the year it is an hour off, where clocks change elsewhen.
    title: 'Call with the Boston office',
    time: '10:30',
    minutes: 45,
    timeZone: 'America/New_York',
    weekdays: [1, 3],
    recurringEventId: 'boston',
    videoCallLink: 'https://meet.example/boston',
    people: [1, 0, 3],
  },
  {
    title: 'Design review',
    time: '11:00',
    minutes: 45,
    weekdays: [4],
    recurringEventId: 'design-review',
    people: [2, 0, 3, 5],
  },
  {
    title: 'Lunch together',
    time: '12:00',
    minutes: 60,
    weekdays: [5],
    recurringEventId: 'lunch',
    location: 'Kitchen, ground floor',
  },
];

/** The weekly meetings of the staff around today. */
export function addWeeklyMeetings(site: Installation, today: string): void {
  addMeetings(site, addDays(today, -DAYS_BACK), addDays(today, DAYS_AHEAD));
}

/** A site that is used for weeks has meetings in all of them. */
export function goOnWithMeetings(site: Installation, now: Date): void {
  const last = site.events.where(({ recurringEventId }) => recurringEventId === STANDUP).at(-1);
  if (!last) return;
  const after = addDays(localDay(last.start, last.timeZone), 1);
  addMeetings(site, after, addDays(localDay(now, last.timeZone), DAYS_AHEAD));
}

function addMeetings(site: Installation, from: string, to: string): void {
  for (let date = from; date <= to; date = addDays(date, 1)) {
    if (isWeekend(date)) continue;
    const weekday = new Date(`${date}T00:00:00Z`).getUTCDay();
    for (const { weekdays, ...meeting } of WEEKLY) {
      if (weekdays.includes(weekday)) addMeeting(site, date, meeting);
    }
  }
}

/** Puts a meeting into the calendar of everybody who is invited. */
export function addMeeting(site: Installation, date: string, meeting: Meeting): void {
  const { time, minutes, people, kept = 'google', answer = 'accepted', ...fields } = meeting;
  const main = mainPersonOf(site);
  const staff = staffOf(site);
  const guests = people ? people.flatMap((place) => staff[place] ?? []) : staff;
  const { timeZone = main.timeZone } = fields;
  const start = instantOf(date, time, timeZone);
  const event: NewEvent = {
    start,
    end: new Date(Date.parse(start) + minutes * 60_000).toISOString(),
    organizerId: guests[0]?.id,
    attendees: guests.map(({ id }) => ({
      userId: id,
      status: id === main.id ? answer : 'accepted',
    })),
    ...fields,
    timeZone,
  };
  for (const guest of guests) {
    const calendar = calendarOf(site, guest, kept) ?? calendarOf(site, guest, 'google');
    if (calendar) site.events.add(newEvent(calendar, event));
  }
}

/** Everybody of the site's own company, the main person first. */
export function staffOf(site: Installation): Person[] {
  const main = mainPersonOf(site);
  return [main, ...site.people.where((one) => !one.isClientUser && one.id !== main.id)];
}

export function calendarOf(
  site: Installation,
  { id }: Person,
  type: Calendar['type'],
): Calendar | undefined {
  return site.calendars.find((one) => one.userId === id && one.type === type);
}
