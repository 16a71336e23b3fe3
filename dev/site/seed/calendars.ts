import { addDays, instantOf, isWeekend, localDay } from '../world/local-time';
import { newEvent, type NewEvent } from '../world/new-event';
import type { Calendar, Installation, Person, Task } from '../world/records';
import { mainPersonOf } from './main-person';
import { addMeeting, addWeeklyMeetings, calendarOf, staffOf, type Meeting } from './meetings';
import type { SeedDay } from './projects';
import { newTimeLog } from './time-logs';

/** What only today holds, beside the meetings of every week. */
const TODAY: Meeting[] = [
  {
    title: 'Budget talk',
    time: '10:04',
    minutes: 52,
    description: '<p>Please bring the <b>figures</b> of last quarter.</p>',
    location: 'Room Birch, 2nd floor',
    videoCallLink: 'https://meet.example/budget',
    people: [1, 0],
  },
  { title: 'Interview for the open position', time: '10:30', minutes: 45, people: [4, 0, 2] },
  {
    title: 'Rehearsal of the quarterly talk',
    time: '11:30',
    minutes: 30,
    status: 'deleted',
    people: [1, 0],
  },
  {
    title:
      'What went well in the spring campaign, what we would rather leave out next time, and who writes it down',
    time: '12:15',
    minutes: 40,
    status: 'tentative',
    answer: 'tentative',
    people: [2, 0, 1, 3, 4, 5],
  },
  {
    title: 'Supplier demo',
    time: '15:00',
    minutes: 30,
    people: [1, 0],
    kept: 'outlook',
    answer: 'declined',
  },
  {
    title: 'Handover to the Tokyo studio',
    time: '18:30',
    minutes: 25,
    timeZone: 'Asia/Tokyo',
    people: [3, 0],
  },
  // A private note in the calendar, without a name.
  { title: '', time: '16:40', minutes: 15, people: [0] },
];

/** Meetings, time blocks and days off around today. */
export function addCalendars(site: Installation, { today }: SeedDay): void {
  const main = mainPersonOf(site);
  for (const { id: userId } of staffOf(site)) {
    site.calendars.add({ userId, type: 'google', name: 'Work' });
    site.calendars.add({ userId, type: 'blocked_time', name: 'blocked_time' });
  }
  site.calendars.add({ userId: main.id, type: 'outlook', name: 'Clients' });
  addWeeklyMeetings(site, today);
  for (const meeting of TODAY) addMeeting(site, today, meeting);
  addWholeDays(site, main, today);
  for (const person of staffOf(site)) {
    if (person.id !== main.id) addColleaguesBlocks(site, person, today);
  }
  addBlocks(site, main, today);
  addDaysOff(site, main, today);
}

/** Events without a time of day, and one that is longer than a day. */
function addWholeDays(site: Installation, main: Person, today: string): void {
  const wholeDays = (first: string, days: number): NewEvent => ({
    allDay: true,
    start: `${first}T00:00:00.000Z`,
    end: `${addDays(first, days)}T00:00:00.000Z`,
    timeZone: main.timeZone,
  });
  const work = calendarOf(site, main, 'google');
  const clients = calendarOf(site, main, 'outlook');
  if (!work || !clients) return;
  const yesterday = addDays(today, -1);
  site.events.add(newEvent(work, { ...wholeDays(today, 1), title: 'Release day' }));
  site.events.add(
    newEvent(clients, { ...wholeDays(yesterday, 3), title: 'Harbour & Finch at the trade fair' }),
  );
  site.events.add(
    newEvent(work, {
      title: 'On call',
      start: instantOf(addDays(today, -2), '18:00', main.timeZone),
      end: instantOf(yesterday, '18:00', main.timeZone),
      timeZone: main.timeZone,
    }),
  );
  // Calendars that people subscribe to are named by an address.
  const holidays = site.calendars.add({
    userId: main.id,
    type: 'google',
    name: 'Holidays',
    address: 'en.europe#holiday@calendars.example',
  });
  site.events.add(
    newEvent(holidays, { ...wholeDays(addDays(today, 1), 1), title: 'Day of the Lighthouse' }),
  );
}

