import { addDays, instantOf, isWeekend } from '../world/local-time';
import type { Installation, Person, Task, TimeLog } from '../world/records';
import { colleagueOf, mainPersonOf } from './main-person';
import type { SeedDay } from './projects';
import type { Random } from './random';

const DAYS = 28;
const NOTES = [
  'First draft',
  'Call with the client',
  'Went through the comments',
  'Second version, sent round',
  'Tried it on two phones',
  'Questions and answers',
  'Tidied up and handed over',
];
const LENGTHS = [30, 45, 60, 60, 90, 90, 120, 150];

/** Four weeks of working days for a few people; today has just begun. */
export function addTimeLogs(site: Installation, random: Random, day: SeedDay): void {
  const main = mainPersonOf(site);
  const others = site.people.where((person) => !person.isClientUser && person.id !== main.id);
  const open = site.tasks.where((task) => {
    const project = site.projects.get(task.projectId);
    return task.status !== 'deleted' && task.canLogTime && project?.status === 'active';
  });
  for (const person of [main, ...others.slice(0, 4)]) {
    const own = open.filter((task) => task.assigneeIds.includes(person.id));
    for (let back = DAYS; back >= 1; back -= 1) {
      const date = addDays(day.today, -back);
      if (!isWeekend(date)) addWorkDay(site, person, own.length ? own : open, date, random);
    }
  }
  addLogCases(site, day);
}

export function newTimeLog(
  site: Installation,
  person: Person,
  task: Task,
  when: { date: string; time?: string; minutes: number },
): Omit<TimeLog, 'id'> {
  const start = instantOf(when.date, when.time ?? '00:00', person.timeZone);
  return {
    userId: person.id,
    projectId: task.projectId,
    taskId: task.id,
    description: '',
    minutes: when.minutes,
    timeLogged: start,
    hasStartTime: when.time !== undefined,
    isBillable: site.projects.get(task.projectId)?.isBillable ?? false,
    tagIds: [],
    createdAt: start,
    updatedAt: start,
  };
}

function addWorkDay(
  site: Installation,
  person: Person,
  tasks: Task[],
  date: string,
  random: Random,
): void {
  let minute = 8 * 60 + random.pick([30, 45, 60]);
  const end = 16 * 60 + random.pick([0, 30, 60]);
  while (minute < end) {
    const task = random.pick(tasks);
    const minutes = random.pick(LENGTHS);
    site.timeLogs.add({
      ...newTimeLog(site, person, task, { date, time: timeOfDay(minute), minutes }),
      description: random.chance(0.4) ? random.pick(NOTES) : '',
    });
    // A pause now and then, and lunch.
    minute += minutes + random.pick([0, 0, 15]);
    if (minute >= 12 * 60 && minute < 13 * 60) minute = 13 * 60;
  }
}

/** Entries that tests need beside the ordinary ones, all of the main person unless told. */
function addLogCases(site: Installation, day: SeedDay): void {
  const main = mainPersonOf(site);
  const task = site.tasks.find(({ name }) => name === 'Plan the week');
  if (!task) return;
  const yesterday = addDays(day.today, -1);
  const add = (
    description: string,
    when: Parameters<typeof newTimeLog>[3],
    fields: Partial<TimeLog> = {},
  ): void => {
    site.timeLogs.add({ ...newTimeLog(site, main, task, when), description, ...fields });
  };
  add('Morning planning', { date: day.today, minutes: 30 });
  add('Mail and calls', { date: yesterday, minutes: 25 });
  add('Phone call during the review', { date: yesterday, time: '17:10', minutes: 30 });
  const tagIds = site.tags.where(({ name }) => name === 'Meeting').map(({ id }) => id);
  add('Review of the week', { date: yesterday, time: '17:00', minutes: 60 }, { tagIds });
  add(
    'Workshop, already on the invoice',
    { date: addDays(day.today, -9), time: '18:00', minutes: 90 },
    {
      invoiceId: 3101,
      isBillable: true,
    },
  );
  const colleague = colleagueOf(site);
  add('Joint planning', { date: day.today, minutes: 45 }, { userId: colleague.id });
}

function timeOfDay(minute: number): string {
  const two = (value: number): string => String(value).padStart(2, '0');
  return `${two(Math.floor(minute / 60))}:${two(minute % 60)}`;
}
