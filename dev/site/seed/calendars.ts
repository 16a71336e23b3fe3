import { addDays, instantOf, isWeekend, localDay } from '../world/local-time';
import type { Calendar, CalendarEvent, Installation } from '../world/records';
import { colleagueOf, mainPersonOf } from './main-person';
import type { SeedDay } from './projects';
import { newTimeLog } from './time-logs';

const DAYS_BACK = 28;
const DAYS_AHEAD = 7;
const STANDUP = 'standup';

/** Meetings, time blocks and days off of the main person around today. */
export function addCalendars(site: Installation, day: SeedDay): void {
  const main = mainPersonOf(site);
  const calendar = (type: Calendar['type'], name: string): Calendar =>
    site.calendars.add({ userId: main.id, type, name });
  const google = calendar('google', 'Work');
  const outlook = calendar('outlook', 'Clients');
  const blocks = calendar('blocked_time', 'blocked_time');
  const { today } = day;
  addMeetings(site, { google, outlook }, addDays(today, -DAYS_BACK), addDays(today, DAYS_AHEAD));

  const add = eventAdder(site);
  const invited = (status: 'accepted' | 'declined') => invitation(site, status);
  add(google, today, ['10:04', 52], {
    title: 'Budget talk',
    description: '<p>Please bring the <b>figures</b> of last quarter.</p>',
    location: 'Room Birch, 2nd floor',
    videoCallLink: 'https://meet.example/budget',
    ...invited('accepted'),
  });
  add(outlook, today, ['15:00', 30], { title: 'Supplier demo', ...invited('declined') });
  add(google, today, ['00:00', 0], {
    title: 'Release day',
    allDay: true,
    start: `${today}T00:00:00.000Z`,
    end: `${addDays(today, 1)}T00:00:00.000Z`,
  });

  const taskOf = (name: string) => site.tasks.find((task) => task.name === name);
  const work = (name: string): Partial<CalendarEvent> => {
    const task = taskOf(name);
    return { projectId: task?.projectId, taskId: task?.id };
  };
  const approvedDay = addDays(today, -7);
  add(blocks, today, ['13:00', 60], work('Prepare the client workshop'));
  add(blocks, today, ['14:00', 45], { ...work('Answer the auditor'), type: 'ai' });
  add(blocks, approvedDay, ['13:00', 60], work('Confirm the venue'));
  add(blocks, today, ['16:00', 30], work('Scan the printed pages'));
  const planned = taskOf('Plan the week');
  if (planned) {
    const when = { date: today, time: '08:00', minutes: 30 };
    const log = site.timeLogs.add(newTimeLog(site, main, planned, when));
    add(blocks, today, ['08:00', 30], {
      ...work('Plan the week'),
      timeLogId: log.id,
      loggedAt: log.createdAt,
    });
  }
  site.approvals.add({ userId: main.id, date: approvedDay, status: 'approved' });

  const [absence, holiday] = workdaysAfter(today);
  site.daysOff.add({
    kind: 'publicHolidays',
    startDate: holiday,
    endDate: holiday,
    minutesADay: 480,
    typeName: 'Public Holiday',
    description: 'Founders Day',
    deleted: false,
  });
  site.daysOff.add({
    kind: 'unavailableTimes',
    userId: main.id,
    startDate: absence,
    endDate: absence,
    minutesADay: 240,
    typeName: 'Paid Time Off',
    description: 'Afternoon off',
    deleted: false,
  });
}

/** A site that is used for weeks has meetings in all of them. */
export function goOnWithMeetings(site: Installation, now: Date): void {
  const last = site.events.where(({ recurringEventId }) => recurringEventId === STANDUP).at(-1);
  const google = site.calendars.get(last?.calendarId);
  const outlook = site.calendars.find(({ type }) => type === 'outlook');
  if (!last || !google || !outlook) return;
  const after = addDays(localDay(last.start, last.timeZone), 1);
  addMeetings(site, { google, outlook }, after, addDays(localDay(now, last.timeZone), DAYS_AHEAD));
}

function addMeetings(
  site: Installation,
  { google, outlook }: { google: Calendar; outlook: Calendar },
  from: string,
  to: string,
): void {
  const add = eventAdder(site);
  for (let date = from; date <= to; date = addDays(date, 1)) {
    if (isWeekend(date)) continue;
    const weekday = new Date(`${date}T00:00:00Z`).getUTCDay();
    add(google, date, ['09:15', 15], {
      title: 'Stand-up',
      recurringEventId: STANDUP,
      videoCallLink: 'https://meet.example/standup',
      ...invitation(site, 'accepted'),
    });
    if (weekday === 2) add(outlook, date, ['14:00', 60], { title: 'Harbour & Finch call' });
    if (weekday === 4) add(google, date, ['11:00', 45], { title: 'Design review' });
  }
}

function invitation(site: Installation, status: 'accepted' | 'declined'): Partial<CalendarEvent> {
  const colleague = colleagueOf(site);
  return {
    organizerId: colleague.id,
    attendees: [
      { userId: colleague.id, status: 'accepted' },
      { userId: mainPersonOf(site).id, status },
    ],
  };
}

/** Adds events of the main person: [start, minutes] on a day of hers. */
function eventAdder(site: Installation) {
  const main = mainPersonOf(site);
  return (
    target: Calendar,
    date: string,
    [time, minutes]: [string, number],
    fields: Partial<CalendarEvent>,
  ): CalendarEvent => {
    const start = instantOf(date, time, main.timeZone);
    return site.events.add({
      calendarId: target.id,
      title: '',
      description: '',
      start,
      end: new Date(Date.parse(start) + minutes * 60_000).toISOString(),
      timeZone: main.timeZone,
      allDay: false,
      status: 'confirmed',
      type: 'default',
      location: '',
      videoCallLink: '',
      organizerId: main.id,
      attendees: [],
      ...fields,
    });
  };
}

/** The next two days that people work on. */
function workdaysAfter(today: string): [string, string] {
  const next = (day: string): string => {
    const following = addDays(day, 1);
    return isWeekend(following) ? next(following) : following;
  };
  const first = next(today);
  return [first, next(first)];
}