function addBlocks(site: Installation, main: Person, today: string): void {
  const blocks = calendarOf(site, main, 'blocked_time');
  if (!blocks) return;
  const taskOf = (name: string) => site.tasks.find((task) => task.name === name);
  const approvedDay = addDays(today, -7);
  const add = blockAdder(site, main, blocks);
  add(today, '13:00', 60, taskOf('Prepare the client workshop'));
  add(today, '14:00', 45, taskOf('Answer the auditor'), { type: 'ai' });
  add(approvedDay, '13:00', 60, taskOf('Confirm the venue'));
  add(today, '16:00', 30, taskOf('Scan the printed pages'));
  const planned = taskOf('Plan the week');
  if (planned) {
    for (const date of [approvedDay, today]) {
      const when = { date, time: '08:00', minutes: 30 };
      const log = site.timeLogs.add(newTimeLog(site, main, planned, when));
      const logged = { timeLogId: log.id, loggedAt: log.createdAt };
      add(date, '08:00', 30, planned, logged);
    }
  }
  addLoggedBlocks(site, main, blocks, approvedDay);
  site.approvals.add({ userId: main.id, date: approvedDay, status: 'approved' });
}

/** On past days the first entry of each afternoon was planned, and logged from its block. */
function addLoggedBlocks(site: Installation, main: Person, blocks: Calendar, from: string): void {
  const planned = new Set<string>();
  const start = instantOf(from, '13:00', main.timeZone);
  const logs = site.timeLogs
    .where((log) => log.userId === main.id && log.hasStartTime && log.timeLogged >= start)
    .sort((a, b) => a.timeLogged.localeCompare(b.timeLogged));
  for (const log of logs) {
    const date = localDay(log.timeLogged, main.timeZone);
    if (planned.has(date) || log.timeLogged < instantOf(date, '13:00', main.timeZone)) continue;
    planned.add(date);
    site.events.add(
      newEvent(blocks, {
        start: log.timeLogged,
        end: new Date(Date.parse(log.timeLogged) + log.minutes * 60_000).toISOString(),
        timeZone: main.timeZone,
        projectId: log.projectId,
        taskId: log.taskId,
        timeLogId: log.id,
        loggedAt: log.createdAt,
      }),
    );
  }
}

/** Two of the tasks that they have to do. */
function addColleaguesBlocks(site: Installation, person: Person, today: string): void {
  const blocks = calendarOf(site, person, 'blocked_time');
  if (!blocks) return;
  const [first, second] = site.tasks.where(
    ({ status, assigneeIds }) => status === 'new' && assigneeIds.includes(person.id),
  );
  const add = blockAdder(site, person, blocks);
  add(today, '11:00', 60, first);
  add(today, '14:00', 90, second);
}

function blockAdder(site: Installation, { timeZone }: Person, blocks: Calendar) {
  return (
    date: string,
    time: string,
    minutes: number,
    task: Task | undefined,
    fields: Partial<NewEvent> = {},
  ): void => {
    const start = instantOf(date, time, timeZone);
    const end = new Date(Date.parse(start) + minutes * 60_000).toISOString();
    const work = { projectId: task?.projectId, taskId: task?.id };
    site.events.add(newEvent(blocks, { start, end, timeZone, ...work, ...fields }));
  };
}

function addDaysOff(site: Installation, main: Person, today: string): void {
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

/** The next two days that people work on. */
function workdaysAfter(today: string): [string, string] {
  const next = (day: string): string => {
    const following = addDays(day, 1);
    return isWeekend(following) ? next(following) : following;
  };
  const first = next(today);
  return [first, next(first)];
}
